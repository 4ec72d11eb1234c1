#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "reporting/application/application.h"
#include "reporting/documents/document.h"
#include "scriptagent/text/recorded_action.h"

// The services of the script agent for the application, which gets them as the result of a message of kind
// `start` to the module "SCRIPTER". Texts are in UTF-8.
class ScriptServices : public reporting::ModuleObject {
public:
    using Names = std::vector<std::string>;

    // Results of runs. Other numbers from 2000 on are errors that the script's objects have reported.
    enum Result : std::int32_t {
        done = 0,
        notWritten = 2000,  // the script's text, to a temporary file
        notStarted = 2001,  // the macro engine
        failed = 2012,
        hasQuit = 2015,  // the script ended itself with Quit or Exit
        scriptError = 2056,
    };

    // Scripts in documents. False: it failed.
    virtual bool StoreScript(const std::string& text, reporting::Document* document,
                             const std::string& name) = 0;
    virtual bool LoadScript(std::string& text, reporting::Document* document, const std::string& name) = 0;
    virtual bool DeleteScripts(reporting::Document* document) = 0;
    virtual bool ListDocumentScripts(reporting::Document* document, Names& names) = 0;

    // Scripts in the scripts folder.
    virtual bool SaveScriptFile(const std::string& text, const std::string& name) = 0;
    virtual bool LoadScriptFile(std::string& text, const std::string& name) = 0;
    virtual bool ListScriptFiles(Names& names) = 0;

    // A script file, or a procedure of version 3.1, which is converted first.
    virtual std::int32_t RunScriptFile(const std::string& path) = 0;
    virtual std::int32_t RunScriptProcedure(const std::string& text, const std::string& procedure) = 0;
    virtual bool ListScriptProcedures(const std::string& text,
                                      Names& names) = 0;  // false: it doesn't compile

    // Each opens the program's editor and returns when it was closed. False: there is none.
    virtual bool OpenScriptEditor(const std::string& path) = 0;  // empty: for a new script
    // Shows the procedure, if there is a name. False: the text wasn't changed.
    virtual bool EditScript(std::string& text, const std::string& procedure) = 0;

    // Runs the user's macro for an event in the script "Tamrel", and then in the other script if there is a
    // name. False: the first one failed or doesn't exist.
    virtual bool RunEventMacro(reporting::ApplicationEvent event, const std::string& otherScript) = 0;
    virtual bool HasQuit() const = 0;  // the last script or macro ended itself with Quit or Exit

    // Records actions of the user as a macro. The application reports each action with RecordAction. Only
    // applications with windows use it, and so not `reporter`.
    enum class RecordingState : int { off = 0, paused = 1, scriptRuns = 2, on = 3 };
    virtual RecordingState GetRecordingState() const = 0;
    virtual bool StartRecording() = 0;  // false: there is one, or a script runs
    virtual bool PauseRecording() = 0;
    virtual bool ResumeRecording() = 0;
    virtual bool StopRecording() = 0;  // asks for a file. False: it can't be written, and recording goes on
    virtual bool RecordAction(const RecordedAction& action) = 0;

    virtual bool StartScriptEnvironment() = 0;
    virtual bool StopScriptEnvironment() = 0;  // false: a script runs
};
