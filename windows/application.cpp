#include "windows/application.h"

#include <QApplication>
#include <QElapsedTimer>
#include <QLibraryInfo>
#include <QPluginLoader>
#include <QThread>
#include <QWidget>
#include <QWindow>
#include <clocale>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <memory>
#include <stdexcept>
#include <string>

// Qt ends the process when it can't open a display, so these functions look for one first.

static constexpr const char* waylandPlugin = "libqwayland-generic";
static constexpr const char* withoutGlib = "QT_NO_GLIB";

static bool canLoadPlugin(const char* name) {
    const QString folder = QLibraryInfo::path(QLibraryInfo::PluginsPath);
    return QPluginLoader(folder + "/platforms/" + name).load();
}

bool isOnWayland() {
    const char* display = std::getenv("WAYLAND_DISPLAY");
    const char* folder = std::getenv("XDG_RUNTIME_DIR");
    std::error_code ignored;
    return display &&
           std::filesystem::is_socket(std::filesystem::path(folder ? folder : "") / display, ignored);
}

std::string nameOfDisplay() {
    std::string name = qEnvironmentVariable("DISPLAY", qEnvironmentVariable("WAYLAND_DISPLAY")).toStdString();
    if (name.ends_with(".0")) name.resize(name.size() - 2);  // the default screen
    return name;
}

void blameWayland(const char* whatItPrevents) {
    if (isOnWayland()) throw std::runtime_error(std::string("Wayland prevents ") + whatItPrevents);
}

// Qt's platform plugin for the display. Null: there is no display.
static const char* findDisplay(const platform::X11Display* x11) {
    if (const char* chosen = std::getenv("QT_QPA_PLATFORM"); chosen && *chosen) {
        const std::string_view name = chosen;
        if (!name.starts_with("xcb") && !name.starts_with("wayland")) return chosen;
    }
    if (x11 && canLoadPlugin("libqxcb")) return "xcb";
    if (isOnWayland() && canLoadPlugin(waylandPlugin)) return "wayland";
    return nullptr;
}

static const char* problemWithDisplay() {
    if (isOnWayland() && !canLoadPlugin(waylandPlugin))
        return "There is no display to show windows on: the package qt6-wayland is missing";
    return "There is no display to show windows on: DISPLAY names none that answers";
}

bool hasDisplay(const char* program) {
    // Some X servers reset when their last client disconnects, so this connection stays until Qt has its own.
    static const std::unique_ptr<platform::X11Display> x11 = platform::X11Display::Open();
    if (const char* found = findDisplay(x11.get())) {
        // QT_QPA_PLATFORM may name a plugin that isn't installed.
        const bool isMissing =
            qgetenv("QT_QPA_PLATFORM").startsWith("wayland") && !canLoadPlugin(waylandPlugin);
        if (isMissing) qputenv("QT_QPA_PLATFORM", found);
        return true;
    }
    std::fprintf(stderr, "%s: %s\n", program, problemWithDisplay());
    return false;
}

void waitUntilPlaced(const QWidget& window) {
    constexpr int longestWait = 1000;  // milliseconds, in case that there is no window manager
    QElapsedTimer waited;
    waited.start();
    while (!window.windowHandle()->isExposed() && waited.elapsed() < longestWait) {
        QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
        QThread::msleep(1);
    }
}

const char* makeApplicationOfMacros(std::unique_ptr<QApplication>& application) {
    // QApplication keeps references to its arguments, and removes the ones that it handles.
    static std::string display;
    static char name[] = "orx";
    static char option[] = "-platform";
    static char* arguments[4];
    static int count;

    // Some X servers reset when their last client disconnects, so this connection stays until Qt has its own.
    const std::unique_ptr<platform::X11Display> x11 = platform::X11Display::Open();
    const char* found = findDisplay(x11.get());
    if (!found) return problemWithDisplay();
    display = found;
    count = 3;
    arguments[0] = name;
    arguments[1] = option;
    arguments[2] = display.data();
    const std::string locale = std::setlocale(LC_ALL, nullptr);
    // GLib's main loop may belong to the host's toolkit, and then can't run on a second thread.
    const bool isKept = qEnvironmentVariableIsSet(withoutGlib);
    if (!isKept) qputenv(withoutGlib, "1");
    application = std::make_unique<QApplication>(count, arguments);
    if (!isKept) qunsetenv(withoutGlib);
    application->setQuitOnLastWindowClosed(false);
    std::setlocale(LC_ALL, locale.c_str());  // QApplication changes the host's locale
    return nullptr;
}

std::unique_ptr<platform::X11Display> openX11Display() {
    return QGuiApplication::platformName() == "xcb" ? platform::X11Display::Open() : nullptr;
}
