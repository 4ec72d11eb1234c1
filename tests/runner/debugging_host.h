/*
 * Drives the engine host without a screen or a person, so that tests can run macros and look at
 * what came out. A test writes a source into the folder, opens it, queues answers and starts a
 * run; at a pause the run calls WaitForEvent, which records the line shown and performs the next
 * answer. What the host reports gathers in public members that the test reads afterwards. Printed
 * text adds up across runs, so a test that compares single runs clears it in between.
 */
#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <deque>
#include <functional>
#include <list>
#include <string>
#include <utility>
#include <vector>

#include "runner/engine_host.h"
#include "temporary_folder.h"

// An editor without a window: its text is the file.
class FileEditor : public EditedMacro {
public:
    explicit FileEditor(std::string file) : path(std::move(file)) {}

    std::string GetPath() const override { return path; }
    bool IsModified() const override { return modified; }
    // Writes no file: the text has to be on disk already. A waiting newPath becomes the path once,
    // whatever saveResult says, and modified stays set.
    SaveResult Save() override {
        if (!newPath.empty()) path = std::exchange(newPath, "");
        return saveResult;
    }

    int CaretLine() const override { return caret; }
    void SetCaretLine(int line) override { caret = line; }
    void ShowLine(int line) override { caret = shownLine = line; }
    void MarkPause(int) override {}
    void BringToTop() override { timesOnTop++; }
    void SetReadOnly(bool value) override { readOnly = value; }

    std::vector<int> BreakpointMarks() const override { return breakpoints; }
    // Erasing first keeps a line from being listed twice, and upper_bound needs the list in
    // ascending order: marking 3 in {2, 5} gives {2, 3, 5}. Tests that assign the list themselves
    // must keep it sorted.
    void MarkBreakpoint(int line, bool marked) override {
        std::erase(breakpoints, line);
        if (marked) breakpoints.insert(std::ranges::upper_bound(breakpoints, line), line);
    }
    void MarkError(int line, std::uint32_t) override { errors.push_back(line); }
    int LineOfError(std::uint32_t) const override { return 0; }
    void ClearErrorMarks() override { errors.clear(); }

    std::string path;
    std::string newPath;  // under which the user saves it next
    bool modified = false, readOnly = false;
    SaveResult saveResult = SaveResult::done;
    int caret = 1, shownLine = 0, timesOnTop = 0;
    std::vector<int> breakpoints, errors;
};

// A user who answers each pause with the next command.
class DebuggingHost : public EngineHost {
public:
    // The newest editor goes to the front and becomes active. The list leaves earlier editors
    // where they are, so references that tests hold stay valid.
    FileEditor& Open(const std::string& path) {
        active = &editors.emplace_front(path);
        active->SetReadOnly(!IsEditable());
        breakpoints.SetDocumentEditable(*active, IsEditable());
        return *active;
    }

    std::vector<EditedMacro*> OpenMacros() override {
        std::vector<EditedMacro*> all;
        for (FileEditor& editor : editors) all.push_back(&editor);
        return all;
    }
    EditedMacro* GetActiveDocument() override { return active; }
    EditedMacro* OpenSourceWindow(const std::string& path) override {
        return canShowSources ? &Open(path) : nullptr;
    }

    void HandleEvents() override {
        // Emptied before the call, so the event happens once even if it leads to more event
        // handling, and it may set the next one.
        if (event) std::exchange(event, nullptr)();
    }
    // Records a line for each wait, not for each stop: an answer that doesn't resume the macro
    // brings the same line again.
    void WaitForEvent(int) override {
        pauses.push_back(active->shownLine);
        if (answers.empty()) return debugger.Halt();
        // Taken off the queue before it is called, because an answer may start a nested run whose
        // pauses take the answers after it.
        std::function<void()> answer = std::move(answers.front());
        answers.pop_front();
        answer();
    }

    int Notify(HostNotice& notice) override { return answer ? answer(notice) : 0; }
    bool UnloadModulesAfterRun() override { return !keepsModules; }

    void ShowConsoleText(ConsoleText kind, std::string_view text) override {
        (kind == ConsoleText::output ? output : console) += text;
    }
    void ShowStatus(std::string_view text) override { status = text; }
    void ShowRunState(std::string_view text) override { (states += text) += ' '; }
    void ShowMessage(const std::string& text) override { message = text; }
    void Beep() override { beeps++; }
    void ShowMainWindow() override { hiddenBefore = hiddenDialogs; }
    void HideMacroDialog(ORX_WINDOW) override { hiddenDialogs++; }
    void ShowCallStack(const std::vector<std::string>& shown) override { callStack = shown; }

    std::list<FileEditor> editors;
    FileEditor* active = nullptr;
    bool canShowSources = true, keepsModules = false;
    std::function<int(HostNotice&)> answer;
    std::function<void()> event;                // happens as soon as events are handled
    std::deque<std::function<void()>> answers;  // to the pauses; at last the macro is ended
    std::vector<int> pauses;                    // their lines
    std::string output, console, status, states, message;
    int hiddenDialogs = 0;
    int hiddenBefore = 0;  // the main window came forward
    std::vector<std::string> callStack;
    int beeps = 0;
};

class HostTest : public testing::Test {
protected:
    void SetUp() override { ASSERT_TRUE(host.StartEngineInstance()); }

    FileEditor& Edit(const std::string& name, std::string_view text) {
        folder.Write(name, text);
        return host.Open(folder.Path(name));
    }
    void Answer(std::initializer_list<void (Debugger::*)()> commands) {
        for (auto command : commands) host.answers.push_back([=, this] { (host.debugger.*command)(); });
    }

    // Declared before the host and so destroyed after it: the folder outlives everything that uses
    // its files.
    TemporaryFolder folder;
    DebuggingHost host;
};
