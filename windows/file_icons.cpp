/*
 * Finds the icon and the description of a file through Qt's MIME database, from its extension and
 * without opening it. Folders and whatever else isn't a file are left to QFileIconProvider.
 */
#include "windows/file_icons.h"

#include <QMimeDatabase>

static QMimeType kindOf(const QFileInfo& file) {
    return QMimeDatabase().mimeTypeForFile(file, QMimeDatabase::MatchExtension);
}

QIcon FileIcons::icon(const QFileInfo& file) const {
    if (!file.isFile()) return QFileIconProvider::icon(file);
    const QMimeType kind = kindOf(file);
    return QIcon::fromTheme(kind.iconName(),
                            QIcon::fromTheme(kind.genericIconName(), icon(QFileIconProvider::File)));
}

QString FileIcons::type(const QFileInfo& file) const {
    if (!file.isFile()) return QFileIconProvider::type(file);
    const QMimeType kind = kindOf(file);
    // The default type means that the extension is unknown: "a.xyz" gives "xyz file", and a name
    // without an extension just "file", as trimmed() removes the blank.
    return kind.isDefault() ? (file.suffix() + " file").trimmed() : kind.comment();
}
