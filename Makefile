# make run [ARGS="…"]   builds and starts the program
# make test             builds and runs all tests
# make build, make bench, make format

JOBS ?= $(shell nproc)
ARGS ?=

.PHONY: run test build bench format check-format setup sanitize thread-sanitize

run: build/build.ninja
	cmake --build --preset release -j $(JOBS) --target program
	build/bin/tamsor $(ARGS)

test: build
	ctest --preset release -j $(JOBS)

# The tests once more, with the address and undefined-behaviour sanitizers.
sanitize: setup
	cmake --preset asan
	cmake --build --preset asan -j $(JOBS)
	ctest --preset asan -j $(JOBS)

# What runs on several threads, with the thread sanitizer.
thread-sanitize: setup
	cmake --preset tsan
	cmake --build --preset tsan -j $(JOBS) --target thread_tests
	scripts/with-fixed-addresses ctest --preset tsan -j $(JOBS)

bench: build
	@scripts/install-packages bench/packages.txt
	cmake --build --preset release -j $(JOBS) --target benchmarks
	scripts/with-display bench/run

build: build/build.ninja
	cmake --build --preset release -j $(JOBS)

build/build.ninja: | setup
	cmake --preset release

format: setup
	git ls-files '*.h' '*.cpp' | xargs clang-format -i

# Fails when "make format" would change a file.
check-format: setup
	git ls-files '*.h' '*.cpp' | xargs clang-format --dry-run --Werror

setup:
	@scripts/install-packages
