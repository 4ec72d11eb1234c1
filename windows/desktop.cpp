/*
 * Implements the desktop functions that macros call: event dispatch, window activation, beep and
 * clipboard. macroDesktop is the table for the outside; its entries go through onGuiThread to the
 * same entries of localDesktop, which use the helpers above it. The helpers reach Qt's clipboard
 * through clipboard(), which throws on Wayland when no window has the focus. Text is stored in two
 * forms, for macros and for other programs, and is read back from the macro form if that is there.
 */
#include "windows/desktop.h"

#include <QApplication>
#include <QClipboard>
#include <QMimeData>
#include <QWidget>
#include <algorithm>

#include "platform/lost_characters.h"
#include "windows/application.h"
#include "windows/engine_text.h"
#include "windows/event_turn.h"
#include "windows/gui_thread.h"

namespace {

enum Format : int16_t { text = 1, picture = 2 };

// The text of a macro with its CR LF line ends, for other macros. Other programs get plain text with LF.
constexpr const char* macroText = "application/x-orx-text";

bool isNamed(const QString& title, const char* wanted) {
    return title.compare(fromEngineText(wanted), Qt::CaseInsensitive) == 0;
}

// The modal dialog in front of a window, or the window itself.
QWidget& frontOf(QWidget& window) {
    // Goes on recursively, as a dialog may have opened another: for a window with dialog A, which
    // has dialog B, the result is B.
    for (QWidget* other : QApplication::topLevelWidgets()) {
        if (other->isVisible() && other->isModal() && other->parentWidget() &&
            other->parentWidget()->window() == &window)
            return frontOf(*other);
    }
    return window;
}

// Compares the whole title, ignoring case, and skips hidden windows; the first match wins.
bool activateOwnWindow(const char* title) {
    for (QWidget* window : QApplication::topLevelWidgets()) {
        if (!window->isVisible() || !isNamed(window->windowTitle(), title)) continue;
        QWidget& front = frontOf(*window);
        front.raise();
        front.activateWindow();
        return true;
    }
    return false;
}

bool activateOtherWindow(const char* title) {
    // Null when Qt doesn't use X11; the search then counts as failed, and the caller decides
    // whether to blame Wayland.
    const auto display = openX11Display();
    if (!display) return false;
    for (const platform::X11Window& window : display->Windows()) {
        if (!isNamed(QString::fromStdString(window.title), title)) continue;
        display->Activate(window.id);
        return true;
    }
    return false;
}

// On Wayland, only a program with the focus has access to the clipboard.
QClipboard& clipboard() {
    const bool isReached =
        !QGuiApplication::platformName().startsWith("wayland") || QGuiApplication::focusWindow();
    if (!isReached) blameWayland("a program without an active window from using the clipboard");
    return *QApplication::clipboard();
}

bool hasFormat(int16_t format) {
    const QMimeData* content = clipboard().mimeData();
    if (!content) return false;
    // Formats other than these two count as absent.
    return (format == Format::text && content->hasText()) ||
           (format == Format::picture && content->hasImage());
}

std::string textOnClipboard() {
    const QMimeData* content = clipboard().mimeData();
    if (!content) return "";
    if (content->hasFormat(macroText)) return content->data(macroText).toStdString();
    // CR LF is reduced to LF first, or it would become CR CR LF: "a\r\nb\nc" ends as
    // "a\r\nb\r\nc".
    const QString lines = content->text().replace("\r\n", "\n").replace('\n', "\r\n");
    return platform::textForMacros(lines.toStdString(), "The clipboard");
}

uint16_t getClipboardText(char* buffer, uint16_t size) {
    const std::string text = textOnClipboard();
    // Cuts the text to leave room for the ending zero, so size must be at least 1: with size 4,
    // "hello" gives "hel" and the result 3.
    const std::size_t length = std::min<std::size_t>(text.size(), size - 1);
    std::copy_n(text.data(), length, buffer);
    buffer[length] = 0;
    return static_cast<uint16_t>(length);
}

void setClipboardText(const char* text) {
    auto* content = new QMimeData;
    content->setText(fromEngineText(text).replace("\r\n", "\n"));
    // Keeps the bytes as the macro passed them, so that reading them back needs no conversion.
    content->setData(macroText, text);
    clipboard().setMimeData(content);
}

// Called on the GUI thread.
constexpr ORX_DESKTOP localDesktop = {
    .dispatch = [](orxInstance*) -> int16_t { return handleEvents(0); },
    .activate = [](orxInstance*, const char* title) -> int16_t {
        if (activateOwnWindow(title) || activateOtherWindow(title)) return 1;
        // Throws on Wayland; elsewhere the macro gets 0 for a title that no window has.
        blameWayland("AppActivate from reaching the windows of other programs");
        return 0;
    },
    .beep = [](orxInstance*) { QApplication::beep(); },
    .clearClipboard = [](orxInstance*) -> int16_t {
        clipboard().clear();
        return 1;
    },
    .hasClipboardFormat = [](orxInstance*, int16_t format) -> int16_t { return hasFormat(format); },
    .getClipboardText = [](orxInstance*, char* buffer, uint16_t size) -> uint16_t {
        return getClipboardText(buffer, size);
    },
    .setClipboardText = [](orxInstance*, const char* text) { setClipboardText(text); },
};

}  // namespace

constinit const ORX_DESKTOP macroDesktop = {
    .dispatch = onGuiThread<localDesktop, &ORX_DESKTOP::dispatch>,
    .activate = onGuiThread<localDesktop, &ORX_DESKTOP::activate>,
    .beep = onGuiThread<localDesktop, &ORX_DESKTOP::beep>,
    .clearClipboard = onGuiThread<localDesktop, &ORX_DESKTOP::clearClipboard>,
    .hasClipboardFormat = onGuiThread<localDesktop, &ORX_DESKTOP::hasClipboardFormat>,
    .getClipboardText = onGuiThread<localDesktop, &ORX_DESKTOP::getClipboardText>,
    .setClipboardText = onGuiThread<localDesktop, &ORX_DESKTOP::setClipboardText>,
};
