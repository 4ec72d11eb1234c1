#pragma once

#include <QString>
#include <optional>

#include "editor/documents/document_window.h"
#include "windows/file_to_save.h"

class QWidget;

// The questions and messages of the editor. Tests override them.
class Questions {
public:
    explicit Questions(QWidget& mainWindow) : window(mainWindow) {}
    virtual ~Questions() = default;

    // Nothing: cancelled.
    virtual std::optional<QString> ChooseFileToOpen();
    virtual std::optional<QString> ChooseFileToSave(const QString& proposed, const CompleteName& complete);
    virtual SaveAnswer AskToSave(const QString& path);
    // `action` is the text of the button. ConfirmLoss is for what can't be undone.
    virtual bool Confirm(const QString& question, const QString& action);
    virtual bool ConfirmLoss(const QString& question, const QString& action);
    virtual void ShowMessage(const QString& text);

protected:
    QWidget& window;
};
