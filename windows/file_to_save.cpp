/*
 * Shows a save dialog until a name is accepted or the user cancels. Each chosen name goes through
 * the caller's `complete`, which gives the path with its extension or a refusal, and then through
 * mayWrite, which shows the refusal or asks about replacing. Both the check for write protection
 * and the question thus concern the file that will be written, not the name as typed.
 */
#include "windows/file_to_save.h"

#include <QDir>
#include <QFileDialog>
#include <QFileInfo>
#include <QMessageBox>

#include "platform/files.h"
#include "windows/files_to_open.h"
#include "windows/question_box.h"
#include "windows/screen_room.h"

static bool mayWrite(QWidget* parent, const QString& title, const NameToSave& name) {
    const bool exists = QFileInfo::exists(name.path);
    QString refusal = name.refusal;
    // A refusal from the caller goes first, so that the user gets one message at most for each
    // name.
    if (refusal.isEmpty() && exists && !platform::isWritable(name.path.toStdString()))
        refusal = name.path + " is write-protected. Choose another name.";
    if (!refusal.isEmpty()) QMessageBox::warning(parent, title, refusal);
    return refusal.isEmpty() &&
           (!exists || confirmLoss(parent, title, name.path + " exists already. Replace it?", "&Replace"));
}

std::optional<QString> chooseFileToSave(QWidget* parent, const QString& title, const QString& proposed,
                                        const QString& kinds, const CompleteName& complete) {
    const QFileInfo file(proposed);
    const QString folder = file.isRelative() ? QString() : existingFolder(file.path());
    QFileDialog dialog(parent, title, folder, kinds);
    dialog.setAcceptMode(QFileDialog::AcceptSave);
    dialog.setOption(QFileDialog::DontConfirmOverwrite);  // mayWrite asks with the complete name
    dialog.selectFile(file.fileName());
    keepOnScreen(dialog);
    // The same dialog is shown again after a refusal, so it keeps the folder that the user went
    // to.
    while (dialog.exec() == QDialog::Accepted) {
        const NameToSave name = complete(dialog.selectedFiles().value(0));
        if (mayWrite(parent, title, name)) return name.path;
    }
    return {};
}
