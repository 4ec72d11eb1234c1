/*
 * Gives the script objects their shared error reporting, checks and text conversion. The checks
 * return null, false or nothing on failure and have reported the error by then, so a caller just
 * returns. Errors end in ReportScriptError, which writes to the application's log and sets the
 * code and text in the script's context. Texts cross between UTF-8 and the scripts' code page
 * here, with one log entry at most about characters that are lost.
 */
#include "scriptagent/model/script_object.h"

#include <algorithm>

#include "platform/lost_characters.h"
#include "platform/spelled_names.h"
#include "platform/text.h"

void ScriptObject::ReportScriptError(orxContext* context, const char* text, int code) {
    // CurrentApplication can't be used here: it reports a missing application through this method,
    // and the two would call each other without end.
    if (auto* application = reporting::Application::Current()) application->log.Write(text, code);
    auto error = static_cast<ORX_ERROR>(code);
    OrxContext(context, ORX_CONTEXT_SETERROR, &error);
    OrxContext(context, ORX_CONTEXT_SETTEXT, const_cast<char*>(platform::fromUtf8(text).c_str()));
}

void ScriptObject::ReportMissingObject(orxContext* context, const char* text) {
    // The hint with the example goes to the log alone; the script gets the given text whether or
    // not a document is open.
    reporting::Application* application = reporting::Application::Current();
    if (application && application->documents.All().empty())
        application->log.Write(
            "No document is open. Open one first, as in Documents.Open \"sales\", or start " +
            application->Name() + " with --document FILE.");
    ReportScriptError(context, text);
}

bool ScriptObject::HasRight(int right, orxContext* context, const char* refusal, int code) {
    reporting::Application* application = CurrentApplication(context);
    if (!application) return false;
    bool isUsable = application->rights.IsUsable(right);
    if (!isUsable) ReportScriptError(context, refusal, code);
    return isUsable;
}

// Both kinds of slash are allowed. A "?" is refused, as it may replace a character that code page 1252 lacks,
// and several files would get the same name.
std::optional<std::string> ScriptObject::FileName(const char* name, orxContext* context) {
    std::string path = applicationText(name);
    // Replacing single bytes is right in UTF-8, where no byte of a longer character equals a
    // slash.
    std::ranges::replace(path, '\\', '/');
    if (path.find('?') == path.npos) return path;
    ReportScriptError(context,
                      ("A file can't be named \"" + path + "\": leave the question marks out.").c_str());
    return std::nullopt;
}

reporting::Application* ScriptObject::CurrentApplication(orxContext* context) {
    reporting::Application* application = reporting::Application::Current();
    if (!application) ReportScriptError(context, "Invalid object ");
    return application;
}

OrxText scriptText(const std::string& text) {
    tellLostCharacters(text);
    const std::string characters = platform::fromUtf8(text);
    return OrxText(characters.data(), characters.size());
}

void tellLostCharacters(std::string_view text) {
    // The flag is set only after a loss was found, so texts without one don't use up the single
    // log entry.
    static bool isTold = false;
    reporting::Application* application = reporting::Application::Current();
    if (isTold || !application) return;
    const std::string loss = platform::lossInMacros(text, "A text for this script");
    if (loss.empty()) return;
    isTold = true;
    application->log.Write(loss + ". Scripts read \"?\" in place of others.");
}

OrxText scriptFileName(const std::string& path) {
    const std::string characters = platform::nameFromUtf8(path);
    return OrxText(characters.data(), characters.size());
}

std::string applicationText(const char* text) {
    return platform::toUtf8(text);
}
