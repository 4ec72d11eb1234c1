#include "editor/windows/macro_help.h"

#include "editor/help/function_syntax.h"
#include "windows/help/help_window.h"

// The books lie in a static library, which must say so where it has no namespace.
static void initializeBooks() {
    Q_INIT_RESOURCE(help);
}

std::vector<HelpBook> macroHelp() {
    initializeBooks();
    return {readHelpBook(":/help/editor.md"), readHelpBook(":/help/language.md", functionSyntax)};
}
