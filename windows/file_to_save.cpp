#include "windows/file_to_save.h"

#include <QDir>
#include <QFileDialog>
#include <QFileInfo>
#include <QLineEdit>
#include <QLocale>
#include <QMessageBox>
#include <QStandardPaths>

#include "platform/file_version.h"
#include "platform/files.h"
#include "windows/files_to_open.h"
#include "windows/question_box.h"
#include "windows/screen_room.h"

QString nameOfReplaced(const QString& path) {
    const QFileInfo file(path);
    return file.isSymLink() ? path + " (a link to " + file.canonicalFilePath() + ")" : path;
}

// Root could replace a file that is read-only, but it is so on purpose.
static bool isProtected(const QString& path) {
    const QFileInfo folder(QFileInfo(path).absolutePath());
    return QFileInfo::exists(path) ? !platform::isWritable(path.toStdString())
                                   : folder.exists() && !folder.isWritable();
}

static NameToSave checked(NameToSave name) {
    const QString folder = QFileInfo(name.path).absolutePath();
    if (name.refusal.isEmpty() && !QFileInfo(folder).isDir())
        name.refusal = "There is no folder " + folder + ". Choose another one.";
    if (name.refusal.isEmpty() && isProtected(name.path))
        name.refusal =
            name.path + " can't be written: it or its folder is write-protected. Choose another name.";
    return name;
}

// The name itself, or a new one like it that can be written.
static QString writable(const QString& proposed) {
    const QFileInfo wanted(proposed);
    const QFileInfo file(existingFolder(wanted.absolutePath()), wanted.fileName());
    if (!isProtected(file.absoluteFilePath())) return file.absoluteFilePath();
    const bool isFolderOpen = QFileInfo(file.absolutePath()).isWritable();
    const QDir folder =
        isFolderOpen ? file.absoluteDir()
                     : existingFolder(QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation));
    QString name = file.fileName();
    const QString ending = file.suffix().isEmpty() ? "" : '.' + file.suffix();
    for (int number = 2; folder.exists(name); number++)
        name = QString("%1 %2%3").arg(file.completeBaseName()).arg(number).arg(ending);
    return folder.filePath(name);
}

static bool mayReplace(QWidget* parent, const QString& title, const NameToSave& name) {
    const QFileInfo old(name.path);
    if (!old.exists()) return true;
    QString shown = "It was saved on " + QLocale().toString(old.lastModified(), QLocale::ShortFormat);
    if (const QString text = beginningOf(name.replaced); !text.isEmpty()) shown += ":\n\n" + text;
    return confirmLoss(parent, title, nameOfReplaced(name.path) + " exists already. Replace it?", "Replace",
                       shown);
}

namespace {

// Nobody sees blanks at the ends of a name, or means them.
class SaveDialog : public QFileDialog {
public:
    using QFileDialog::QFileDialog;

protected:
    void accept() override {
        trimTypedName(*this);
        QFileDialog::accept();
    }
};

}  // namespace

// Qt takes what stands in quotes for the names of several files, and the rest for nothing.
static QString typedIn(const QFileDialog& dialog) {
    const QLineEdit* name = typedNameOf(dialog);
    const QString typed = name && name->text().contains('"')
                              ? dialog.directory().absoluteFilePath(name->text())
                              : dialog.selectedFiles().value(0);
    return QString::fromStdString(platform::absolutePath(typed.toStdString()));
}

bool isAgreedAboutFile(const QString& path, const std::function<bool()>& ask) {
    while (true) {
        const platform::FileVersion shown(path.toStdString());
        if (!ask()) return false;
        if (shown.IsIn(path.toStdString())) return true;
    }
}

// Nothing: the user chooses again.
static std::optional<QString> pathFor(QWidget* parent, const QString& title, const QString& typed,
                                      const CompleteName& complete) {
    const QString path = complete(typed).path;
    const bool isAgreed = isAgreedAboutFile(path, [&] {
        const NameToSave name = checked(complete(typed));
        if (name.refusal.isEmpty()) return name.isOwn || mayReplace(parent, title, name);
        QMessageBox::warning(parent, title, name.refusal);
        return false;
    });
    return isAgreed ? std::optional(path) : std::nullopt;
}

std::optional<QString> chooseFileToSave(QWidget* parent, const QString& title, const QString& proposed,
                                        const QString& kinds, const CompleteName& complete) {
    SaveDialog dialog(parent, title, QString(), kinds);
    dialog.setAcceptMode(QFileDialog::AcceptSave);
    dialog.setFileMode(QFileDialog::AnyFile);
    dialog.setOption(QFileDialog::DontConfirmOverwrite);  // it would ask about the name as it was typed
    dialog.selectFile(writable(proposed));
    keepOnScreen(dialog);
    while (dialog.exec() == QDialog::Accepted)
        if (const auto path = pathFor(parent, title, typedIn(dialog), complete)) return path;
    return {};
}
