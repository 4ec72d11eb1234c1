#pragma once

#include <gtest/gtest.h>

#include <filesystem>
#include <memory>
#include <string>
#include <vector>

#include "reporting/application/application.h"
#include "reporting/application/modules.h"
#include "scriptagent/agent/script_services.h"
#include "scriptagent/environment/orxi.h"
#include "temporary_folder.h"

// An application with its script agent in a folder of their own. Scripts print to `output` and `errors`.
class AgentTest : public testing::Test {
protected:
    AgentTest() {
        output.clear();
        errors.clear();
        chosen.clear();
        host.print = [](ORXI_TEXT kind, const char* text, uint32_t length) {
            (kind == ORXI_OUTPUT ? output : errors).append(text, length);
        };
        application.modules.scriptHost = &host;
        application.isInteractive = false;
        application.directories.Set(reporting::Directory::documents, ".");
        application.fileDialogs = std::make_unique<Chooser>();
        addOwnModules(application);
        EXPECT_TRUE(application.modules.Send(start));
        agent = dynamic_cast<ScriptServices*>(start.result);
    }
    ~AgentTest() override {
        start.kind = reporting::MessageKind::destroy;
        application.modules.Send(start);
    }

    // Runs statements as a script, and gives what they print and report.
    std::string Run(const std::string& statements) {
        output.clear();
        errors.clear();
        agent->RunScriptProcedure("Sub Main\n" + statements + "\nEnd Sub\n", "main");
        return output + errors;
    }

    // A user who chooses `chosen` in all dialogs.
    struct Chooser : reporting::FileDialogs {
        std::string AskToSave(const std::vector<reporting::FileKind>&, const std::string&,
                              const std::string& name) override {
            proposed = name;
            return chosen;
        }
    };

    const std::filesystem::path sources = std::filesystem::current_path();  // of the project
    TemporaryFolder folder;
    ORXI_HOST host{};
    reporting::Application application{"test"};
    reporting::AgentMessage start{"SCRIPTER", reporting::MessageKind::start};
    ScriptServices* agent = nullptr;
    static inline std::string output, errors, chosen, proposed;
};
