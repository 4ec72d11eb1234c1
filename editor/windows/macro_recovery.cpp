/*
 * Writes unsaved macros to recovery copies and reads those that an earlier run left behind. The
 * timer has two tasks: it delays writing, and while it runs it marks the copy as outdated, which
 * is what Update checks. Write and findLostMacros have to agree on the format, as one reads what
 * the other wrote.
 */
#include "editor/windows/macro_recovery.h"

#include <QDataStream>
#include <QFile>
#include <exception>
#include <utility>

#include "editor/windows/main_frame.h"
#include "platform/file_replacement.h"

static const QString program = "quillon";

MacroRecovery::MacroRecovery(MainFrame& mainFrame, const MacroDocument& copiedDocument)
    : frame(mainFrame), document(copiedDocument), copy(program) {
    timer.setSingleShot(true);
    timer.setInterval(std::chrono::seconds(2));
    QObject::connect(&timer, &QTimer::timeout, [this] { Write(); });
}

// Removes the copy, as changes are saved or discarded by now. When an exception ends the program, the copy
// stays for the next start.
MacroRecovery::~MacroRecovery() {
    if (std::uncaught_exceptions() == 0) copy.Remove();
}

void MacroRecovery::UpdateSoon() {
    // A running timer isn't started again, so steady typing can't put off the copy: changes after
    // 0, 1 and 1.9 seconds are all written at 2 seconds.
    if (!timer.isActive()) timer.start();
}

void MacroRecovery::Update() {
    if (timer.isActive()) Write();
}

void MacroRecovery::GoOnWith(RecoveryCopy recovered) {
    // The recovered copy already holds the macro, so a pending write has nothing to add.
    timer.stop();
    copy = std::move(recovered);
}

void MacroRecovery::KeepDrawn(const std::string& dialog) {
    drawnDialog = dialog;
    UpdateSoon();
}

void MacroRecovery::Write() {
    timer.stop();
    // A macro without changes needs no copy, unless a dialog is still being drawn, which the
    // document doesn't have yet.
    if (!document.IsModified() && drawnDialog.empty()) return copy.Remove();
    const UnsavedMacro macro = document.Unsaved(drawnDialog);
    QByteArray written;
    QDataStream stream(&written, QIODevice::WriteOnly);
    // The order and types of these four values must match the reading in findLostMacros.
    stream << QByteArray::fromStdString(macro.path) << macro.isUntitled
           << QByteArray::fromStdString(macro.fileContents) << QByteArray::fromStdString(macro.contents);
    const std::string problem = copy.Write([&](const std::string& path) {
        const std::error_code failure = platform::replaceFile(path, written.toStdString());
        return failure ? failure.message() : "";
    });
    if (!problem.empty())
        frame.Bars().ShowPrompt("No recovery copy is kept: " + QString::fromStdString(problem));
}

std::vector<LostMacro> findLostMacros() {
    std::vector<LostMacro> lost;
    for (RecoveryCopy& copy : RecoveryCopy::LeftBehind(program)) {
        QFile file(copy.Path());
        if (!file.open(QFile::ReadOnly)) continue;
        QDataStream stream(&file);
        bool isUntitled = false;
        QByteArray path, fileContents, contents;
        stream >> path >> isUntitled >> fileContents >> contents;
        // A copy that was cut short fails here and is left out, instead of coming back as half a
        // macro.
        if (stream.status() == QDataStream::Ok)
            lost.push_back(
                {std::move(copy),
                 {path.toStdString(), isUntitled, fileContents.toStdString(), contents.toStdString()}});
    }
    return lost;
}
