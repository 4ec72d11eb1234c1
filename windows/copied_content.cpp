/*
 * Keeps clipboard contents available after the program that copied them ends. handOverCopied
 * starts a keeper and runs an event loop until the clipboard changes owner; takeCopiedOver puts a
 * copy of the contents on the clipboard as its own and then waits in the same way.
 */
#include "windows/copied_content.h"

#include <QApplication>
#include <QClipboard>
#include <QMimeData>
#include <QTimer>
#include <chrono>
#include <memory>

#include "platform/process.h"
#include "platform/suite_files.h"
#include "windows/application.h"

static QClipboard& clipboard() {
    return *QApplication::clipboard();
}

// Null: there is nothing that another program could read.
static std::unique_ptr<QMimeData> copyOfCopied() {
    const QMimeData* copied = clipboard().mimeData();
    if (!copied) return nullptr;
    auto copy = std::make_unique<QMimeData>();
    // The bytes of each format are fetched now, as their source may be gone later; empty formats
    // are dropped.
    for (const QString& format : copied->formats())
        if (const QByteArray content = copied->data(format); !content.isEmpty())
            copy->setData(format, content);
    return copy->formats().isEmpty() ? nullptr : std::move(copy);
}

// Answers requests from the event loop until another program owns the clipboard; returns at once
// if this one doesn't own it.
static int waitForOtherCopy() {
    if (!clipboard().ownsClipboard()) return 0;
    QApplication::setQuitOnLastWindowClosed(false);
    QObject::connect(&clipboard(), &QClipboard::dataChanged, [] {
        if (!clipboard().ownsClipboard()) QApplication::quit();
    });
    return QApplication::exec();
}

int takeCopiedOver() {
    std::unique_ptr<QMimeData> copied = copyOfCopied();
    if (!copied) return 0;
    clipboard().setMimeData(copied.release());
    return waitForOtherCopy();
}

void handOverCopied() {
    constexpr std::chrono::seconds longestStart(3);
    if (!clipboard().ownsClipboard() || !copyOfCopied()) return;
    // ssh waits until all programs have left the display that it forwards.
    if (const auto display = openX11Display(); display && !display->IsLocal()) return;
    const platform::StartedProgram keeper =
        platform::startProgram({platform::programFolder() + "/orxidlg", "--keep-copied"});
    if (keeper.failure != platform::StartFailure::none) return;
    // Ends the wait if the keeper hasn't taken over after three seconds.
    QTimer::singleShot(longestStart, qApp, &QCoreApplication::quit);
    waitForOtherCopy();
}
