/*
 * Joins the script environment, which runs and edits, with the recorder behind the one interface
 * that the application calls. Short requests are passed straight on, and the others add files,
 * documents or checks. The environment is started by the methods that need it, so callers don't
 * have to start it first.
 */
#pragma once

#include <functional>

#include "scriptagent/agent/recorder.h"
#include "scriptagent/agent/script_environment.h"
#include "scriptagent/agent/script_services.h"

// Runs, stores and lists the scripts of the application. There is one agent at a time.
class ScriptAgent : public ScriptServices {
public:
    ScriptAgent();
    ~ScriptAgent() override;
    static ScriptAgent* Current();  // null: there is none

    bool StoreScript(const std::string& text, reporting::Document* document,
                     const std::string& name) override;
    bool LoadScript(std::string& text, reporting::Document* document, const std::string& name) override;
    bool DeleteScripts(reporting::Document* document) override;
    bool ListDocumentScripts(reporting::Document* document, Names& names) override;

    bool SaveScriptFile(const std::string& text, const std::string& name) override;
    bool LoadScriptFile(std::string& text, const std::string& name) override;
    bool ListScriptFiles(Names& names) override;

    std::int32_t RunScriptFile(const std::string& path) override;
    // Runs a procedure of a text that need not be saved anywhere. The result is notWritten or
    // notStarted if it doesn't get as far as running.
    std::int32_t RunScriptProcedure(const std::string& text, const std::string& procedure) override;
    bool ListScriptProcedures(const std::string& text, Names& names) override;

    bool OpenScriptEditor(const std::string& path) override;
    bool EditScript(std::string& text, const std::string& procedure) override;

    bool RunEventMacro(reporting::ApplicationEvent event, const std::string& otherScript) override;
    // Stays true after the environment has stopped, until another outermost run begins.
    bool HasQuit() const override { return environment.HasQuit(); }

    RecordingState GetRecordingState() const override;
    // Fails while a script runs, and also if a recording is already on.
    bool StartRecording() override { return !environment.IsRunning() && recorder.Start(); }
    bool PauseRecording() override { return recorder.Pause(); }
    bool ResumeRecording() override { return recorder.Resume(); }
    bool StopRecording() override;
    bool RecordAction(const RecordedAction& action) override { return recorder.Record(action); }

    bool StartScriptEnvironment() override { return environment.Start(); }
    // Returns false if the environment refuses to stop, in which case it stays usable.
    bool StopScriptEnvironment() override { return environment.Stop(); }

    void Quit();  // called by a script that runs

    // May be empty. Quit calls it after the agent's own scripts have been told to end.
    std::function<void()> onQuit;  // ends scripts that aren't run by the agent, but by an editor

private:
    bool MayRunUnasked(const std::string& path);

    ScriptEnvironment environment;
    Recorder recorder;
    // Lasts as long as the agent, so stopping and starting the environment doesn't bring the
    // message back.
    bool hasToldOfStranger = false;
};
