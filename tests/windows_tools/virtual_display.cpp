/*
 * Starts an Xvfb server for a test and drives the programs on it with xdotool. The constructor
 * reads the server's process id and display number from one pipe, and each later action runs an
 * xdotool command with that display. The destructor ends the server.
 */
#include "windows_tools/virtual_display.h"

#include <gtest/gtest.h>
#include <signal.h>

#include <chrono>
#include <cstdio>
#include <memory>
#include <sstream>
#include <thread>

using Pipe = std::unique_ptr<FILE, decltype([](FILE* pipe) { pclose(pipe); })>;

// Gives "" at the end of the output or on an error, and at most 255 characters of a line.
static std::string readLine(FILE* pipe) {
    char line[256] = "";
    if (!std::fgets(line, sizeof line, pipe)) return "";
    std::string text = line;
    while (text.ends_with('\n')) text.pop_back();
    return text;
}

// The server chooses a free number and writes it when it is ready. Without -noreset it begins anew whenever
// its last client goes, such as xdotool, and turns away who connects at that moment.
VirtualDisplay::VirtualDisplay()
    : output(popen("echo $$; exec Xvfb -displayfd 1 -noreset -screen 0 1280x800x24 -nolisten tcp 2>/dev/null",
                   "r")) {
    // The shell prints its own id and exec then puts the server in its place, so the id is the
    // server's.
    server = std::atoi(readLine(output).c_str());
    name = ':' + readLine(output);
    EXPECT_GT(name.size(), 1u) << "Xvfb does not start";
}

VirtualDisplay::~VirtualDisplay() {
    // Without an id server is 0, and kill() with 0 would signal the tests' own process group. The
    // signal comes first because pclose() waits for the server to end.
    if (server > 0) kill(server, SIGTERM);
    pclose(output);
}

std::string VirtualDisplay::Run(const std::string& command) const {
    const Pipe pipe(popen(("DISPLAY=" + name + " xdotool " + command + " 2>/dev/null").c_str(), "r"));
    return readLine(pipe.get());
}

bool VirtualDisplay::WaitForFocus(const std::string& title) {
    using namespace std::chrono_literals;
    const auto deadline = std::chrono::steady_clock::now() + 30s;
    while (std::chrono::steady_clock::now() < deadline) {
        const std::string window = Run("getwindowfocus");
        // Comparing the window's id tells a second dialog from an earlier one with the same title.
        if (window != lastWindow && Run("getwindowname " + window) == title) {
            lastWindow = window;
            return true;
        }
        std::this_thread::sleep_for(20ms);
    }
    return false;
}

void VirtualDisplay::PressKeys(const std::string& keys) const {
    Run("key --clearmodifiers " + keys);
}

void VirtualDisplay::TypeText(const std::string& text) const {
    Run("type --clearmodifiers '" + text + "'");
}
