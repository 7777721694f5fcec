# make run [ARGS="…"]    builds and starts the program
# make test [ARGS="…"]   builds all and runs the tests, or some: ARGS="-R undo"
# make build, make bench, make format

JOBS ?= $(shell nproc)
ARGS ?=

.PHONY: run test build bench format check-format setup test-setup sanitize thread-sanitize

run: build/build.ninja
	cmake --build --preset release -j $(JOBS) --target program
	build/bin/tamsor $(ARGS)

test: test-setup build
	ctest --preset release -j $(JOBS) $(ARGS)

# The tests once more, with the address and undefined-behaviour sanitizers.
sanitize: test-setup
	cmake --preset asan
	cmake --build --preset asan -j $(JOBS)
	ctest --preset asan -j $(JOBS) $(ARGS)

# What runs on several threads, with the thread sanitizer.
thread-sanitize: test-setup
	cmake --preset tsan
	cmake --build --preset tsan -j $(JOBS) --target thread_tests
	scripts/with-fixed-addresses ctest --preset tsan -j $(JOBS) $(ARGS)

bench: build
	@scripts/install-packages tests/packages.txt bench/packages.txt
	cmake --build --preset release -j $(JOBS) --target benchmarks
	scripts/with-display bench/run

build: build/build.ninja
	cmake --build --preset release -j $(JOBS)

build/build.ninja: | setup
	cmake --preset release

format: test-setup
	git ls-files '*.h' '*.cpp' | xargs clang-format -i

# Fails when "make format" would change a file.
check-format: test-setup
	git ls-files '*.h' '*.cpp' | xargs clang-format --dry-run --Werror

setup:
	@scripts/install-packages packages.txt

test-setup:
	@scripts/install-packages packages.txt tests/packages.txt
