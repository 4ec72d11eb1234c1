#pragma once

#include <functional>
#include <optional>
#include <thread>
#include <type_traits>

// Windows live on one thread: the host's, where that has a QApplication, or else one that is made for macros.
// These run on any, and have their windows' work done there.

// Says why there can be no windows. Null: there is a QApplication from now on, the host's own or another one.
const char* problemWithWindows();

// Ends the QApplication that was made for macros. It can't last until the program ends: Qt would miss what it
// has destroyed by then. A text on the clipboard goes to the desktop's clipboard manager.
void endApplicationOfMacros();

bool isOnWindowsThread();
std::thread::id threadOfMacro();  // for which the windows' thread works

// Waits until the work is done, and throws what it throws. `meanwhile` is called again and again.
void doOnWindowsThread(const std::function<void()>& work, const std::function<void()>& meanwhile = nullptr);
// Waits only where this is the thread: the host may already wait there for the macro's end.
void doSoonOnWindowsThread(std::function<void()> work);

template <typename Work>
auto onWindowsThread(Work&& work) {
    if constexpr (std::is_void_v<decltype(work())>) {
        doOnWindowsThread(work);
    } else {
        std::optional<decltype(work())> result;
        doOnWindowsThread([&] { result = work(); });
        return *result;
    }
}

// What a function of a table does, done there.
template <const auto& functions, auto function>
constexpr auto there =
    [](auto... arguments) { return onWindowsThread([&] { return (functions.*function)(arguments...); }); };
