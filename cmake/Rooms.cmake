# add_room(<folder> [SHARED] USES <targets>...)
# A library of the folder's sources, and a test program of the *_test.cpp files that stand beside them. Each *_library.cpp
# becomes a library that programs load at run time, such as the DTM itself. A *_main.cpp belongs to a program, which
# CMakeLists.txt puts together.
# Tests may use every room, the simulated detector in `frame` among them.
function(add_room room)
  cmake_parse_arguments(ROOM "SHARED" "" "USES" ${ARGN})
  set(open_rooms ${ROOM_USES})
  foreach(used ${ROOM_USES})
    get_property(uses GLOBAL PROPERTY ROOMS_OF_${used})
    list(APPEND open_rooms ${uses})
  endforeach()
  list(REMOVE_DUPLICATES open_rooms)
  set_property(GLOBAL PROPERTY ROOMS_OF_${room} ${open_rooms})
  set_property(GLOBAL APPEND PROPERTY ROOMS ${room})

  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${room}/*.cpp)
  set(tests ${sources})
  list(FILTER tests INCLUDE REGEX "_test\\.cpp$")
  set(libraries ${sources})
  list(FILTER libraries INCLUDE REGEX "_library\\.cpp$")
  list(FILTER sources EXCLUDE REGEX "_(test|main|library)\\.cpp$")

  if(NOT sources)
    add_library(${room} INTERFACE)
    target_include_directories(${room} INTERFACE ${CMAKE_SOURCE_DIR})
    target_link_libraries(${room} INTERFACE ${ROOM_USES})
  else()
    if(ROOM_SHARED)
      add_library(${room} SHARED ${sources})
    else()
      add_library(${room} STATIC ${sources})
      set_target_properties(${room} PROPERTIES CXX_VISIBILITY_PRESET hidden VISIBILITY_INLINES_HIDDEN ON)
    endif()
    target_include_directories(${room} PUBLIC ${CMAKE_SOURCE_DIR})
    target_link_libraries(${room} PUBLIC ${ROOM_USES})
  endif()

  set(loaded)
  foreach(source ${libraries})
    cmake_path(GET source STEM name)
    add_library(${name} MODULE ${source})
    target_link_libraries(${name} PRIVATE ${room})
    list(APPEND loaded ${name})
  endforeach()

  if(tests)
    add_executable(${room}_test ${tests})
    target_link_libraries(${room}_test PRIVATE ${room} frame GTest::gmock_main)
    target_compile_definitions(${room}_test PRIVATE SOURCE_FOLDER="${CMAKE_SOURCE_DIR}")
    # To optimize the tests' own code would take more time than all else in a build with a sanitizer.
    target_compile_options(${room}_test PRIVATE -O0)
    add_dependencies(${room}_test resources ${loaded})
    # The sanitizers may misread where a library that was loaded at run time keeps the variables of a thread, and crash.
    set(options intercept_tls_get_addr=0)
    set(properties TIMEOUT 300 ENVIRONMENT_MODIFICATION ASAN_OPTIONS=set:${options})
    if(room MATCHES "^(gui|ui)$")
      # The thread sanitizer can't see how Qt, which is built without it, guards its data.
      string(APPEND options :ignore_noninstrumented_modules=1)
    endif()
    list(APPEND properties ENVIRONMENT TSAN_OPTIONS=${options})
    # These tests measure how soon a user sees something: no other test may take the
    # computer's time meanwhile.
    set(punctual Alarms.*:SensorWarnings.*:ShownValues.FollowEach*)
    gtest_discover_tests(${room}_test DISCOVERY_MODE PRE_TEST TEST_FILTER "-${punctual}" PROPERTIES ${properties})
    if(room MATCHES "^(dtm|ui)$")
      gtest_discover_tests(${room}_test DISCOVERY_MODE PRE_TEST TEST_FILTER "${punctual}" TEST_LIST punctual_tests
                           PROPERTIES ${properties} RUN_SERIAL TRUE)
    endif()
  endif()
endfunction()

# Lets the build fail when an include does not fit the rooms.
function(check_includes)
  get_property(rooms GLOBAL PROPERTY ROOMS)
  set(arguments)
  set(sources)
  foreach(room ${rooms})
    get_property(uses GLOBAL PROPERTY ROOMS_OF_${room})
    list(JOIN uses " " names)
    list(APPEND arguments "${room}: ${names}")
    file(GLOB_RECURSE files CONFIGURE_DEPENDS ${room}/*.h ${room}/*.cpp)
    list(APPEND sources ${files})
  endforeach()
  set(stamp ${CMAKE_BINARY_DIR}/includes_checked)
  add_custom_command(OUTPUT ${stamp} DEPENDS ${sources} cmake/CheckIncludes.sh WORKING_DIRECTORY ${CMAKE_SOURCE_DIR}
                     COMMAND sh cmake/CheckIncludes.sh ${arguments}
                     COMMAND ${CMAKE_COMMAND} -E touch ${stamp} VERBATIM)
  add_custom_target(includes ALL DEPENDS ${stamp})
endfunction()

# The files that stand beside the libraries, copied next to what is built.
function(add_resources folder)
  file(GLOB_RECURSE files RELATIVE ${CMAKE_SOURCE_DIR}/${folder} CONFIGURE_DEPENDS ${folder}/*)
  set(copies)
  foreach(file ${files})
    set(copy ${CMAKE_BINARY_DIR}/bin/${file})
    add_custom_command(OUTPUT ${copy} DEPENDS ${CMAKE_SOURCE_DIR}/${folder}/${file}
                       COMMAND ${CMAKE_COMMAND} -E copy ${CMAKE_SOURCE_DIR}/${folder}/${file} ${copy} VERBATIM)
    list(APPEND copies ${copy})
  endforeach()
  add_custom_target(resources ALL DEPENDS ${copies})
endfunction()

function(add_benchmarks folder)
  cmake_parse_arguments(ROOM "" "" "USES" ${ARGN})
  file(GLOB sources CONFIGURE_DEPENDS ${folder}/*.cpp)
  if(sources)
    add_executable(benchmarks ${sources})
    target_link_libraries(benchmarks PRIVATE ${ROOM_USES} benchmark::benchmark_main)
    add_dependencies(benchmarks resources)
  endif()
endfunction()
