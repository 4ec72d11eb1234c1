/*
 * Keeps copied text available by staying in an event loop while this program owns the clipboard,
 * or by starting another program and waiting until ownership passes on.
 */
#include "windows/copied_text.h"

#include <QApplication>
#include <QClipboard>
#include <QTimer>
#include <chrono>

#include "platform/process.h"
#include "platform/suite_files.h"

int keepCopied() {
    const QClipboard& clipboard = *QApplication::clipboard();
    if (!clipboard.ownsClipboard()) return 0;
    QApplication::setQuitOnLastWindowClosed(false);
    QObject::connect(&clipboard, &QClipboard::dataChanged, [&] {
        // The signal also comes for this program's own copies, so only lost ownership ends the
        // loop.
        if (!clipboard.ownsClipboard()) QApplication::quit();
    });
    return QApplication::exec();
}

void handOverCopied() {
    constexpr std::chrono::seconds longestStart(3);
    const QClipboard& clipboard = *QApplication::clipboard();
    if (!clipboard.ownsClipboard() || clipboard.text().isEmpty()) return;
    const platform::StartedProgram keeper =
        platform::startProgram({platform::programFolder() + "/orxidlg", "--keep-copied"});
    if (keeper.failure != platform::StartFailure::none) return;
    // Without this limit, a keeper that never takes over would hold up the exit.
    QTimer::singleShot(longestStart, qApp, &QCoreApplication::quit);
    keepCopied();
}
