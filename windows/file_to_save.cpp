#include "windows/file_to_save.h"

#include <QFileDialog>
#include <QFileInfo>
#include <QMessageBox>

#include "platform/file_replacement.h"
#include "windows/question_box.h"
#include "windows/screen_room.h"

static NameToSave checked(NameToSave name) {
    if (name.refusal.isEmpty() && QFileInfo::exists(name.path) &&
        !platform::mayReplaceFile(name.path.toStdString()))
        name.refusal = name.path + " is write-protected. Choose another name.";
    return name;
}

static bool mayReplace(QWidget* parent, const QString& title, const QString& path) {
    return !QFileInfo::exists(path) ||
           confirmLoss(parent, title, path + " exists already. Replace it?", "Replace");
}

std::optional<QString> chooseFileToSave(QWidget* parent, const QString& title, const QString& proposed,
                                        const QString& kinds, const CompleteName& complete) {
    QFileDialog dialog(parent, title, QString(), kinds);
    dialog.setAcceptMode(QFileDialog::AcceptSave);
    dialog.setFileMode(QFileDialog::AnyFile);
    dialog.setOption(QFileDialog::DontConfirmOverwrite);  // it would ask about the name as it was typed
    dialog.selectFile(QFileInfo(proposed).absoluteFilePath());
    keepOnScreen(dialog);
    while (dialog.exec() == QDialog::Accepted) {
        const NameToSave name = checked(complete(dialog.selectedFiles().value(0)));
        if (!name.refusal.isEmpty()) {
            QMessageBox::warning(parent, title, name.refusal);
        } else if (mayReplace(parent, title, name.path)) {
            return name.path;
        }
    }
    return {};
}
