#pragma once

#include <QString>
#include <optional>

#include "editor/documents/document_window.h"
#include "windows/recovery_files.h"

class QWidget;

// What the editor asks its user in dialogs. Tests answer in their place.
class Questions {
public:
    explicit Questions(QWidget& mainWindow) : window(mainWindow) {}
    virtual ~Questions() = default;

    // Nothing: cancelled.
    virtual std::optional<QString> ChooseFileToOpen();
    virtual std::optional<QString> ChooseFileToSave(const QString& proposed);
    virtual SaveAnswer AskToSave(const QString& path);
    virtual RecoveryAnswer AskToRecover(const QString& path, const QString& state);
    virtual bool Confirm(const QString& question, const QString& action);  // what the button says
    virtual void ShowMessage(const QString& text);

protected:
    QWidget& window;
};
