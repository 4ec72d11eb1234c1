#include "scriptagent/agent/temporary_script.h"

#include <cstdlib>
#include <filesystem>
#include <system_error>

#include "platform/file_replacement.h"
#include "platform/text.h"

namespace fs = std::filesystem;

static int scripts = 0;  // each runs inside the one before it

TemporaryScript::TemporaryScript(const std::string& text) : name("temporary script") {
    if (++scripts > 1) name += ' ' + std::to_string(scripts);
    std::error_code failure;
    std::string pattern = fs::temp_directory_path(failure) / "script-XXXXXX";
    if (failure || !mkdtemp(pattern.data())) return;
    folder = pattern;
    isWritten = !platform::replaceFile(Path(), platform::macroFileOf(text));
}

TemporaryScript::~TemporaryScript() {
    scripts--;
    std::error_code ignored;
    if (!folder.empty()) fs::remove_all(folder, ignored);
}
