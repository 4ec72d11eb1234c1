/*
 * Asks for files to open and returns their absolute paths, and lets windows take dropped files.
 * OpenDialog decides anew at each accept whether the typed names need the usual extension, and
 * existingFolder finds a folder where the dialog can start.
 */
#include "windows/files_to_open.h"

#include <QFileInfo>
#include <QMimeData>
#include <algorithm>

#include "platform/files.h"
#include "windows/screen_room.h"

namespace {

// Adds the extension only if no file has the name without it.
class OpenDialog : public QFileDialog {
public:
    OpenDialog(QWidget* parent, const QString& title, const QString& folder, const QString& kinds,
               const QString& usualExtension)
        : QFileDialog(parent, title, folder, kinds), extension(usualExtension) {}

protected:
    void accept() override {
        // An earlier accept may have left the suffix set, and selectedFiles() adds it to names
        // without one. It has to be cleared first, so that the names are checked as they were
        // typed.
        setDefaultSuffix({});
        const bool exist =
            std::ranges::all_of(selectedFiles(), [](const QString& name) { return QFileInfo::exists(name); });
        if (!exist) setDefaultSuffix(extension);
        QFileDialog::accept();
    }

private:
    QString extension;
};

}  // namespace

// Goes up one level at a time, from "/a/b/c" to "/a/b" and "/a". A relative name ends at ".",
// which is a folder, and an empty path stays empty.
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
    // accept() keeps the action that is set here, while acceptProposedAction() would take the
    // source's, which may be a move.
    event.setDropAction(Qt::CopyAction);
    event.accept();
}
