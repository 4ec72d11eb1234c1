#include "editor/windows/file_association.h"

#include <QApplication>
#include <QDir>
#include <QFile>
#include <QSaveFile>
#include <QStandardPaths>

#include "platform/process.h"

static const char* const fileType = R"(<?xml version="1.0" encoding="UTF-8"?>
<mime-info xmlns="http://www.freedesktop.org/standards/shared-mime-info">
  <mime-type type="text/x-orx-macro">
    <comment>ORX macro</comment>
    <sub-class-of type="text/plain"/>
    <glob pattern="*.orx"/>
  </mime-type>
</mime-info>
)";

static const char* const desktopEntry = R"([Desktop Entry]
Type=Application
Name=Quillon
Comment=Writes, runs and debugs macros
Exec=%1 --open %f
MimeType=text/x-orx-macro;
Categories=Development;
)";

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

void associateMacroFiles() {
    QString data = QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation);
    QString mime = data + "/mime", applications = data + "/applications";
    // The desktop reads lists that these programs make of the files.
    if (writeWhenDifferent(mime + "/packages", "quillon.xml", fileType))
        platform::startProgram({"update-mime-database", mime.toStdString()});
    if (writeWhenDifferent(applications, "quillon.desktop",
                           QString(desktopEntry).replace("%1", quotedProgram()).toUtf8()))
        platform::startProgram({"update-desktop-database", applications.toStdString()});
}
