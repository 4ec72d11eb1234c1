#include "windows/files_to_open.h"

#include <QFileInfo>
#include <QLineEdit>
#include <QMimeData>
#include <QRegularExpression>
#include <algorithm>

#include "platform/files.h"
#include "windows/screen_room.h"

namespace {

class OpenDialog : public QFileDialog {
public:
    OpenDialog(QWidget* parent, const QString& title, const QString& folder, const QString& kinds,
               const QString& usualExtension)
        : QFileDialog(parent, title, folder, kinds), extension(usualExtension) {}

protected:
    void accept() override {
        setDefaultSuffix({});
        if (!DoFilesExist()) trimTypedName(*this);
        if (QLineEdit* name = typedNameOf(*this); name && !DoFilesExist())
            if (const QString whole = name->text() + '.' + extension; directory().exists(whole))
                name->setText(whole);  // Qt takes what stands behind any dot for an extension
        if (!DoFilesExist()) setDefaultSuffix(extension);
        QFileDialog::accept();
    }

private:
    bool DoFilesExist() const {
        return std::ranges::all_of(selectedFiles(),
                                   [](const QString& name) { return QFileInfo::exists(name); });
    }

    QString extension;
};

}  // namespace

QLineEdit* typedNameOf(const QFileDialog& dialog) {
    return dialog.findChild<QLineEdit*>("fileNameEdit");
}

void trimTypedName(const QFileDialog& dialog) {
    static const QRegularExpression blankBeforeExtension("\\s+(?=\\.\\w+$)");
    QLineEdit* name = typedNameOf(dialog);
    if (!name) return;
    QString typed = name->text().trimmed();
    if (!dialog.directory().exists(typed)) typed.remove(blankBeforeExtension);
    name->setText(typed);
}

QString existingFolder(QString path) {
    while (!path.isEmpty() && !QFileInfo(path).isDir()) path = QFileInfo(path).path();
    return path;
}

QStringList chooseFilesToOpen(QFileDialog::FileMode mode, QWidget* parent, const QString& title,
                              const QString& folder, const QString& kinds, const QString& extension) {
    OpenDialog dialog(parent, title, existingFolder(folder), kinds, extension);
    dialog.setFileMode(mode);
    keepOnScreen(dialog);
    QStringList chosen;
    if (dialog.exec() != QDialog::Accepted) return chosen;
    for (const QString& file : dialog.selectedFiles())
        chosen << QString::fromStdString(platform::absolutePath(file.toStdString()));
    return chosen;
}

void acceptFiles(QDropEvent& event) {
    if (!event.mimeData()->hasUrls()) return;
    event.setDropAction(Qt::CopyAction);
    event.accept();
}
