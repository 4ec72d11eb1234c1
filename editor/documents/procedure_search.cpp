/*
 * Goes from the top and gives the index, from 0, of the first match in any letter case. "End Sub"
 * doesn't match, as its first word is another.
 */
#include "editor/documents/procedure_search.h"

#include "editor/documents/source_words.h"
#include "platform/letter_case.h"

std::optional<std::size_t> findProcedure(const TextLines& lines, std::string_view name) {
    for (std::size_t line = 0; line < lines.Count(); line++) {
        SourceWords words(lines[line].text);
        while (words.Take("private") || words.Take("static")) {
        }
        if ((words.Take("sub") || words.Take("function")) && platform::equalNoCase(words.TakeName(), name))
            return line;
    }
    return {};
}
