#pragma once

#include <functional>
#include <optional>
#include <thread>
#include <type_traits>

// Qt's widgets live on one thread: that of the host's QApplication, or a thread that is started for macros.
// Macros may run on any thread, and have the work on their windows done there.

// Makes a QApplication for macros if the host has none. Returns the reason if there can be no windows, else
// null.
const char* problemWithWindows();

// Ends the QApplication that was made for macros. Called before the process exits, as Qt's static objects are
// destroyed then. A text on the clipboard goes to the desktop's clipboard manager.
void endApplicationOfMacros();

bool isOnGuiThread();
std::thread::id threadOfMacro();  // whose work the GUI thread does now

// Waits until the work is done, and throws its exceptions. `meanwhile` is called repeatedly.
void runOnGuiThread(const std::function<void()>& work, const std::function<void()>& meanwhile = nullptr);
// Doesn't wait, unless this is the GUI thread: the host may be waiting there for the macro to end.
void postToGuiThread(std::function<void()> work);

template <typename Work>
auto callOnGuiThread(Work&& work) {
    if constexpr (std::is_void_v<decltype(work())>) {
        runOnGuiThread(work);
    } else {
        std::optional<decltype(work())> result;
        runOnGuiThread([&] { result = work(); });
        return *result;
    }
}

// Calls a function of a table on the GUI thread.
template <const auto& functions, auto function>
constexpr auto onGuiThread =
    [](auto... arguments) { return callOnGuiThread([&] { return (functions.*function)(arguments...); }); };
