# The programs without windows: orxrun runs macros, reporter refreshes documents.
file(GLOB orxrun_sources CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/hosts/orxrun/*.cpp)
list(REMOVE_ITEM orxrun_sources ${PROJECT_SOURCE_DIR}/hosts/orxrun/main.cpp)

# Apart from main(), so that the tests run macros as the program does.
add_library(macro_host STATIC ${orxrun_sources})
target_include_directories(macro_host PUBLIC ${PROJECT_SOURCE_DIR}/hosts/orxrun)
target_link_libraries(macro_host PUBLIC orx platform_functions PRIVATE macro_runs)

add_executable(orxrun ${PROJECT_SOURCE_DIR}/hosts/orxrun/main.cpp)
target_link_libraries(orxrun PRIVATE macro_host)

if(TARGET orxwindows)
    add_executable(dialog_pictures ${PROJECT_SOURCE_DIR}/tools/dialog_pictures.cpp)
    target_compile_definitions(dialog_pictures PRIVATE QT_NO_KEYWORDS QT_NO_FOREACH)
    target_link_libraries(dialog_pictures PRIVATE macro_host orxwindows)
endif()

if(TARGET mavik)
    sources_in(reporter_sources hosts/reporter)
    add_executable(reporter ${reporter_sources})
    target_link_libraries(reporter PRIVATE mavik orxi)
    add_dependencies(reporter Runnel)
endif()
