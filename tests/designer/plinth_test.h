/*
 * Gives designer tests a running frame with the shop open, and an object that answers the frame's
 * questions. Each answer comes at once from fields that a test sets beforehand, and texts that
 * were shown or asked are kept in lists for comparison. The frame owns that object, so the answers
 * pointer changes whenever StartProgram makes a new frame.
 */
#pragma once

#include <QApplication>
#include <QLabel>
#include <QStatusBar>
#include <QTreeView>
#include <filesystem>
#include <functional>
#include <memory>
#include <utility>

#include "designer/main_frame.h"
#include "designeragent/windows/classes/class_tree_pane.h"
#include "reporting/universe/paste.h"
#include "reporting/universe/universe_text.h"
#include "tests/temporary_folder.h"
#include "tests/windows_tools/window_test.h"

// Answers in place of a user, and keeps what was asked.
struct TestAnswers : DesignerQuestions {
    using DesignerQuestions::DesignerQuestions;

    void ShowMessage(const QString& text) override {
        messages << text;
        focusAtMessage = QApplication::focusWidget();
    }
    void ShowResult(const QString& text) override { results << text; }
    bool Confirm(const QString& question, const QString&) override {
        questions << question;
        // The function is taken out before it is called, so it runs for one question only, even if
        // it leads to another. As confirms is read afterwards, it can still change the answer.
        if (auto happens = std::exchange(duringQuestion, nullptr)) happens();
        return confirms;
    }
    bool ConfirmLoss(const QString& question, const QString& action) override {
        return Confirm(question, action);
    }
    SaveAnswer AskToSave(const QString& universe) override {
        questions << universe;
        return saveAnswer;
    }
    QStringList ChooseUniverses(const QString&, const QString&) override { return files; }
    // Only the first file counts, and it stays in the list for later questions. complete turns it
    // into a path or a refusal; a refusal goes to messages and counts as no choice.
    std::optional<QString> ChooseFileToSave(const QString& proposed, const CompleteName& complete) override {
        questions << proposed;
        if (files.isEmpty()) return std::nullopt;
        const NameToSave file = complete(files.front());
        if (file.refusal.isEmpty()) return file.path;
        messages << file.refusal;
        return std::nullopt;
    }

    // A test sets only the choice; the name is the one the program itself would propose for the
    // table.
    AliasAnswer AskForAlias(const UniverseDocument& document, const QString& table, bool) override {
        questions << table;
        std::string proposed = reporting::proposeAlias(document.Universe(), table.toStdString());
        return {aliasChoice, proposed};
    }
    ApplyAnswer AskToApply(const QString& element) override {
        questions << element;
        return applyAnswer;
    }
    std::optional<QString> AskForName(const QString& question, const QString& present) override {
        questions << question;
        proposedNames << present;
        return names.isEmpty() ? std::nullopt : std::optional(names.takeFirst());
    }
    // Each question takes one password from the front, and an empty list stands for cancelling.
    // With {"wrong", "secret"}, the first two questions get these, and a third gets nothing.
    std::optional<QString> AskForPassword(const QString& question) override {
        questions << question;
        return passwords.isEmpty() ? std::nullopt : std::optional(passwords.takeFirst());
    }

    const QWidget* focusAtMessage = nullptr;  // which a real message would give back
    QStringList messages, results, questions, files, names, proposedNames, passwords;
    AliasAnswer::Choice aliasChoice = AliasAnswer::Choice::insert;
    ApplyAnswer applyAnswer = ApplyAnswer::cancel;
    bool confirms = true;
    std::function<void()> duringQuestion;  // while the next one stands there
    SaveAnswer saveAnswer = SaveAnswer::cancel;
};

// The program with a copy of the shop's universe, and with settings of its own.
class PlinthTest : public WindowTest {
protected:
    PlinthTest();
    ~PlinthTest() override;

    // This and the functions below go through shop, so they fail to reach a universe until shop is
    // set again after a restart.
    UniverseDocument& Document() { return shop->Document(); }
    ClassTree& Tree() { return shop->Classes().Tree(); }
    reporting::ElementReference Class(const std::string& name);
    reporting::ElementReference Object(const std::string& className, const std::string& name);
    QString StatusText() { return frame->statusBar()->findChild<QLabel*>("message")->text(); }
    // The universe as one text, which lets a test compare its state before and after a step.
    std::string Text() { return reporting::describeUniverse(Document().Universe()); }

    // The order of these members matters: root is read before the folder is made, and shopPath
    // needs the folder.
    const std::filesystem::path root = std::filesystem::current_path();
    TemporaryFolder folder;
    const std::string shopPath = folder.Path("Shop.universe");
    void StartProgram();
    static bool IsActive(QWidget* window);  // once the keyboard belongs to it

    std::unique_ptr<DesignerMainFrame> frame;
    // Neither pointer is owned here. A test that closes the universe or starts the program again
    // must assign shop before using it.
    TestAnswers* answers;
    UniverseWindows* shop;
};
