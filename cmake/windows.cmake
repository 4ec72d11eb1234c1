# Windows of macros: build/lib/liborxwindows.so, which the engine's hosts load when a macro first needs one.
set(tested_by_windows)
sources_in(windows_sources windows)
if(NOT Qt6_FOUND OR NOT windows_sources)
    return()
endif()

add_library(orxwindows SHARED ${windows_sources})
use_qt(orxwindows)
target_link_libraries(orxwindows PUBLIC orx PRIVATE platform_functions)
target_include_directories(orxwindows PUBLIC ${PROJECT_SOURCE_DIR})
set(tested_by_windows orxwindows platform_functions)
