#pragma once

#include <QTest>
#include <functional>
#include <string>
#include <vector>

#include "editor/windows/main_frame.h"
#include "temporary_folder.h"
#include "windows_tools/window_test.h"

// The answers of a user to the editor's questions, and what it said.
class FixedAnswers : public Questions {
public:
    using Questions::Questions;

    std::optional<QString> ChooseFileToOpen() override { return fileToOpen; }
    std::optional<QString> ChooseFileToSave(const QString& file, const CompleteName& complete) override {
        proposed = file;
        if (!fileToSave) return {};
        const NameToSave name = complete(*fileToSave);
        if (name.refusal.isEmpty()) return name.path;
        messages << name.refusal;
        return {};
    }
    SaveAnswer AskToSave(const QString& path) override {
        askedToSave << path;
        NoteWhatIsShown();
        return saveAnswer;
    }
    bool Confirm(const QString& question, const QString&) override {
        confirmed << question;
        return agrees;
    }
    bool ConfirmLoss(const QString& question, const QString& action) override {
        return Confirm(question, action);
    }
    void ShowMessage(const QString& text) override { messages << text; }

    std::optional<QString> fileToOpen, fileToSave;
    QString proposed;  // in the last dialog for files
    bool agrees = true;
    SaveAnswer saveAnswer = SaveAnswer::discard;
    QStringList askedToSave, shownAtQuestion, confirmed, messages;

private:
    void NoteWhatIsShown() {
        const PaneWindow* front = static_cast<MainFrame&>(window).ActiveWindow();
        if (front && front->isVisible()) shownAtQuestion << front->windowTitle().remove("[*]");
    }
};

class EditorTest : public WindowTest {
protected:
    EditorTest();

    MacroWindow& Open(const std::string& name, const std::string& text);
    MacroWindow& Editor() { return dynamic_cast<MacroWindow&>(*frame.ActiveWindow()); }
    VariablesWindow* Variables() { return frame.findChild<VariablesWindow*>(); }
    std::string ConsoleText();
    std::size_t CaretLine() { return Editor().Pane().Text().Caret().line + 1; }

    using Steps = std::vector<std::function<void()>>;
    // Runs the macro in front. At each pause the next step is taken; behind the last one the macro is
    // stopped.
    void Run(const Steps& steps = {}, Command command = Command::run);
    // Does it once, as soon as events are handled in the running macro.
    void WhileRunning(const std::function<void()>& step);

    struct Settings {
        Settings() {
            qputenv("XDG_CONFIG_HOME", QByteArray::fromStdString(folder.Path("settings")));
            qputenv("XDG_DATA_HOME", QByteArray::fromStdString(folder.Path("data")));
        }
        TemporaryFolder folder;
    } settings;
    TemporaryFolder& folder = settings.folder;
    MainFrame frame;
    FixedAnswers& user;
};
