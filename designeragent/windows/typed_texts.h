#pragma once

#include <QString>
#include <QStringList>
#include <QTimer>
#include <optional>

#include "windows/recovery_files.h"

class QDialog;

// Keeps what is typed into the fields of a dialog, but for passwords, until it is closed. Only a program that
// ends by force leaves it behind, for its next start.
class TypedTexts {
public:
    explicit TypedTexts(const QDialog& ofDialog);
    ~TypedTexts() { Remove(); }

    void Update();

private:
    void Remove();

    const QDialog& dialog;
    std::optional<RecoveryFile> file;
    QString kept;
    QTimer timer;
};

// For the user, a text for each dialog. They stay for some days as files, too.
QStringList takeLostTexts();
