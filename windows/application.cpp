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

// Qt ends the process when it can't open a display, so all that it needs is tried before.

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
    if (name.ends_with(".0")) name.resize(name.size() - 2);  // its first screen
    return name;
}

void blameWayland(const char* whatItPrevents) {
    if (isOnWayland()) throw std::runtime_error(std::string("Wayland prevents ") + whatItPrevents);
}

// The name of Qt's plugin for the display; null: there is none.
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
    // Some servers begin anew when their last client goes, so this one stays until Qt has connected.
    static const std::unique_ptr<platform::X11Display> x11 = platform::X11Display::Open();
    if (const char* found = findDisplay(x11.get())) {
        // Qt would insist on a plugin that isn't installed.
        const bool isMissing =
            qgetenv("QT_QPA_PLATFORM").startsWith("wayland") && !canLoadPlugin(waylandPlugin);
        if (isMissing) qputenv("QT_QPA_PLATFORM", found);
        return true;
    }
    std::fprintf(stderr, "%s: %s\n", program, problemWithDisplay());
    return false;
}

void waitUntilPlaced(const QWidget& window) {
    constexpr int longestWait = 1000;  // milliseconds, where no window manager answers
    QElapsedTimer waited;
    waited.start();
    while (!window.windowHandle()->isExposed() && waited.elapsed() < longestWait) {
        QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
        QThread::msleep(1);
    }
}

const char* makeApplicationOfMacros(std::unique_ptr<QApplication>& application) {
    // Qt goes on using these, and takes out what it knows.
    static std::string display;
    static char name[] = "orx";
    static char option[] = "-platform";
    static char* arguments[4];
    static int count;

    // Some servers begin anew when their last client goes, so this one stays until Qt has connected.
    const std::unique_ptr<platform::X11Display> x11 = platform::X11Display::Open();
    const char* found = findDisplay(x11.get());
    if (!found) return problemWithDisplay();
    display = found;
    count = 3;
    arguments[0] = name;
    arguments[1] = option;
    arguments[2] = display.data();
    const std::string locale = std::setlocale(LC_ALL, nullptr);
    // Qt would wait in GLib's main loop, which may be that of the host's toolkit and then works for no other
    // thread.
    const bool isKept = qEnvironmentVariableIsSet(withoutGlib);
    if (!isKept) qputenv(withoutGlib, "1");
    application = std::make_unique<QApplication>(count, arguments);
    if (!isKept) qunsetenv(withoutGlib);
    application->setQuitOnLastWindowClosed(false);
    std::setlocale(LC_ALL, locale.c_str());  // the host's, which Qt changes
    return nullptr;
}

std::unique_ptr<platform::X11Display> openX11Display() {
    return QGuiApplication::platformName() == "xcb" ? platform::X11Display::Open() : nullptr;
}
