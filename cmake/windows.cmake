# Windows of macros: build/lib/liborxwindows.so, which the engine's hosts load when a macro first needs one. Programs
# with windows of their own link it.
set(tested_by_windows "")
sources_in(windows_sources windows windows/help)
if(NOT Qt6_FOUND OR NOT XTEST_FOUND OR NOT windows_sources)
    return()
endif()

sources_in(display_sources platform/x11)
add_library(display STATIC ${display_sources})
target_include_directories(display PUBLIC ${PROJECT_SOURCE_DIR})
target_link_libraries(display PRIVATE PkgConfig::XTEST)

add_library(orxwindows SHARED ${windows_sources})
use_qt(orxwindows)
set_target_properties(orxwindows PROPERTIES CXX_VISIBILITY_PRESET default)
target_link_libraries(orxwindows PRIVATE platform_functions display)
target_include_directories(orxwindows PUBLIC
    ${PROJECT_SOURCE_DIR} $<TARGET_PROPERTY:orx,INTERFACE_INCLUDE_DIRECTORIES>)

# The help viewer is for programs with help books, not for macros.
sources_in(help_sources windows/help)
add_library(help_viewer STATIC ${help_sources})
use_qt(help_viewer)
target_link_libraries(help_viewer PUBLIC platform_functions orxwindows)
qt_add_resources(help_viewer shared_books
    PREFIX /help BASE ${PROJECT_SOURCE_DIR}/windows/help FILES ${PROJECT_SOURCE_DIR}/windows/help/desktop.md)

# What tests of windows need: cmake/tests.cmake makes it of tests/windows_tools/.
set(tested_by_windows orxwindows platform_functions windows_tools)
