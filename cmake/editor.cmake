# The macro editor: what it does stands in libraries without windows.
sources_in(engine_host_sources editor/host)
if(engine_host_sources)
    add_library(enginehost STATIC ${engine_host_sources})
    target_link_libraries(enginehost PUBLIC orx platform_functions)
endif()

sources_in(editor_sources editor editor/host editor/windows)
if(editor_sources)
    add_library(editor_model STATIC ${editor_sources})
    target_link_libraries(editor_model PUBLIC enginehost)
    set(tested_by_editor editor_model)
endif()
