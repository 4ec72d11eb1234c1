/*
 * Tells scripts from plain macros by the file's extension or by the words in a text, without
 * regard to case.
 */
#include "runner/scripts.h"

#include <algorithm>
#include <array>

#include "platform/letter_case.h"
#include "runner/file_names.h"

static bool endsWith(const std::string& path, const char* extension) {
    // The test comes first, as substr would throw without a dot.
    return hasExtension(path) && platform::equalNoCase(path.substr(path.rfind('.')), extension);
}

bool isScript(const std::string& path) {
    return endsWith(path, ".spt");
}

bool isPlainMacro(const std::string& path) {
    return endsWith(path, ".orx");
}

bool namesDocuments(const std::string& macro) {
    // Lowered to match the signs, which are in small letters.
    std::string text(macro.size(), ' ');
    std::ranges::transform(macro, text.begin(), platform::toLower);
    return std::ranges::any_of(std::array{"activedocument", "documents.open", "documents.add", " as zu"},
                               [&](const char* sign) { return text.find(sign) != std::string::npos; });
}
