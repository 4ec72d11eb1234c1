# One test program for each folder of tests/, and one for the files directly in it.
enable_testing()
find_package(GTest REQUIRED)

file(GLOB_RECURSE test_sources CONFIGURE_DEPENDS RELATIVE ${PROJECT_SOURCE_DIR}/tests
     ${PROJECT_SOURCE_DIR}/tests/*.cpp)

foreach(source ${test_sources})
    if(source MATCHES "^([^/]+)/")
        set(program ${CMAKE_MATCH_1}_tests)
    else()
        get_filename_component(program ${source} NAME_WE)
    endif()
    if(NOT TARGET ${program})
        add_executable(${program})
        target_include_directories(${program} PRIVATE
            ${PROJECT_SOURCE_DIR}/engine ${PROJECT_SOURCE_DIR} ${PROJECT_SOURCE_DIR}/tests)
        target_link_libraries(${program} PRIVATE engine_objects GTest::gtest_main)
        add_test(NAME ${program} COMMAND ${program} --gtest_brief=1 WORKING_DIRECTORY ${PROJECT_SOURCE_DIR})
        set_tests_properties(${program} PROPERTIES TIMEOUT 300)
    endif()
    target_sources(${program} PRIVATE ${PROJECT_SOURCE_DIR}/tests/${source})
endforeach()
