#pragma once

#include <QString>
#include <QStringList>
#include <optional>
#include <string>

#include "designeragent/tables/alias_name.h"
#include "reporting/universe/universe.h"
#include "windows/file_to_save.h"

class QWidget;
class UniverseDocument;

enum class SaveAnswer { save, discard, cancel };
enum class ApplyAnswer { apply, discard, cancel };

// The small dialogs in which the designer asks its user. Tests override them.
class DesignerQuestions {
public:
    explicit DesignerQuestions(QWidget& mainWindow) : window(mainWindow) {}
    virtual ~DesignerQuestions() = default;

    virtual void ShowMessage(const QString& text);  // a warning
    virtual void ShowResult(const QString& text);   // a success
    // The action is the text of the button, such as "Delete". Return presses it, so it has to be what the
    // user has just asked for, and undo has to bring back what it changes.
    virtual bool Confirm(const QString& question, const QString& action);
    // For other actions that delete or replace something: Return cancels.
    virtual bool ConfirmLoss(const QString& question, const QString& action);
    // Asks only if one of the elements is in use. The deletion can be undone.
    bool ConfirmDeletion(const reporting::Universe& universe, const reporting::Selection& deleted,
                         const std::string& action = "Delete");
    virtual SaveAnswer AskToSave(const QString& universe);
    virtual ApplyAnswer AskToApply(const QString& element);  // about changes that aren't applied

    // Asks how to insert a table that the structure has already.
    virtual AliasAnswer AskForAlias(const UniverseDocument& document, const QString& table,
                                    bool moreTablesFollow);
    virtual std::optional<QString> AskForName(const QString& question, const QString& present);
    virtual std::optional<QString> AskForPassword(const QString& question);  // nothing: cancelled

    // Full paths; nothing: cancelled.
    virtual QStringList ChooseUniverses(const QString& title, const QString& folder);
    virtual std::optional<QString> ChooseFileToSave(const QString& proposed, const CompleteName& complete);
    virtual std::optional<QString> ChooseFolder(const QString& folder);

private:
    QWidget* DialogParent() const;  // the active dialog, or the main window

    QWidget& window;
};
