#pragma once

#include <string>

#include "scriptagent/environment/orxi.h"

// The macro engine with the application's objects.
class ScriptEnvironment {
public:
    ScriptEnvironment() = default;
    ~ScriptEnvironment() { Stop(); }
    ScriptEnvironment(const ScriptEnvironment&) = delete;
    ScriptEnvironment& operator=(const ScriptEnvironment&) = delete;

    bool Start();  // does nothing if it is started
    bool Stop();   // false: a script runs
    orxInstance* Engine() const { return OrxiGetEngine(environment); }

    // Runs a procedure of a source file; null: Main. Returns a ScriptServices::Result. The active objects of
    // an outer script are restored afterwards, also by RunEventMacro.
    std::int32_t Run(const std::string& source, const char* procedure);
    // False: it failed, or there is no such procedure.
    bool RunEventMacro(const std::string& source, const char* procedure);
    void EndRunningScripts();  // at their next statement, without calling error handlers
    bool IsRunning() const { return runs > 0; }
    bool HasQuit() const { return hasQuit; }  // the running or the last script

    // Opens an editor and returns when it was closed; an empty path: for a new script. False: there is none.
    bool Edit(const std::string& path, const std::string& procedure);

private:
    bool StopIfQuit();  // whether the script has quit. Stops the environment after the outermost one
    std::int16_t RunBound(const std::string& source, const char* procedure, const ORXI_RUN_OPTIONS* options);

    orxiEnvironment* environment = nullptr;
    int runs = 0;  // nested in each other
    bool hasQuit = false;
};
