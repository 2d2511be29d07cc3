# Every folder of src and src/features is a library; tests/<folder> becomes its test program <folder>_tests,
# bench/<folder> its benchmark <folder>_bench. Their many programs share the libraries; the game as players get it is one file.
if(WITH_TESTS)
  set(LIBRARY_KIND SHARED)
  add_compile_options(-fPIC)  # of precompiled headers and programs, too
else()
  set(LIBRARY_KIND OBJECT)
endif()
function(add_part name headers)
  add_library(${name} ${LIBRARY_KIND} ${ARGN})
  set_target_properties(${name} PROPERTIES UNITY_BUILD ${WITH_UNITS}
                        DEFINE_SYMBOL "")  # one set of precompiled headers serves all
  set(targets ${name})
  if(WITH_UNITS AND WITH_TESTS)  # units hide a missing #include, so each file is also read by itself
    add_library(${name}_alone OBJECT ${ARGN})
    set_target_properties(${name}_alone PROPERTIES CXX_COMPILER_LAUNCHER
      "env;CCACHE_PREFIX=${CMAKE_SOURCE_DIR}/cmake/read.sh;CCACHE_NAMESPACE=read;${CMAKE_CXX_COMPILER_LAUNCHER}")
    list(APPEND targets ${name}_alone)
  endif()
  foreach(target ${targets})
    target_link_libraries(${target} PRIVATE settings)
    target_precompile_headers(${target} REUSE_FROM ${headers})
  endforeach()
endfunction()

add_library(settings INTERFACE)
configure_file(${CMAKE_SOURCE_DIR}/cmake/folders.cpp.in ${CMAKE_BINARY_DIR}/generated/folders.cpp)
configure_file(${CMAKE_SOURCE_DIR}/cmake/folders.h ${CMAKE_BINARY_DIR}/generated/folders.h COPYONLY)
target_include_directories(settings INTERFACE ${CMAKE_SOURCE_DIR}/src ${CMAKE_SOURCE_DIR}/src/features
                           ${CMAKE_SOURCE_DIR} ${CMAKE_BINARY_DIR}/generated)
target_link_libraries(settings INTERFACE PkgConfig::LIBRARIES Threads::Threads)

# Headers that are compiled once for many files. Given without a path, so that checkouts share them.
function(add_precompiled name)
  add_library(${name} OBJECT ${CMAKE_SOURCE_DIR}/cmake/precompiled.cpp)
  target_link_libraries(${name} PRIVATE settings)
  target_precompile_headers(${name} PRIVATE ${ARGN})
endfunction()

add_precompiled(precompiled <precompiled.h>)                              # the standard library
add_precompiled(precompiled_views <precompiled.h> <common/View.h>)        # for all that shows windows
if(WITH_TESTS)
  add_precompiled(precompiled_tests <precompiled.h> <gtest/gtest.h>)
  add_precompiled(precompiled_stage <precompiled.h> <common/View.h> <tests/EngineStage.h>)
endif()

# Servers to play and test against. The listener is a static library, so that a program takes from it only what it uses;
# the features of the practice server are found by nobody's name.
add_library(listener STATIC ${CMAKE_SOURCE_DIR}/practice/Listener.cpp)
file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/practice/*.cpp)
list(FILTER sources EXCLUDE REGEX "practice/(main|Listener).cpp$")
add_part(practice precompiled ${sources})
target_link_libraries(listener PRIVATE settings)
target_precompile_headers(listener REUSE_FROM precompiled)

# What the sanitizers report of other people's libraries.
if(WITH_SANITIZERS)
  add_library(leaks OBJECT ${CMAKE_SOURCE_DIR}/tests/leaks.cpp)
else()
  add_library(leaks INTERFACE)
endif()

# use_servers(target libraries...): those that it can link, as the practice server speaks the protocol.
function(use_servers target)
  if("protocol" IN_LIST ARGN)
    target_link_libraries(${target} PRIVATE practice tables)
  endif()
  target_link_libraries(${target} PRIVATE listener)
endfunction()

set(LOWER_FOLDERS "")  # what the next folder's programs link

function(add_objects target folder headers)
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${folder}/*.cpp)
  add_part(${target} ${headers} ${sources})
endfunction()

# add_tests(name folder libraries...): one GoogleTest program from every .cpp below the folder.
function(add_tests name headers)
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tests/${name}/*.cpp)
  if(NOT WITH_TESTS OR NOT sources)
    return()
  endif()
  add_executable(${name}_tests ${sources})
  target_precompile_headers(${name}_tests REUSE_FROM ${headers})
  target_link_libraries(${name}_tests PRIVATE settings ${ARGN} leaks gtest gtest_main)
  use_servers(${name}_tests ${ARGN})
  add_dependencies(${name}_tests resources)
  set_property(GLOBAL APPEND PROPERTY TEST_PROGRAMS ${name}_tests)
endfunction()

add_custom_target(benches)
function(add_bench name)
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/bench/${name}/*.cpp)
  if(NOT WITH_BENCH OR NOT sources)
    return()
  endif()
  add_executable(${name}_bench EXCLUDE_FROM_ALL ${sources})
  add_dependencies(benches ${name}_bench)
  target_precompile_headers(${name}_bench REUSE_FROM precompiled)
  target_link_libraries(${name}_bench PRIVATE settings ${ARGN} leaks benchmark benchmark_main)
  use_servers(${name}_bench ${ARGN})
  add_dependencies(${name}_bench resources)
endfunction()

# add_folder(name headers test_headers)
macro(add_folder name headers test_headers)
  add_objects(${name} ${CMAKE_SOURCE_DIR}/src/${name} ${headers})
  list(APPEND LOWER_FOLDERS ${name})
  add_tests(${name} ${test_headers} ${LOWER_FOLDERS})
  add_bench(${name} ${LOWER_FOLDERS})
endmacro()

# Features open each other through their front doors, so their programs link all of them.
macro(add_features)
  set(FEATURES ${ARGN})
  foreach(feature ${FEATURES})
    add_objects(${feature} ${CMAKE_SOURCE_DIR}/src/features/${feature} precompiled_views)
  endforeach()
  foreach(feature ${FEATURES})
    add_tests(${feature} precompiled_stage ${LOWER_FOLDERS} ${FEATURES})
    add_bench(${feature} ${LOWER_FOLDERS} ${FEATURES})
  endforeach()
endmacro()

# add_fuzzer(name folder libraries...): tests/fuzz/NAME.cpp sends that folder what nobody expects. The fuzzer is a
# library that comes with clang; everything else is what the tests use anyway.
function(add_fuzzer name folder)
  file(GLOB library /usr/lib/llvm-*/lib/clang/*/lib/linux/libclang_rt.fuzzer-${CMAKE_SYSTEM_PROCESSOR}.a)
  if(NOT WITH_TESTS OR NOT WITH_SANITIZERS OR NOT library)
    return()
  endif()
  list(GET library -1 library)
  target_compile_options(${folder} PRIVATE -fsanitize-coverage=trace-pc)
  add_executable(${name}_fuzz ${CMAKE_SOURCE_DIR}/tests/fuzz/${name}.cpp
                 ${CMAKE_SOURCE_DIR}/tests/${folder}/nonsense.cpp)
  target_precompile_headers(${name}_fuzz REUSE_FROM precompiled)
  list(TRANSFORM ARGN REPLACE "(.+)" "$<TARGET_OBJECTS:\\1>" OUTPUT_VARIABLE objects)  # whose calls it counts
  target_link_libraries(${name}_fuzz PRIVATE settings ${objects} ${library} -Wl,--wrap=__sanitizer_cov_trace_pc)
  add_dependencies(${name}_fuzz resources)
endfunction()

# Fails every build once a folder includes what it should not, or two helpers of a library are the same.
function(check_sources)
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/src/*.h ${CMAKE_SOURCE_DIR}/src/*.cpp)
  set(stamp ${CMAKE_BINARY_DIR}/generated/includes_checked)
  set(script ${CMAKE_SOURCE_DIR}/cmake/check_includes.cmake)
  add_custom_command(OUTPUT ${stamp} DEPENDS ${sources} ${script} VERBATIM
                     COMMAND ${CMAKE_COMMAND} -DSOURCE_DIR=${CMAKE_SOURCE_DIR}/src "-DLOWER=${LOWER_FOLDERS}"
                             -DSTAMP=${stamp} -P ${script}
                     COMMENT "Checking what folders include")
  add_custom_target(sources DEPENDS ${stamp}
                    COMMAND ${CMAKE_SOURCE_DIR}/cmake/check_helpers.sh ${CMAKE_SOURCE_DIR})
  add_dependencies(resources sources)  # which all programs wait for
endfunction()

macro(add_programs)
  add_executable(game ${CMAKE_SOURCE_DIR}/src/main.cpp)
  target_precompile_headers(game REUSE_FROM precompiled_views)
  target_link_libraries(game PRIVATE settings ${LOWER_FOLDERS} ${FEATURES} leaks)
  add_dependencies(game resources)
  add_executable(practice_server ${CMAKE_SOURCE_DIR}/practice/main.cpp)
  target_link_libraries(practice_server PRIVATE settings practice listener engine protocol tables leaks)
  if(WITH_TESTS)
    add_dependencies(practice_tests practice_server)
  endif()
  add_executable(contact EXCLUDE_FROM_ALL ${CMAKE_SOURCE_DIR}/tools/contact.cpp)
  target_link_libraries(contact PRIVATE settings engine)
endmacro()
