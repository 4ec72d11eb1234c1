# The dialog editor, a program of its own: what it does to the lines of a dialog stands in a library without windows.
set(tested_by_dialog_editor "")
sources_in(dialog_editor_sources editor/dialog_editor editor/dialog_editor/main.cpp)
if(NOT TARGET orxwindows OR NOT TARGET editor_documents OR NOT dialog_editor_sources)
    return()
endif()
add_library(dialog_editor STATIC ${dialog_editor_sources})
use_qt(dialog_editor)
target_link_libraries(dialog_editor PUBLIC editor_documents orxwindows)
set(tested_by_dialog_editor dialog_editor windows_tools)

add_executable(orxidlg editor/dialog_editor/main.cpp)
use_qt(orxidlg)
target_link_libraries(orxidlg PRIVATE dialog_editor)
