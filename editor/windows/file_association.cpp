#include "editor/windows/file_association.h"

#include <QApplication>
#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QRegularExpression>
#include <QSaveFile>
#include <QStandardPaths>

#include "platform/process.h"
#include "platform/written_files.h"

// In quotes, as the Exec line of a desktop entry wants it; each backslash is doubled once more there.
static QString quotedProgram() {
    QString path = QApplication::applicationFilePath();
    for (const char* special : {"\\", "\"", "`", "$"}) path.replace(special, QString("\\") + special);
    return '"' + path.replace("\\", "\\\\").replace("%", "%%") + '"';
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

// Whether a quillon without installation wrote it, and nobody has changed it since.
static bool isOwn(const QString& path) {
    const QString name = QFileInfo(path).fileName();
    if (name == "quillon.xml") return true;  // types of the user stand in files of other names
    if (platform::isAsWritten(path.toStdString())) return true;
    QFile file(path);
    if (!file.open(QFile::ReadOnly)) return false;
    static const QRegularExpression program("(?<=^Exec=)\".*/quillon\"", QRegularExpression::MultilineOption);
    return QString::fromUtf8(file.readAll()).replace(program, "quillon") ==
           QString::fromUtf8(packagedText(name));
}

// False: it was there already, was changed by the user, or can't be written.
static bool writeWhenDifferent(const QString& folder, const QString& name) {
    const QByteArray contents = ownText(name);
    QFile before(QDir(folder).filePath(name));
    if (before.open(QFile::ReadOnly) && before.readAll() == contents) return false;
    if (before.exists() && !isOwn(before.fileName())) return false;
    QSaveFile file(before.fileName());
    if (!QDir().mkpath(folder) || !file.open(QFile::WriteOnly) || file.write(contents) != contents.size() ||
        !file.commit())
        return false;
    platform::markAsWritten(before.fileName().toStdString());
    return true;
}

static const char* const entry = "applications/quillon.desktop";

static bool isInstalled() {
    QString data = QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation);
    for (const QString& folder : QStandardPaths::standardLocations(QStandardPaths::GenericDataLocation))
        if (folder != data && QFile::exists(folder + '/' + entry)) return true;
    return false;
}

void associateMacroFiles() {
    QString data = QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation);
    if (isInstalled()) {  // the own entry would hide that one
        if (const QString own = data + '/' + entry; isOwn(own)) QFile::remove(own);
        return;
    }
    QString mime = data + "/mime", applications = data + "/applications";
    writeWhenDifferent(data + "/icons/hicolor/scalable/apps", "quillon.svg");
    // The desktop reads lists that these programs make of the files.
    if (writeWhenDifferent(mime + "/packages", "quillon.xml"))
        platform::startProgram({"update-mime-database", mime.toStdString()});
    if (writeWhenDifferent(applications, "quillon.desktop"))
        platform::startProgram({"update-desktop-database", applications.toStdString()});
}
