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

// What the designer asks its user in small dialogs. Tests answer in their place.
class DesignerQuestions {
public:
    explicit DesignerQuestions(QWidget& mainWindow) : window(mainWindow) {}
    virtual ~DesignerQuestions() = default;

    virtual void ShowMessage(const QString& text);  // that something is wrong
    virtual void ShowResult(const QString& text);   // that all is well
    // The action is what the button says: "Delete". Return chooses it, so it is what the user has just asked
    // for, and can be undone.
    virtual bool Confirm(const QString& question, const QString& action);
    // For what deletes or replaces otherwise: Return cancels.
    virtual bool ConfirmLoss(const QString& question, const QString& action);
    // Asks only where something is in use. Undo brings it back.
    bool ConfirmDeletion(const reporting::Universe& universe, const reporting::Selection& deleted,
                         const std::string& action = "Delete");
    virtual SaveAnswer AskToSave(const QString& universe);
    virtual ApplyAnswer AskToApply(const QString& element);  // whose changes aren't applied

    // For a table that the structure has already.
    virtual AliasAnswer AskForAlias(const UniverseDocument& document, const QString& table,
                                    bool moreTablesFollow);
    virtual std::optional<QString> AskForName(const QString& question, const QString& present);
    virtual std::optional<QString> AskForPassword(const QString& question);  // nothing: cancelled

    // Whole paths; nothing: cancelled.
    virtual QStringList ChooseUniverses(const QString& title, const QString& folder);
    virtual std::optional<QString> ChooseFileToSave(const QString& proposed, const CompleteName& complete);
    virtual std::optional<QString> ChooseFolder(const QString& folder);

private:
    QWidget* Asking() const;  // the dialog that the question comes from

    QWidget& window;
};
