#include "runner/scripts.h"

#include <algorithm>
#include <array>

#include "platform/letter_case.h"
#include "runner/file_names.h"

bool isScript(const std::string& path) {
    return hasExtension(path) && platform::equalNoCase(path.substr(path.rfind('.')), ".spt");
}

bool namesDocuments(const std::string& macro) {
    std::string text(macro.size(), ' ');
    std::ranges::transform(macro, text.begin(), platform::toLower);
    return std::ranges::any_of(std::array{"activedocument", "documents.open", "documents.add", " as zu"},
                               [&](const char* sign) { return text.find(sign) != std::string::npos; });
}
