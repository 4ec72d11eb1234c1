#include "core/host/windows.h"

#include <atomic>
#include <mutex>
#include <string>

#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/instance/instance_step.h"
#include "platform/libraries.h"

namespace {

constexpr const char* libraryName = "liborxwindows.so";

// One for the process, loaded when it is first needed and never unloaded: its toolkit can't be loaded twice.
class WindowLibrary {
public:
    // Null: it can't be loaded.
    const ORX_WINDOW_LIBRARY* Get() {
        std::call_once(isSought, [this] { Load(); });
        return library;
    }
    const ORX_WINDOW_LIBRARY* WhenLoaded() const { return library; }
    std::string Path() const {
        auto inThisLibrary = reinterpret_cast<platform::Function>(OrxAllowWindows);
        return platform::libraryFolderOf(inThisLibrary) + '/' + libraryName;
    }

private:
    void Load() {
        void* handle = platform::openLibrary(Path());
        if (!handle) return;
        auto entry =
            reinterpret_cast<ORX_WINDOW_LIBRARY_ENTRY>(platform::findFunction(handle, "OrxWindowLibrary"));
        if (entry) library = entry();
    }

    std::once_flag isSought;
    std::atomic<const ORX_WINDOW_LIBRARY*> library = nullptr;
};

WindowLibrary windowLibrary;

// Without a display nothing is open that could be activated, and the clipboard is empty.
const ORX_DESKTOP& desktopWithDisplay() {
    const ORX_WINDOW_LIBRARY* library = windowLibrary.Get();
    return library && !library->windows->problem() ? *library->desktop : noDesktop;
}

template <auto hook>
constexpr auto forwarded = [](auto... arguments) { return (desktopWithDisplay().*hook)(arguments...); };

// Events and sounds need no library that nothing else has loaded yet.
template <auto hook>
constexpr auto forwardedWhenLoaded = [](auto... arguments) {
    return ((windowLibrary.WhenLoaded() ? desktopWithDisplay() : noDesktop).*hook)(arguments...);
};

constinit const ORX_DESKTOP loadedDesktop = {
    .dispatch = forwardedWhenLoaded<&ORX_DESKTOP::dispatch>,
    .activate = forwarded<&ORX_DESKTOP::activate>,
    .beep = forwardedWhenLoaded<&ORX_DESKTOP::beep>,
    .clearClipboard = forwarded<&ORX_DESKTOP::clearClipboard>,
    .hasClipboardFormat = forwarded<&ORX_DESKTOP::hasClipboardFormat>,
    .getClipboardText = forwarded<&ORX_DESKTOP::getClipboardText>,
    .setClipboardText = forwarded<&ORX_DESKTOP::setClipboardText>,
};

const ORX_WINDOWS* installedWindows(const HostCallbacks& callbacks) {
    if (callbacks.windows) return callbacks.windows;
    if (!callbacks.windowsAllowed)
        throw orxError(Message::InternalError, "This program shows no windows of macros");
    if (const ORX_WINDOW_LIBRARY* library = windowLibrary.Get()) return library->windows;
    throw orxError(Message::InternalError, "Windows of macros need the library " + windowLibrary.Path() +
                                               ", which is missing or can't be loaded");
}

void allowWindows(orxInstance& instance, bool allow) {
    static std::mutex mutex;  // no instance may begin to have windows while the last one ends them
    static int instancesWithWindows = 0;
    std::lock_guard guard(mutex);
    if (std::exchange(instance.callbacks.windowsAllowed, allow) == allow) return;
    instancesWithWindows += allow ? 1 : -1;
    if (instancesWithWindows == 0 && windowLibrary.WhenLoaded()) windowLibrary.WhenLoaded()->end();
}

ORX_ERROR stopWindows(orxInstance& instance) {
    allowWindows(instance, false);
    return 0;
}

InstanceStep stopWindowsStep(InstanceMoment::StopWindows, stopWindows);

}  // namespace

const ORX_WINDOWS& windowsOf(orxInstance& instance) {
    const ORX_WINDOWS* windows = installedWindows(instance.callbacks);
    if (const char* problem = windows->problem()) throw orxError(Message::InternalError, problem);
    return *windows;
}

const ORX_WINDOWS* loadedWindows(orxInstance& instance) {
    const ORX_WINDOWS* windows = instance.callbacks.windows;
    const ORX_WINDOW_LIBRARY* library =
        instance.callbacks.windowsAllowed ? windowLibrary.WhenLoaded() : nullptr;
    if (library) windows = library->windows;
    return windows && !windows->problem() ? windows : nullptr;
}

bool mayHaveWindows(const orxInstance& instance) {
    return instance.callbacks.windows || instance.callbacks.windowsAllowed;
}

ORX_ERROR OrxSetWindows(orxInstance* instance, const ORX_WINDOWS* hooks, uint16_t size) {
    if (hooks && size != sizeof *hooks) return Message::BadHookTableSize;
    instance->callbacks.windows = hooks;
    allowWindows(*instance, false);
    return 0;
}

ORX_ERROR OrxAllowWindows(orxInstance* instance) {
    instance->callbacks.windows = nullptr;
    allowWindows(*instance, true);
    instance->callbacks.desktop = loadedDesktop;
    return 0;
}
