# The reporting application: its class library mavik, the host interface orxi, the script agent, and reporter.
set(tested_by_mavik)
sources_in(mavik_sources outside/mavik)
if(NOT SQLITE_FOUND OR NOT mavik_sources)
    return()
endif()

add_library(platform_sqlite STATIC ${PROJECT_SOURCE_DIR}/platform/sqlite/database_file.cpp)
target_include_directories(platform_sqlite PUBLIC ${PROJECT_SOURCE_DIR})
target_link_libraries(platform_sqlite PRIVATE PkgConfig::SQLITE)

add_library(mavik SHARED ${mavik_sources})
set_target_properties(mavik PROPERTIES CXX_VISIBILITY_PRESET default VISIBILITY_INLINES_HIDDEN OFF)
target_link_libraries(mavik PUBLIC platform_functions PRIVATE platform_sqlite)
set(tested_by_mavik mavik)
