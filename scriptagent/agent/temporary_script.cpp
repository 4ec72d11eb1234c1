/*
 * Writes a script's text to a file in a new folder of its own, for as long as the object lives. A
 * failure of the file system is logged if there is an application, and the caller learns of it
 * from IsWritten.
 */
#include "scriptagent/agent/temporary_script.h"

#include <cerrno>
#include <cstdlib>
#include <filesystem>
#include <system_error>

#include "platform/file_replacement.h"
#include "platform/text.h"
#include "reporting/application/application.h"

namespace fs = std::filesystem;

static int scripts = 0;  // that exist now, each run by the one before

TemporaryScript::TemporaryScript(const std::string& text) : name("temporary script") {
    // The outermost gets the plain name; one made while it exists is "temporary script 2".
    if (++scripts > 1) name += ' ' + std::to_string(scripts);
    std::error_code failure;
    std::string pattern = fs::temp_directory_path(failure) / "script-XXXXXX";
    if (!failure && !mkdtemp(pattern.data())) failure = {errno, std::generic_category()};
    if (!failure) {
        // Set only once the folder exists, so the destructor removes nothing if mkdtemp failed.
        folder = pattern;
        failure = platform::replaceFile(Path(), platform::macroFileOf(text));
    }
    isWritten = !failure;
    reporting::Application* application = reporting::Application::Current();
    if (failure && application)
        application->log.Write(
            "The script can't be put into the folder for temporary files: " + failure.message() + '.');
}

TemporaryScript::~TemporaryScript() {
    scripts--;
    std::error_code ignored;
    if (!folder.empty()) fs::remove_all(folder, ignored);
}
