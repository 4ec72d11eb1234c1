# The universe designer: its agent, whose logic needs no window, and the program plinth.
set(tested_by_designeragent "")
set(tested_by_designer "")
sources_in(designeragent_sources designeragent designeragent/windows)
if(NOT TARGET mavik OR NOT designeragent_sources)
    return()
endif()

add_library(designer_model STATIC ${designeragent_sources})
target_link_libraries(designer_model PUBLIC mavik)
set(tested_by_designeragent designer_model)

if(NOT TARGET orxwindows)
    return()
endif()
sources_in(designeragent_window_sources designeragent/windows)
add_library(designer_windows STATIC ${designeragent_window_sources})
use_qt(designer_windows)
target_link_libraries(designer_windows PUBLIC designer_model help_viewer orxwindows Qt6::PrintSupport)
file(GLOB designer_help CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/designeragent/help/*.md)
qt_add_resources(designer_windows designer_help
    PREFIX /designer-help BASE ${PROJECT_SOURCE_DIR}/designeragent/help FILES ${designer_help})

# What fault reports need goes to the log. The program looks for this library by its name.
sources_in(fault_report_sources designer/fault_report)
add_library(quenby SHARED ${fault_report_sources})
set_target_properties(quenby PROPERTIES CXX_VISIBILITY_PRESET default)
target_link_libraries(quenby PRIVATE mavik Qt6::Core)

# The program, apart from main(), so that the tests open its windows as it does.
sources_in(designer_sources designer designer/main.cpp designer/fault_report)
add_library(designer_program STATIC ${designer_sources})
use_qt(designer_program)
target_link_libraries(designer_program PUBLIC designer_windows PRIVATE script_values display platform_secrets)
add_dependencies(designer_program quenby)
set(tested_by_designer designer_program windows_tools)

add_executable(plinth designer/main.cpp)
use_qt(plinth)
target_link_libraries(plinth PRIVATE designer_program)
