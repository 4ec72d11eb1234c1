/*
 * Puts a drawn dialog into a small macro, compiles that in memory and runs it against windows that
 * exist only in the test. Compiler messages and printed text come through callbacks into shared
 * strings, which each compile or run empties before it fills them. An empty answer means success
 * all the way up: Open builds on Run, and Run on Compile.
 */
#pragma once

#include <gtest/gtest.h>

#include "dialogs/false_windows.h"
#include "editor/dialog_editor/dialog_design.h"
#include "memory_files.h"

// Compiles and runs what a user of the dialog editor has drawn.
class DesignTrials : public testing::Test {
protected:
    DesignTrials() {
        OrxInitiate(&instance, 0);
        MemoryFiles::Serve(instance);
        FalseWindows::Begin();
        OrxSetWindows(instance, &FalseWindows::hooks, sizeof FalseWindows::hooks);
        OrxSetUserIOCallBackEx(instance, Show, 1);
    }
    ~DesignTrials() override { OrxTerminate(instance); }

    // What the compiler says about a macro with this dialog. Empty: nothing. `statements` come behind it.
    std::string Compile(const DialogBlock& block, const std::string& statements = "") {
        // Set again for each block, since one instance serves blocks with and without word units.
        OrxSetInstanceFlags(instance, block.hasWordUnits ? uint32_t{ORX_INSTANCE_WORD_UNITS} : 0);
        return CompileMacro("Sub Main\r\n" + block.Text() + "Dim d As " + block.Lines()[0].Name() + "\r\n" +
                            statements + "\r\nEnd Sub\r\n");
    }
    std::string CompileMacro(const std::string& source) {
        MemoryFiles::files["source"] = source;
        errors.clear();
        OrxCompile(instance, "source", "module", AddError, nullptr, nullptr, nullptr);
        return errors;
    }

    // What the macro prints, or what is wrong.
    std::string Run(const DialogBlock& block, const std::string& statements) {
        if (!Compile(block, statements).empty()) return errors;
        printed.clear();
        orxThread* thread = nullptr;
        OrxCreateThread(instance, &thread);
        ORX_ERROR outcome = OrxRun(thread, "module", "");
        ORX_ERROR_INFO error{};
        // The details are asked for while the thread still exists; where they hold no number, the
        // result of OrxRun stands in.
        if (outcome) OrxGetErrorInfo(thread, &error, sizeof error);
        if (outcome) OrxThreadHalt(thread);
        OrxKillThread(thread);
        return outcome ? "error " + std::to_string(error.error ? error.error : outcome) : printed;
    }

    std::string Open(const DialogBlock& block) {
        // Handed over before Run, because Dialog(d) waits inside it for the window to be closed.
        FalseWindows::Do([] {
            FalseWindows::Newest().reports.push_back({{ORX_REPORT_CLOSED, 0, 0, nullptr}, ""});
        });
        return Run(block, "button = Dialog(d)");
    }

private:
    static ORX_ERROR AddError(int16_t, ORX_ERROR, int32_t line, const char*, const char* text) {
        errors += std::to_string(line) + ": " + text + '\n';
        return 0;
    }
    static ORX_ERROR Show(const ORX_DESCR* text, ORX_DESCR*, orxContext*) {
        printed.append(text->data, text->length);
        return 0;
    }

    // Static, as the callbacks are plain functions that get no fixture.
    static inline std::string errors, printed;
    orxInstance* instance = nullptr;
};
