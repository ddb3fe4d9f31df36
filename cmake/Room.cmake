# What is in every test program: its main function, and the headers that all tests use.
add_library(test-main OBJECT ${CMAKE_SOURCE_DIR}/cmake/TestMain.cpp ${CMAKE_SOURCE_DIR}/cmake/DriverLeaks.cpp)
target_link_libraries(test-main PUBLIC house GTest::gmock GTest::gtest)
target_compile_options(test-main PUBLIC -O0)  # optimising tests takes longer than they run
target_precompile_headers(test-main PRIVATE ${CMAKE_SOURCE_DIR}/cmake/Standard.h <gmock/gmock.h>)

option(BATCHES "Compile several sources at once" ON)

# add_room(NAME [FOLDER folder] [NEEDS room ...] [LIBRARIES library ...] [TESTS_NEED room ...] [TESTS_SIDE_BY_SIDE n])
#
# Makes a room of src/NAME, or another folder: an object library, so that the linker drops nothing, and one test program
# of all its *Test.cpp files. Source files are found by themselves. NEEDS names rooms; what they need comes along.
# The compiler gets them in batches, for most of its time goes into headers: names in unnamed namespaces are unique in a
# room, and so are those of its tests.
#
# TESTS_NEED names rooms that only tests use. Where they take long, TESTS_SIDE_BY_SIDE has the program run so many times
# at once, each with its share of them. Tests of rooms that show and play something wait for the baked assets.
function(add_room name)
    cmake_parse_arguments(ROOM "" "FOLDER;TESTS_SIDE_BY_SIDE" "NEEDS;LIBRARIES;TESTS_NEED" ${ARGN})
    string(REPLACE "/" "-" target ${name})
    if(NOT ROOM_FOLDER)
        set(ROOM_FOLDER src/${name})
    endif()
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/${ROOM_FOLDER}/*.cpp)
    set(tests ${sources})
    list(FILTER sources EXCLUDE REGEX "(Test|/main)\\.cpp$|/module/")
    list(FILTER tests INCLUDE REGEX "Test\\.cpp$")

    set(rooms ${target})
    foreach(need IN LISTS ROOM_NEEDS)
        string(REPLACE "/" "-" need ${need})
        get_property(needed GLOBAL PROPERTY ROOMS_OF_${need})
        list(APPEND rooms ${needed})
    endforeach()
    list(REMOVE_DUPLICATES rooms)
    set_property(GLOBAL PROPERTY ROOMS_OF_${target} ${rooms})

    set_property(GLOBAL APPEND PROPERTY ROOMS ${name})
    set_property(GLOBAL PROPERTY LIBRARIES_OF_${target} ${ROOM_LIBRARIES})

    add_library(${target} OBJECT ${sources})
    set_target_properties(${target} PROPERTIES UNITY_BUILD ${BATCHES})
    target_link_libraries(${target} PUBLIC house)
    foreach(room IN LISTS rooms)
        get_property(libraries GLOBAL PROPERTY LIBRARIES_OF_${room})
        target_link_libraries(${target} PUBLIC ${libraries})
    endforeach()
    if(target STREQUAL "base")
        target_precompile_headers(base PRIVATE ${CMAKE_SOURCE_DIR}/cmake/Standard.h)
    else()
        target_precompile_headers(${target} REUSE_FROM base)
    endif()

    if(tests)
        add_program(${target}-test SOURCES ${tests} ROOMS ${name} ${ROOM_TESTS_NEED} LIBRARIES test-main HEADERS REUSE_FROM test-main)
        set_target_properties(${target}-test PROPERTIES UNITY_BUILD ${BATCHES})
        if(presentation IN_LIST rooms)
            add_dependencies(${target}-test assets)
        endif()
        if(NOT ROOM_TESTS_SIDE_BY_SIDE)
            set(ROOM_TESTS_SIDE_BY_SIDE 1)
        endif()
        math(EXPR last "${ROOM_TESTS_SIDE_BY_SIDE} - 1")
        foreach(share RANGE ${last})
            set(test ${target})
            if(last GREATER 0)
                set(test ${target}-${share})
            endif()
            add_test(NAME ${test} COMMAND ${target}-test --gtest_brief=1 WORKING_DIRECTORY ${CMAKE_SOURCE_DIR})
            # Those with the most shares take longest, and begin first.
            set_tests_properties(${test} PROPERTIES COST ${ROOM_TESTS_SIDE_BY_SIDE} ENVIRONMENT "ASAN_SYMBOLIZER_PATH=/usr/lib/llvm-19/bin/llvm-symbolizer;GTEST_TOTAL_SHARDS=${ROOM_TESTS_SIDE_BY_SIDE};GTEST_SHARD_INDEX=${share}")
        endforeach()
    endif()
endfunction()

# add_program(NAME SOURCES file ... ROOMS room ... [LIBRARIES library ...] [HEADERS ...])
# A program of the game's own code: its sources and everything in the rooms that it names. HEADERS says what is
# precompiled for it, in the words of target_precompile_headers.
function(add_program name)
    cmake_parse_arguments(PROGRAM "" "" "SOURCES;ROOMS;LIBRARIES;HEADERS" ${ARGN})
    if(NOT PROGRAM_HEADERS)
        set(PROGRAM_HEADERS REUSE_FROM base)
    endif()
    add_executable(${name} ${PROGRAM_SOURCES})
    target_link_libraries(${name} PRIVATE house ${PROGRAM_LIBRARIES})
    target_precompile_headers(${name} ${PROGRAM_HEADERS})
    set(rooms)
    foreach(room IN LISTS PROGRAM_ROOMS)
        string(REPLACE "/" "-" room ${room})
        get_property(needed GLOBAL PROPERTY ROOMS_OF_${room})
        list(APPEND rooms ${needed})
    endforeach()
    list(REMOVE_DUPLICATES rooms)
    foreach(room IN LISTS rooms)
        target_link_libraries(${name} PRIVATE ${room})
    endforeach()
endfunction()
