/*
 * Answers questions at once, so that code which asks goes on without a user. Confirmations are
 * refused, changes are discarded, and names, files and folders come back empty, as if the dialog
 * had been cancelled.
 */
#pragma once

#include <cstdio>

#include "designeragent/windows/designer_questions.h"

// Replaces the user while pictures are drawn: prints messages, and cancels questions.
class AbsentUser : public DesignerQuestions {
public:
    using DesignerQuestions::DesignerQuestions;

    void ShowMessage(const QString& text) override {
        std::fprintf(stderr, "plinth: %s\n", qUtf8Printable(text));
    }
    void ShowResult(const QString&) override {}
    bool Confirm(const QString&, const QString&) override { return false; }
    bool ConfirmLoss(const QString&, const QString&) override { return false; }
    SaveAnswer AskToSave(const QString&) override { return SaveAnswer::discard; }
    ApplyAnswer AskToApply(const QString&) override { return ApplyAnswer::discard; }
    AliasAnswer AskForAlias(const UniverseDocument&, const QString&, bool) override { return {}; }
    std::optional<QString> AskForName(const QString&, const QString&) override { return std::nullopt; }
    // No value rather than an empty text: OptionsSheet::IsConfirmed asks again after a wrong
    // answer, and stops when there is none.
    std::optional<QString> AskForPassword(const QString&) override { return std::nullopt; }
    QStringList ChooseUniverses(const QString&, const QString&) override { return {}; }
    std::optional<QString> ChooseFileToSave(const QString&, const CompleteName&) override { return {}; }
    std::optional<QString> ChooseFolder(const QString&) override { return std::nullopt; }
};
