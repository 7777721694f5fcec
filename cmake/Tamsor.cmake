# Compiler settings, and the functions that declare the rooms of the project.

set(CMAKE_CXX_STANDARD 17)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_POSITION_INDEPENDENT_CODE ON)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)
set(CMAKE_CXX_FLAGS_RELEASE "-O2")
set(CMAKE_CXX_FLAGS_DEBUG "-O0 -g1")

set(CMAKE_AUTOMOC ON)
set(CMAKE_AUTORCC ON)
set(CMAKE_RUNTIME_OUTPUT_DIRECTORY ${PROJECT_BINARY_DIR}/bin)
set(CMAKE_LIBRARY_OUTPUT_DIRECTORY ${PROJECT_BINARY_DIR}/lib)
set(CMAKE_BUILD_RPATH_USE_ORIGIN ON)
# A program need not be linked again for a library that only changed inside.
set(CMAKE_LINK_DEPENDS_NO_SHARED ON)

find_package(Qt5 5.15 REQUIRED COMPONENTS Core Gui Widgets Network Svg Test)
find_package(Boost 1.74 REQUIRED)
find_package(Threads REQUIRED)
find_package(GTest REQUIRED)

# Qt's own target also defines the build folder, with which the compiler cache would serve no other clone.
set_target_properties(Qt5::Test PROPERTIES INTERFACE_COMPILE_DEFINITIONS QT_TESTLIB_LIB)

find_program(CCACHE ccache)
if(CCACHE)
    # Without the inode cache, the precompiled headers are read and hashed again for every file.
    set(CMAKE_CXX_COMPILER_LAUNCHER
        ${CMAKE_COMMAND} -E env CCACHE_BASEDIR=${PROJECT_SOURCE_DIR} CCACHE_INODECACHE=1
        CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime ${CCACHE})
endif()

# Exact comparisons and repeatable results rely on these two. The second is for GCC 12, which drops
# the rounding from double to float and back when it packs neighbouring values into one register.
add_compile_options(-ffp-contract=off -fno-tree-slp-vectorize)
add_compile_options(-Wall -Wextra)
include_directories(${PROJECT_SOURCE_DIR})

set(TAMSOR_SANITIZE "" CACHE STRING "Sanitizers to build with, such as address,undefined")
if(TAMSOR_SANITIZE)
    add_compile_options(-fsanitize=${TAMSOR_SANITIZE} -fno-omit-frame-pointer)
    add_link_options(-fsanitize=${TAMSOR_SANITIZE})
endif()

# The launcher with all modules and plug-ins, without tests.
add_custom_target(program)
add_custom_target(benchmarks)
add_custom_target(thread_tests)

file(WRITE ${PROJECT_BINARY_DIR}/pch/pch.cpp.tmp "// Only there to carry the precompiled headers.\n")
file(COPY_FILE ${PROJECT_BINARY_DIR}/pch/pch.cpp.tmp ${PROJECT_BINARY_DIR}/pch/pch.cpp ONLY_IF_DIFFERENT)

# tamsor_pch_library(name OPTIONS … HEADERS …): the headers that nearly every file needs, and more, compiled once.
function(tamsor_pch_library name)
    cmake_parse_arguments(ARG "" "" "OPTIONS;HEADERS" ${ARGN})
    add_library(${name} OBJECT ${PROJECT_BINARY_DIR}/pch/pch.cpp)
    set_target_properties(${name} PROPERTIES AUTOMOC OFF AUTORCC OFF)
    target_link_libraries(${name} PRIVATE Qt5::Widgets Qt5::Network Qt5::Svg Boost::boost)
    target_compile_options(${name} PRIVATE ${ARG_OPTIONS})
    target_precompile_headers(${name} PRIVATE
        <QtCore> <QtGui> <QtWidgets>
        <boost/function.hpp>
        <list> <map> <memory> <mutex> <set> <vector>
        ${ARG_HEADERS})
endfunction()

# The code of tests is compiled far more often than it runs, so it is neither optimised nor checked itself for
# undefined behaviour.
set(test_options -O0 -fno-sanitize=undefined)
tamsor_pch_library(tamsor_pch)
tamsor_pch_library(tamsor_test_pch OPTIONS ${test_options} HEADERS <gmock/gmock.h>)
target_link_libraries(tamsor_test_pch PRIVATE GTest::gmock)

# Sources of a room: all below its folder but tests.
function(tamsor_sources result)
    file(GLOB_RECURSE found CONFIGURE_DEPENDS ${CMAKE_CURRENT_SOURCE_DIR}/*.cpp ${CMAKE_CURRENT_SOURCE_DIR}/*.h)
    list(FILTER found EXCLUDE REGEX "^${CMAKE_CURRENT_SOURCE_DIR}/tests/")
    set(${result} ${found} PARENT_SCOPE)
endfunction()

function(tamsor_use_pch target pch)
    target_link_libraries(${target} PRIVATE Qt5::Widgets Qt5::Network Qt5::Svg Boost::boost)
    set_target_properties(${target} PROPERTIES DEFINE_SYMBOL "")
    target_precompile_headers(${target} REUSE_FROM ${pch})
endfunction()

# tamsor_module(mod_name LINKS … RESOURCES ….qrc): a module that the program loads at its start.
#
# Every module exports the same two entry functions; -Bsymbolic-functions makes each call its own.
function(tamsor_module name)
    cmake_parse_arguments(ARG "" "" "LINKS;RESOURCES" ${ARGN})
    tamsor_sources(sources)
    add_library(${name} SHARED ${sources} ${ARG_RESOURCES})
    set_target_properties(${name} PROPERTIES PREFIX "" LIBRARY_OUTPUT_DIRECTORY ${PROJECT_BINARY_DIR}/bin/modules)
    target_link_libraries(${name} PUBLIC nucleus ${ARG_LINKS})
    target_link_options(${name} PRIVATE -Wl,-Bsymbolic-functions)
    tamsor_use_pch(${name} tamsor_pch)
    file(RELATIVE_PATH room ${PROJECT_SOURCE_DIR} ${CMAKE_CURRENT_SOURCE_DIR})
    if(NOT room MATCHES "(^|/)tests/")
        add_dependencies(program ${name})
    endif()
endfunction()

# tamsor_plugin(io_name KIND io LINKS …): a plug-in that a module loads and may unload.
function(tamsor_plugin name)
    cmake_parse_arguments(ARG "" "KIND" "LINKS" ${ARGN})
    tamsor_sources(sources)
    add_library(${name} SHARED ${sources})
    set_target_properties(${name} PROPERTIES PREFIX "" LIBRARY_OUTPUT_DIRECTORY ${PROJECT_BINARY_DIR}/bin/plugins/${ARG_KIND})
    target_link_libraries(${name} PRIVATE ${ARG_LINKS})
    target_compile_options(${name} PRIVATE -fno-gnu-unique)
    target_link_options(${name} PRIVATE -Wl,-Bsymbolic-functions)
    add_dependencies(program ${name})
endfunction()

# tamsor_test(name SOURCES … LINKS … [THREADS] [PLAIN]): one test program, run by CTest.
#
# THREADS: runs under the thread sanitizer too. PLAIN: needs no Qt; others find a QApplication.
function(tamsor_test name)
    cmake_parse_arguments(ARG "THREADS;PLAIN" "" "SOURCES;LINKS" ${ARGN})
    add_executable(${name} ${ARG_SOURCES})
    set_target_properties(${name} PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${PROJECT_BINARY_DIR}/tests AUTOMOC OFF)
    target_link_libraries(${name} PRIVATE ${ARG_LINKS} GTest::gmock)
    if(ARG_PLAIN)
        target_link_libraries(${name} PRIVATE GTest::gtest_main)
        # These compute a lot themselves.
        target_compile_options(${name} PRIVATE $<$<CONFIG:Debug>:-O1>)
        add_test(NAME ${name} COMMAND ${name})
    else()
        target_link_libraries(${name} PRIVATE testsupport Qt5::Test)
        tamsor_use_pch(${name} tamsor_test_pch)
        target_compile_options(${name} PRIVATE ${test_options})
        # Programs that share a display take the focus from each other.
        add_test(NAME ${name} COMMAND ${PROJECT_SOURCE_DIR}/scripts/with-virtual-display $<TARGET_FILE:${name}>)
    endif()
    set_tests_properties(${name} PROPERTIES TIMEOUT 600)
    if(ARG_THREADS)
        set_tests_properties(${name} PROPERTIES LABELS threads)
        add_dependencies(thread_tests ${name})
    endif()
endfunction()

# tamsor_tests(prefix LINKS … [THREADS names] [PLAIN names] [NEEDS …] [FOLDER folder]): all tests of a room.
#
# Each file name_test.cpp below tests/, or below the folder, is the program prefix_name_test. The names of THREADS and
# PLAIN are regular expressions. NEEDS: targets that the tests load or start.
function(tamsor_tests prefix)
    cmake_parse_arguments(ARG "" "FOLDER" "LINKS;NEEDS;THREADS;PLAIN" ${ARGN})
    if(NOT ARG_FOLDER)
        set(ARG_FOLDER tests)
    endif()
    file(GLOB_RECURSE files CONFIGURE_DEPENDS ${ARG_FOLDER}/*_test.cpp)
    foreach(file IN LISTS files)
        get_filename_component(name ${file} NAME_WE)
        set(kinds)
        foreach(kind THREADS PLAIN)
            list(JOIN ARG_${kind} "|" names)
            if(names AND name MATCHES "^(${names})_test$")
                list(APPEND kinds ${kind})
            endif()
        endforeach()
        tamsor_test(${prefix}_${name} ${kinds} SOURCES ${file} LINKS ${ARG_LINKS})
        if(ARG_NEEDS)
            add_dependencies(${prefix}_${name} ${ARG_NEEDS})
        endif()
    endforeach()
endfunction()

# tamsor_benchmark(name SOURCES … LINKS …): built by "make bench" only.
function(tamsor_benchmark name)
    cmake_parse_arguments(ARG "" "" "SOURCES;LINKS" ${ARGN})
    find_package(benchmark REQUIRED)
    add_executable(${name} EXCLUDE_FROM_ALL ${ARG_SOURCES})
    set_target_properties(${name} PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${PROJECT_BINARY_DIR}/bench)
    target_link_libraries(${name} PRIVATE ${ARG_LINKS} benchmark::benchmark)
    add_dependencies(benchmarks ${name})
endfunction()
