#pragma once

#include <string>

namespace platform {

// What macros ask of the desktop around them. Without windows nothing ever waits and no title is known; a
// program that has windows puts its own in place.
class Desktop {
public:
    virtual ~Desktop() = default;
    // Handles the events that wait for this program; false when none did.
    virtual bool dispatch() { return false; }
    // Brings the window with exactly this title to the front, or the dialog that it waits for; false when
    // there is no such window.
    virtual bool activate(const std::string& /*title*/) { return false; }
    virtual void beep();
};

Desktop& desktop();
void replaceDesktop(Desktop* replacement);  // null: the one without windows again

}  // namespace platform
