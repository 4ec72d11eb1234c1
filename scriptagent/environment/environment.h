#pragma once

#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "runner/engine_host.h"
#include "scriptagent/environment/orxi.h"

// The host of an application's scripts. Without an editor, errors end a script, and it doesn't pause.
class orxiEnvironment : public EngineHost {
public:
    orxiEnvironment(const ORXI_START& record, const ORXI_HOST& program);

    int16_t RunScript(const char* source, const char* procedure, const ORXI_RUN_OPTIONS* options);
    int16_t EditScript(const char* source);
    int16_t ShowProcedure(const char* name);
    bool WaitForHost();

protected:
    std::string GetAppName() override { return title; }
    ORX_WINDOW GetParentWindowHandle() override { return start.mainWindow; }
    std::string GetBinaryPath() override { return modulePath; }
    std::string GetSourcePath() override { return sourcePath; }
    std::string SourceExtension() override { return sourceExtension; }
    // Scripts name files relative to the folder where the program was started, not to their own, which may be
    // temporary.
    bool MayChangeDirectory() override { return false; }

    int Notify(HostNotice& notice) override;
    void HandleEvents() override;
    void ShowConsoleText(ConsoleText kind, std::string_view text) override;
    std::string ShownName(const std::string& path) override;

private:
    bool IsNameTaken(const std::string& path) const;
    int16_t ReportFailure(const std::string& source, const std::string& procedure, ORX_ERROR result);

    ORXI_START start;  // with pointers to the texts below
    std::string title, modulePath, sourcePath, sourceExtension, editorFont;
    const ORXI_HOST& host;
    std::string outermostScript;
    std::vector<std::string> running;    // the paths of the running scripts, the innermost last
    ORX_ERROR firstCompileError = 0;     // of the last compile that failed
    std::set<std::string> faultyMacros;  // texts of event macros with errors, which are reported once
};
