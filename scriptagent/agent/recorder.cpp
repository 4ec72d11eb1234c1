/*
 * Collects the text of a macro, one statement for each recorded action, from Start until Stop
 * saves or drops it. The presence of that text is what marks a recording as on, and the
 * application's own flag is kept in step with it.
 */
#include "scriptagent/agent/recorder.h"

#include "platform/file_replacement.h"
#include "platform/text.h"
#include "reporting/application/application.h"

static void tellApplication(bool isRecording) {
    if (auto* application = reporting::Application::Current()) application->isRecording = isRecording;
}

bool Recorder::Start() {
    // A second start fails and leaves the text recorded so far as it is.
    if (macro) return false;
    macro = "rem from recording\r\nsub main\r\n";
    isPaused = false;
    tellApplication(true);
    return true;
}

bool Recorder::SetPaused(bool paused) {
    if (macro) isPaused = paused;
    return macro.has_value();
}

// Returns true even if nothing is added, because recording is off or the action has no statement.
bool Recorder::Record(const RecordedAction& action) {
    auto* application = reporting::Application::Current();
    if (!macro || !application) return true;
    auto document = application->documents.Active();
    if (auto statement = statementOf(action, document ? document->Name() : ""))
        *macro += '\t' + *statement + "\r\n";
    return true;
}

bool Recorder::Stop(std::string& path) {
    path.clear();
    auto* application = reporting::Application::Current();
    if (!macro || !application) return false;
    std::string chosen = application->fileDialogs->AskToSave(
        {reporting::FileKind::script}, application->directories.Path(reporting::Directory::scripts),
        "Untitled");
    if (!chosen.empty()) {
        path = reporting::withExtension(chosen, reporting::FileKind::script);
        // The closing line goes into a copy, so that after a failed write more statements can
        // still be added to the macro.
        if (platform::replaceFile(path, platform::macroFileOf(*macro + "end sub\r\n"))) return false;
    }
    // Also reached after Cancel, which thus discards the recording.
    macro.reset();
    isPaused = false;
    tellApplication(false);
    return true;
}
