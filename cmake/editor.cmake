# The macro editor: what it does stands in libraries without windows.
set(tested_by_editor "")

# editor_library(TARGET FOLDER LIBRARY...)
function(editor_library target folder)
    sources_in(sources ${folder})
    if(sources)
        add_library(${target} STATIC ${sources})
        target_link_libraries(${target} PUBLIC ${ARGN})
        set(tested_by_editor ${tested_by_editor} ${target} PARENT_SCOPE)
    endif()
endfunction()

editor_library(editor_text editor/text platform_functions)
editor_library(editor_documents editor/documents macro_runs editor_text)
editor_library(editor_commands editor/commands macro_runs)
editor_library(editor_help editor/help platform_functions)

# Its windows, apart from main(), so that the tests open them as the program does.
set(tested_by_editor_windows "")
sources_in(editor_window_sources editor/windows editor/windows/main.cpp)
if(TARGET orxwindows AND editor_window_sources)
    add_library(editor_windows STATIC ${editor_window_sources})
    use_qt(editor_windows)
    file(GLOB editor_books CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/editor/help/*.md)
    qt_add_resources(editor_windows editor_books
        PREFIX /help BASE ${PROJECT_SOURCE_DIR}/editor/help FILES ${editor_books})
    file(GLOB script_books CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/scriptagent/help/*.md)
    qt_add_resources(editor_windows script_books
        PREFIX /help BASE ${PROJECT_SOURCE_DIR}/scriptagent/help FILES ${script_books})
    file(GLOB shown_examples CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/examples/first_hour/*.orx
        ${PROJECT_SOURCE_DIR}/examples/shop/*.spt ${PROJECT_SOURCE_DIR}/examples/shop/events/*.spt)
    qt_add_resources(editor_windows shown_examples
        PREFIX /examples BASE ${PROJECT_SOURCE_DIR}/examples FILES ${shown_examples})
    qt_add_resources(editor_windows quillon_desktop
        PREFIX /desktop BASE ${PROJECT_SOURCE_DIR}/desktop
        FILES ${PROJECT_SOURCE_DIR}/desktop/quillon.desktop ${PROJECT_SOURCE_DIR}/desktop/quillon.xml
              ${PROJECT_SOURCE_DIR}/desktop/quillon.svg)
    target_link_libraries(editor_windows PUBLIC
        editor_documents editor_commands editor_help help_viewer orxwindows Qt6::PrintSupport)
    set(tested_by_editor_windows editor_windows windows_tools)

    add_executable(quillon editor/windows/main.cpp)
    use_qt(quillon)
    target_link_libraries(quillon PRIVATE editor_windows)
endif()
