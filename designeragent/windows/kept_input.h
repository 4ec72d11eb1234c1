#pragma once

#include <QString>
#include <QStringList>
#include <QTimer>
#include <optional>

#include "designeragent/windows/dialog_input.h"
#include "windows/recovery_files.h"

class QDialog;

// Keeps what is typed and chosen in a dialog, but for passwords, until it is closed. Only a program that ends
// by force leaves it behind, for its next start.
class KeptInput {
public:
    KeptInput(const QDialog& ofDialog, const DialogInput& itsInput);
    ~KeptInput() { Remove(); }

    void Update();

private:
    QString Text() const;
    void Remove();

    const QDialog& dialog;
    const DialogInput& input;
    std::optional<RecoveryFile> file;
    QString kept;
    QTimer timer;
};

// For the user, a text for each dialog. They stay for some days as files, too.
QStringList takeLostInput();
