#include "editor/windows/file_association.h"

#include <QApplication>
#include <QDir>
#include <QFile>
#include <QStandardPaths>

#include "platform/process.h"

// Quotes the program's path for the Exec line of a desktop entry, where backslashes are escaped twice.
static QString quotedProgram() {
    QString path = QApplication::applicationFilePath();
    for (const char* special : {"\\", "\"", "`", "$"}) path.replace(special, QString("\\") + special);
    return '"' + path.replace("\\", "\\\\").replace("%", "%%") + '"';
}

// Installs a file of the packages for this user, with the path of this program. False: there is one already.
static bool add(const QString& folder, const QString& name) {
    QFile packaged(":/desktop/" + name), added(folder + '/' + name);
    if (added.exists() || !packaged.open(QFile::ReadOnly) || !QDir().mkpath(folder)) return false;
    const QByteArray contents =
        packaged.readAll().replace("Exec=quillon", "Exec=" + quotedProgram().toUtf8());
    return added.open(QFile::WriteOnly) && added.write(contents) == contents.size();
}

void associateMacroFiles() {
    const QString data = QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation);
    for (const QString& folder : QStandardPaths::standardLocations(QStandardPaths::GenericDataLocation))
        if (folder != data && QFile::exists(folder + "/applications/quillon.desktop")) return;
    add(data + "/icons/hicolor/scalable/apps", "quillon.svg");
    // The desktop reads caches, which these programs update.
    if (add(data + "/mime/packages", "quillon.xml"))
        platform::startProgram({"update-mime-database", (data + "/mime").toStdString()});
    if (add(data + "/applications", "quillon.desktop"))
        platform::startProgram({"update-desktop-database", (data + "/applications").toStdString()});
}
