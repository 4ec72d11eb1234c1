#include "windows/steady_application.h"

#include <QAbstractItemView>
#include <QAction>
#include <QFileDialog>
#include <QHeaderView>
#include <QKeyEvent>
#include <QLabel>
#include <QMenuBar>
#include <QMessageBox>
#include <QPalette>
#include <QShortcut>
#include <QSocketNotifier>
#include <QTimer>
#include <QTreeView>
#include <cstdio>
#include <cstdlib>
#include <exception>

#include "platform/end_request.h"
#include "windows/full_field.h"
#include "windows/question_box.h"
#include "windows/reading_direction.h"
#include "windows/screen_room.h"
#include "windows/stray_letter.h"
#include "windows/stray_wheel.h"

// Qt takes some texts for web pages, and opens the pictures that they name. Most of what is shown comes from
// others, such as the names and descriptions of a universe.
static void showAsWritten(QLabel& label) {
    if (label.textFormat() == Qt::AutoText) label.setTextFormat(Qt::PlainText);
}

// Qt's window for files would move one that is dragged onto a folder, and rename one by F2, which has other
// meanings, without a question. It would delete whole folders for good, and show nothing of them.
static void keepFilesInPlace(const QFileDialog& dialog) {
    for (const char* name : {"listView", "treeView"})
        if (auto* files = dialog.findChild<QAbstractItemView*>(name)) {
            files->setDragDropMode(QAbstractItemView::NoDragDrop);
            files->setEditTriggers(QAbstractItemView::NoEditTriggers);
            qDeleteAll(files->findChildren<QShortcut*>());  // Delete alone
        }
    if (auto* deleting = dialog.findChild<QAction*>("qt_delete_action")) deleting->setVisible(false);
}

// Qt cuts what doesn't fit in its middle: of a time, minutes and seconds look like the time of day.
static void showWholeColumns(const QFileDialog& dialog) {
    if (const auto* files = dialog.findChild<QTreeView*>("treeView"))
        files->header()->setSectionResizeMode(QHeaderView::ResizeToContents);
}

static bool isDark(const QColor& colour) {
    return colour.lightness() < 128;
}

// Where a desktop's theme has no colour for hints, Qt draws them in black, even on black.
static void showHintsInColourOfTexts() {
    QPalette colours = QApplication::palette();
    QColor hint = colours.color(QPalette::Text);
    if (isDark(hint) == isDark(colours.color(QPalette::PlaceholderText))) return;
    hint.setAlpha(128);
    colours.setColor(QPalette::PlaceholderText, hint);
    QApplication::setPalette(colours);
}

SteadyApplication::SteadyApplication(int& count, char** arguments) : QApplication(count, arguments) {
    showHintsInColourOfTexts();
    guardFromStrayWheel(*this);
    guardFromStrayLetters(*this);
    tellOfFullFields(*this);
    auto* endRequest = new QSocketNotifier(platform::awaitEndRequest(), QSocketNotifier::Read, this);
    connect(endRequest, &QSocketNotifier::activated, this, [this] {
        KeepWork();
        platform::endAsRequested();
    });
    // Qt leaves the program by exit() when the display goes.
    std::atexit([] {
        if (auto* running = dynamic_cast<SteadyApplication*>(instance())) running->KeepWork();
    });
}

void SteadyApplication::KeepWork() const {
    if (keepWork) keepWork();
}

bool SteadyApplication::event(QEvent* event) {
    if (event->type() == QEvent::ApplicationPaletteChange) showHintsInColourOfTexts();
    return QApplication::event(event);
}

static bool takesKeyboard(const QObject& shown) {
    const auto* window = qobject_cast<const QWidget*>(&shown);
    return window && (window->windowType() == Qt::Window || window->windowType() == Qt::Dialog);
}

// A dialog that ends together with the question before it would leave the keyboard to nobody, as the desktop
// gives it to the dialog meanwhile. A window that opens in its place takes the keyboard by itself.
void SteadyApplication::GiveKeyboardBack(const QDialog& ended) {
    opener = ended.parentWidget() ? ended.parentWidget()->window() : nullptr;
    if (!opener || applicationState() != Qt::ApplicationActive) return;
    QTimer::singleShot(0, this, [this] {
        const QWidget* open = activeModalWidget();
        if (opener && opener->isVisible() && (!open || open == opener)) opener->activateWindow();
    });
}

static bool isEscape(const QEvent& event) {
    return (event.type() == QEvent::KeyPress || event.type() == QEvent::ShortcutOverride) &&
           static_cast<const QKeyEvent&>(event).key() == Qt::Key_Escape;
}

// Behind a menu that Esc has closed, Qt leaves the keyboard to the menu bar, which doesn't show it: the next
// letters would choose commands.
void SteadyApplication::LeaveMenuBar() {
    auto* bar = qobject_cast<QMenuBar*>(focusWidget());
    if (!bar || activePopupWidget()) return;
    QKeyEvent escape(QEvent::KeyPress, Qt::Key_Escape, Qt::NoModifier);
    sendEvent(bar, &escape);
    sinceMenuBar.start();
}

// Many press Esc twice, for the menu and for its bar. The second one would end a paused macro. Qt asks first
// whether somebody wants the key in spite of its being a shortcut.
bool SteadyApplication::IsForMenuBar(QEvent& event) {
    constexpr int soon = 1000;  // milliseconds
    const bool isAsking = event.type() == QEvent::ShortcutOverride;
    if (!isAsking && event.type() != QEvent::KeyPress) return false;
    const bool isForBar =
        sinceMenuBar.isValid() && !sinceMenuBar.hasExpired(soon) && isEscape(event) && !activePopupWidget();
    if (isForBar) event.accept();
    if (!isForBar || !isAsking) sinceMenuBar.invalidate();
    return isForBar;
}

bool SteadyApplication::notify(QObject* receiver, QEvent* event) {
    if (IsForMenuBar(*event)) return true;
    const bool isMenuEnd = isEscape(*event) && qobject_cast<QMenu*>(receiver);
    const bool isPolish = event->type() == QEvent::Polish;  // before a text is first laid out
    if (auto* label =
            isPolish || event->type() == QEvent::Paint ? qobject_cast<QLabel*>(receiver) : nullptr) {
        if (isPolish) showAsWritten(*label);
        if (hasTurns(label->text())) label->setText(withoutTurns(label->text()));
    }
    if (auto* question = isPolish ? qobject_cast<QMessageBox*>(receiver) : nullptr)
        guardQuestionOfQt(*question);
    if (auto* files = isPolish ? qobject_cast<QFileDialog*>(receiver) : nullptr) {
        keepFilesInPlace(*files);
        files->setIconProvider(&fileIcons);
    }
    if (auto* files = event->type() == QEvent::Show ? qobject_cast<QFileDialog*>(receiver) : nullptr) {
        showWholeColumns(*files);
        keepOnScreen(*files);
    }
    if (!event->spontaneous() && event->type() == QEvent::Show && takesKeyboard(*receiver)) opener = nullptr;
    const bool isEnd = event->type() == QEvent::Hide && !event->spontaneous();
    if (auto* dialog = isEnd ? qobject_cast<QDialog*>(receiver) : nullptr) GiveKeyboardBack(*dialog);
    try {
        const bool isHandled = QApplication::notify(receiver, event);
        if (isMenuEnd) LeaveMenuBar();
        return isHandled;
    } catch (const std::exception& fault) {
        Tell(QString::fromUtf8(fault.what()));
    } catch (...) {
        Tell("unknown");
    }
    return true;
}

void SteadyApplication::Tell(const QString& fault) {
    std::fprintf(stderr, "%s: fault: %s\n", qUtf8Printable(applicationName()), qUtf8Printable(fault));
    if (fault == told) return;
    told = fault;
    KeepWork();
    if (onFault) onFault(fault);
    QMessageBox::warning(activeWindow(), applicationName(),
                         "This could not be done, as the program has a fault: " + fault +
                             "\nSave your work, best under another name, and start the program again.");
}
