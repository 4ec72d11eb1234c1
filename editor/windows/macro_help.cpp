/*
 * Reads the help books from the program's resources, anew at each call. The list sets their order,
 * and only the book on the language is read with functionSyntax.
 */
#include "editor/windows/macro_help.h"

#include "editor/help/function_syntax.h"
#include "windows/help/help_window.h"

std::vector<HelpBook> macroHelp() {
    return {readHelpBook(":/help/first_hour.md"),
            readHelpBook(":/help/other_languages.md"),
            readHelpBook(":/help/language.md", functionSyntax),
            readHelpBook(":/help/messages.md"),
            readHelpBook(":/help/scripts.md"),
            readHelpBook(":/help/members.md"),
            readHelpBook(":/help/editor.md"),
            readHelpBook(":/help/settings.md"),
            readHelpBook(":/help/desktop.md")};
}
