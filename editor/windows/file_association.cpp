#include "editor/windows/file_association.h"

#include <QApplication>
#include <QDir>
#include <QFile>
#include <QSaveFile>
#include <QStandardPaths>

#include "platform/process.h"

// In quotes, as the Exec line of a desktop entry wants it; each backslash is doubled once more there.
static QString quotedProgram() {
    QString path = QApplication::applicationFilePath();
    for (const char* special : {"\\", "\"", "`", "$"}) path.replace(special, QString("\\") + special);
    return '"' + path.replace("\\", "\\\\").replace("%", "%%") + '"';
}

// False: it was there already, or can't be written.
static bool writeWhenDifferent(const QString& folder, const QString& name, const QByteArray& contents) {
    QFile before(QDir(folder).filePath(name));
    if (before.open(QFile::ReadOnly) && before.readAll() == contents) return false;
    QSaveFile file(before.fileName());
    return QDir().mkpath(folder) && file.open(QFile::WriteOnly) && file.write(contents) == contents.size() &&
           file.commit();
}

// What the packages install for all users, but with this program's path.
static QByteArray ownText(const QString& name) {
    QFile file(":/desktop/" + name);
    file.open(QFile::ReadOnly);
    return file.readAll().replace("Exec=quillon", "Exec=" + quotedProgram().toUtf8());
}

static bool isInstalled() {
    QString data = QDir::cleanPath(QApplication::applicationDirPath() + "/../share");
    return QStandardPaths::standardLocations(QStandardPaths::GenericDataLocation).contains(data) &&
           QFile::exists(data + "/applications/quillon.desktop");
}

void associateMacroFiles() {
    if (isInstalled()) return;
    QString data = QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation);
    QString mime = data + "/mime", applications = data + "/applications";
    writeWhenDifferent(data + "/icons/hicolor/scalable/apps", "quillon.svg", ownText("quillon.svg"));
    // The desktop reads lists that these programs make of the files.
    if (writeWhenDifferent(mime + "/packages", "quillon.xml", ownText("quillon.xml")))
        platform::startProgram({"update-mime-database", mime.toStdString()});
    if (writeWhenDifferent(applications, "quillon.desktop", ownText("quillon.desktop")))
        platform::startProgram({"update-desktop-database", applications.toStdString()});
}
