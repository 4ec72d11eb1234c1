/*
 * Wraps the converted lines of a procedure in a sub main and saves them as a script at the path
 * that the file dialogs return. In an unattended application, a script that is already there is
 * kept: it is reused if its content is the same, and otherwise the conversion fails with a line in
 * the log.
 */
#include "scriptagent/agent/procedure_conversion.h"

#include <optional>
#include <string_view>

#include "platform/file_replacement.h"
#include "platform/files.h"
#include "platform/text.h"
#include "platform/text_parts.h"
#include "reporting/application/application.h"
#include "scriptagent/text/procedure_line.h"

static std::string macroOf(std::string_view procedure) {
    std::string macro = "rem from 3.1 Procedure\r\nsub main\r\n";
    while (!procedure.empty()) {
        std::string_view line = platform::takeUntil(procedure, "\n");
        // Lines may end with a line feed alone or with a carriage return before it. Both come out
        // with the pair.
        if (line.ends_with('\r')) line.remove_suffix(1);
        macro += '\t' + convertProcedureLine(line) + "\r\n";
    }
    return macro + "end sub\r\n";
}

std::string convertProcedure(const std::string& path) {
    reporting::Application* application = reporting::Application::Current();
    std::optional<std::string> procedure = platform::readWholeFile(path);
    if (!application || !procedure) return "";
    std::string target = application->fileDialogs->AskToSave(
        {reporting::FileKind::script}, application->directories.Path(reporting::Directory::scripts),
        reporting::nameOfFile(path));
    if (target.empty()) return "";
    // From here on the path has the script extension, so the test for an existing file and the
    // write concern the same file.
    target = reporting::withExtension(target, reporting::FileKind::script);
    auto encoding = platform::TextEncoding::codePage1252;
    std::string macro = platform::fileTextOf(macroOf(platform::engineTextOf(*procedure)), encoding);
    // Read only when unattended. An interactive run always goes on to write the file.
    std::optional<std::string> existing =
        application->isInteractive ? std::nullopt : platform::readWholeFile(target);
    // Compared as encoded for the file, so a second unattended run of the same procedure writes
    // and logs nothing.
    if (existing == macro) return target;
    if (existing) {  // which nobody has agreed to replace
        application->log.Write(target + " exists already, and isn't what " + path +
                               " becomes. Run that script, or remove it.");
        return "";
    }
    platform::FileReplacement file(target, platform::Replacing::links);
    std::error_code failure = file.Write(macro);
    // Reached only if the whole text was written. Either failure ends in the same message.
    if (!failure) failure = file.Commit();
    if (failure) {
        application->log.Write(target + " can't be written: " + failure.message() + ".");
        return "";
    }
    if (!application->isInteractive) application->log.Write(path + " has become the script " + target + ".");
    return target;
}
