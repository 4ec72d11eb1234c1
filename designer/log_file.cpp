/*
 * Hooks into the log and appends each line, with its time, to a file that is opened and closed for
 * that line.
 */
#include "designer/log_file.h"

#include <QDateTime>
#include <QDir>
#include <QFile>
#include <QStandardPaths>

#include "platform/terminal.h"

constexpr qint64 largestFile = 1'000'000;

static QString pathOfLog() {
    QDir data(QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation));
    data.mkpath("plinth");
    return data.filePath("plinth/plinth.log");
}

void keepInFile(reporting::Log& log) {
    // Only this call checks the size, so the file may outgrow the limit until the next one. A
    // missing file has size 0.
    if (QFile(pathOfLog()).size() > largestFile) QFile::remove(pathOfLog());
    log.onLine = [](const reporting::LogLine& line) {
        QFile file(pathOfLog());
        // Nobody reads a log to learn that it can't be written.
        if (!file.open(QFile::Append | QFile::Text, QFile::ReadOwner | QFile::WriteOwner)) return;
        QString time = QDateTime::currentDateTime().toString(Qt::ISODate);
        file.write(platform::asMessage(time.toStdString() + ' ' + line.text).c_str());
    };
}
