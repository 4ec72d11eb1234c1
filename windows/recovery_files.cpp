#include "windows/recovery_files.h"

#include <QDir>
#include <QFileInfo>
#include <QLocale>
#include <QMessageBox>
#include <QPushButton>
#include <QStandardPaths>
#include <QUuid>
#include <utility>

#include "platform/file_replacement.h"

QString RecoveryFile::State() const {
    return "as they were on " + QLocale().toString(QFileInfo(path).lastModified(), QLocale::ShortFormat);
}

void RecoveryFile::Remove() const {
    QFile::remove(path);
    platform::removeLeftBehind(path.toStdString());
}

// ---- The folder

RecoveryFolder::RecoveryFolder(QString programName, QString extension)
    : program(std::move(programName)), ending('.' + std::move(extension)) {}

static QDir folderOf(const QString& program) {
    return QDir(QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation) + '/' + program +
                "/recovery");
}

// Null: its program still runs.
static std::unique_ptr<QLockFile> lockOf(const QString& path) {
    auto lock = std::make_unique<QLockFile>(path + ".lock");
    lock->setStaleLockTime(0);
    if (!lock->tryLock(0)) lock.reset();
    return lock;
}

RecoveryFile RecoveryFolder::NewFile() const {
    const QDir folder = folderOf(program);
    folder.mkpath(".");
    // Others may not read the copy of a file that they may not read.
    QFile::setPermissions(folder.path(), QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    const QString path = folder.filePath(QUuid::createUuid().toString(QUuid::WithoutBraces) + ending);
    return {path, lockOf(path)};
}

std::vector<RecoveryFile> RecoveryFolder::LostFiles() const {
    std::vector<RecoveryFile> lost;
    const QDir folder = folderOf(program);
    for (const QString& name : folder.entryList({'*' + ending}, QDir::Files, QDir::Time)) {
        const QString path = folder.filePath(name);
        if (auto lock = lockOf(path)) lost.push_back({path, std::move(lock)});
    }
    return lost;
}

// ---- The question

RecoveryAnswer askToRecover(QWidget* parent, const QString& program, const QString& document,
                            const QString& state) {
    const QString question = QString("%1 ended before changes of %2 were saved. Recover them %3?");
    QMessageBox box(QMessageBox::Question, program, question.arg(program, document, state),
                    QMessageBox::NoButton, parent);
    QPushButton* recover = box.addButton("&Recover", QMessageBox::AcceptRole);
    QPushButton* discard = box.addButton("&Discard", QMessageBox::DestructiveRole);
    box.addButton("Ask &Later", QMessageBox::RejectRole);
    box.exec();
    return box.clickedButton() == recover   ? RecoveryAnswer::recover
           : box.clickedButton() == discard ? RecoveryAnswer::discard
                                            : RecoveryAnswer::later;
}
