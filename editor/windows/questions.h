#pragma once

#include <QString>
#include <optional>

#include "editor/documents/document_window.h"
#include "windows/file_to_save.h"

class QWidget;

// What the editor asks its user in dialogs. Tests answer in their place.
class Questions {
public:
    explicit Questions(QWidget& mainWindow) : window(mainWindow) {}
    virtual ~Questions() = default;

    // Nothing: cancelled.
    virtual std::optional<QString> ChooseFileToOpen();
    virtual std::optional<QString> ChooseFileToSave(const QString& proposed, const CompleteName& complete);
    virtual SaveAnswer AskToSave(const QString& path);
    // The action is what the button says. What is lost by the second one doesn't come back.
    virtual bool Confirm(const QString& question, const QString& action);
    virtual bool ConfirmLoss(const QString& question, const QString& action);
    virtual void ShowMessage(const QString& text);

protected:
    QWidget& window;
};
