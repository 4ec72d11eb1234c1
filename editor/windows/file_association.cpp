#include "editor/windows/file_association.h"

#include <QApplication>
#include <QDir>
#include <QFile>
#include <QRegularExpression>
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

// What the packages install for all users.
static QByteArray packagedText(const QString& name) {
    QFile file(":/desktop/" + name);
    file.open(QFile::ReadOnly);
    return file.readAll();
}

// The same with this program's path.
static QByteArray ownText(const QString& name) {
    return packagedText(name).replace("Exec=quillon", "Exec=" + quotedProgram().toUtf8());
}

static const char* const entry = "applications/quillon.desktop";

static bool isInstalled() {
    QString data = QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation);
    for (const QString& folder : QStandardPaths::standardLocations(QStandardPaths::GenericDataLocation))
        if (folder != data && QFile::exists(folder + '/' + entry)) return true;
    return false;
}

// False: somebody has changed it, or there is none.
static bool isOwnEntry(const QString& path) {
    QFile file(path);
    if (!file.open(QFile::ReadOnly)) return false;
    static const QRegularExpression program("(?<=^Exec=)\".*\"", QRegularExpression::MultilineOption);
    QString written = QString::fromUtf8(file.readAll()),
            packaged = QString::fromUtf8(packagedText("quillon.desktop"));
    return written.replace(program, "quillon") == packaged;
}

void associateMacroFiles() {
    QString data = QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation);
    const QString ownEntry = data + '/' + entry;
    if (isInstalled()) {  // which an entry of a quillon without installation would hide
        if (isOwnEntry(ownEntry)) QFile::remove(ownEntry);
        return;
    }
    QString mime = data + "/mime", applications = data + "/applications";
    writeWhenDifferent(data + "/icons/hicolor/scalable/apps", "quillon.svg", ownText("quillon.svg"));
    // The desktop reads lists that these programs make of the files.
    if (writeWhenDifferent(mime + "/packages", "quillon.xml", ownText("quillon.xml")))
        platform::startProgram({"update-mime-database", mime.toStdString()});
    const bool mayWrite = !QFile::exists(ownEntry) || isOwnEntry(ownEntry);
    if (mayWrite && writeWhenDifferent(applications, "quillon.desktop", ownText("quillon.desktop")))
        platform::startProgram({"update-desktop-database", applications.toStdString()});
}
