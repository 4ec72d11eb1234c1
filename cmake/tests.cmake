# Each folder of tests/ that holds source files is one program. It is linked to what the variable tested_by_FOLDER
# names, set where the libraries are made, else to the engine's insides. An empty text there leaves the folder out, as
# its libraries need a package that is missing; set(NAME) without one would unset the variable.
# Each source file directly in tests/ is one program that uses the engine as a host does.
enable_testing()
if(NOT GTest_FOUND)
    return()
endif()

file(GLOB_RECURSE test_sources CONFIGURE_DEPENDS RELATIVE ${PROJECT_SOURCE_DIR}/tests
     ${PROJECT_SOURCE_DIR}/tests/*.cpp)
list(FILTER test_sources EXCLUDE REGEX "^windows_tools/")
list(REMOVE_ITEM test_sources fuzz/fuzzer_entry.cpp fuzz/code_mutator.cpp fuzz/write_seeds.cpp
     faulty_driver/driver.cpp)

# Tests of windows link windows_tools, which presses keys, finds controls and looks for faults that any window can have.
if(Qt6_FOUND)
    sources_in(windows_tools_sources tests/windows_tools)
    add_library(windows_tools STATIC ${windows_tools_sources})
    target_include_directories(windows_tools PUBLIC ${PROJECT_SOURCE_DIR}/tests)
    target_compile_definitions(windows_tools PUBLIC QT_NO_KEYWORDS QT_NO_FOREACH)
    target_link_libraries(windows_tools PUBLIC Qt6::Widgets Qt6::Test GTest::gtest)
endif()

set(test_seconds 1200)  # one minute, where sanitizers and a busy machine don't make it many
set(test_environment
    QT_QPA_PLATFORM=offscreen
    LSAN_OPTIONS=suppressions=${PROJECT_SOURCE_DIR}/tests/outside_leaks.txt:print_suppressions=0)

if(ORX_SANITIZE_THREADS)
    list(FILTER test_sources INCLUDE REGEX "^threads/")  # the others have one thread
endif()
if(ORX_SANITIZE OR NOT TARGET plinth)
    list(REMOVE_ITEM test_sources installation_test.cpp configuration_test.cpp)  # nobody installs such a build
endif()
if(NOT TARGET orxwindows)
    list(REMOVE_ITEM test_sources host_windows_test.cpp)
endif()

foreach(source ${test_sources})
    if(source MATCHES "^([^/]+)/")
        set(folder ${CMAKE_MATCH_1})
        set(program ${folder}_tests)
        if(DEFINED tested_by_${folder})
            set(library ${tested_by_${folder}})
            set(include_folders ${PROJECT_SOURCE_DIR} ${PROJECT_SOURCE_DIR}/tests)
        else()
            set(library engine_objects)
            set(include_folders ${PROJECT_SOURCE_DIR}/engine ${PROJECT_SOURCE_DIR} ${PROJECT_SOURCE_DIR}/tests)
        endif()
    else()
        get_filename_component(program ${source} NAME_WE)
        set(library macro_host)
        set(include_folders)
    endif()
    if(NOT library)
        continue()  # needs a package that is missing
    endif()
    if(NOT TARGET ${program})
        add_executable(${program})
        target_include_directories(${program} PRIVATE ${include_folders})
        target_link_libraries(${program} PRIVATE ${library} GTest::gtest_main)
        add_test(NAME ${program} COMMAND ${program} --gtest_brief=1 WORKING_DIRECTORY ${PROJECT_SOURCE_DIR})
        set_tests_properties(${program} PROPERTIES TIMEOUT ${test_seconds} ENVIRONMENT "${test_environment}")
    endif()
    target_sources(${program} PRIVATE ${PROJECT_SOURCE_DIR}/tests/${source})
endforeach()

if(ORX_SANITIZE_THREADS)
    return()
endif()
if(TARGET faulty_driver_tests)
    add_library(faulty_driver MODULE ${PROJECT_SOURCE_DIR}/tests/faulty_driver/driver.cpp)
    add_dependencies(faulty_driver_tests faulty_driver)
endif()
add_dependencies(orxrun_test orxrun)
add_dependencies(ledger_test ledger)
if(TARGET orxwindows)
    add_dependencies(host_windows_test orxwindows)
    # The thread of Qt lasts until the program ends, and so does its memory.
    set_property(TEST host_windows_test APPEND PROPERTY ENVIRONMENT ASAN_OPTIONS=detect_leaks=0)
endif()
foreach(program reporting_tests scriptagent_tests designeragent_tests)
    if(TARGET ${program} AND TARGET shop_document)
        add_dependencies(${program} shop_database shop_document)
    endif()
endforeach()
if(TARGET reporting_tests)
    target_link_libraries(reporting_tests PRIVATE PkgConfig::ZLIB)
endif()
if(TARGET designer_tests AND TARGET shop_universe)
    add_dependencies(designer_tests plinth orxidlg shop_universe)
    if(NOT ORX_SANITIZE)
        # Opens every window with contents of the example. Pictures by an older program would stay as they are.
        add_test(NAME former_pictures COMMAND ${CMAKE_COMMAND} -E rm -rf ${PROJECT_BINARY_DIR}/pictures)
        set_tests_properties(former_pictures PROPERTIES FIXTURES_SETUP no_pictures)
        add_test(NAME designer_pictures COMMAND plinth --pictures ${PROJECT_BINARY_DIR}/pictures)
        set_tests_properties(designer_pictures PROPERTIES TIMEOUT ${test_seconds} FIXTURES_REQUIRED no_pictures)
    endif()
endif()
if(TARGET dialog_editor_tests)  # opens dialogs that nobody sees
    target_sources(dialog_editor_tests PRIVATE ${PROJECT_SOURCE_DIR}/tests/dialogs/false_windows.cpp)
    target_include_directories(dialog_editor_tests PRIVATE ${PROJECT_SOURCE_DIR}/engine)
endif()
target_link_libraries(phone_directory_test PRIVATE phonebook_library)
add_dependencies(macros_tests phonebook)
target_sources(help_examples_test PRIVATE ${PROJECT_SOURCE_DIR}/tests/dialogs/false_windows.cpp)
target_include_directories(help_examples_test PRIVATE ${PROJECT_SOURCE_DIR}/engine ${PROJECT_SOURCE_DIR}/tests)
add_dependencies(help_examples_test phonebook_library)
if(TARGET shop_database)
    add_dependencies(macros_tests shop_database)
    add_dependencies(help_examples_test shop_database)
    add_dependencies(orxrun_test shop_database)
endif()
if(TARGET scriptagent_tests)
    add_dependencies(scriptagent_tests reporter)
endif()

# Arranged drawings are judged by what ./bench measures.
if(TARGET designeragent_tests)
    target_sources(designeragent_tests PRIVATE ${PROJECT_SOURCE_DIR}/benchmarks/large_universe.cpp
                                               ${PROJECT_SOURCE_DIR}/benchmarks/line_faults.cpp)
endif()

# A macro's dialogs are debugged without a display too.
if(TARGET runner_tests)
    target_sources(runner_tests PRIVATE ${PROJECT_SOURCE_DIR}/tests/dialogs/false_windows.cpp)
    target_include_directories(runner_tests PRIVATE ${PROJECT_SOURCE_DIR}/engine)
endif()
if(TARGET editor_windows_tests AND TARGET shop_document)
    add_dependencies(editor_windows_tests Runnel shop_database shop_document)
endif()
if(TARGET windows_tests)
    add_dependencies(windows_tests orxrun)
endif()
