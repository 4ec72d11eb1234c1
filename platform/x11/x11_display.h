#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

struct xcb_connection_t;

namespace platform {

struct X11Window {
    std::uint32_t id;
    std::string title;  // UTF-8
};

struct X11Place {  // on the screen, in pixels
    int x, y, width, height;
    bool isVisible;
};

struct KeyboardLocks {
    bool caps = false, num = false, scroll = false;
};

// A connection to the display that the variable DISPLAY names. Keys are named as the X server names them
// ("keysym").
class X11Display {
public:
    static std::unique_ptr<X11Display> Open();  // null: there is none, or it does not answer
    ~X11Display();

    std::vector<X11Window> Windows() const;  // those that users see, of all programs
    void Activate(std::uint32_t window);     // brings it to the front, where it takes the keys
    bool HasFocus() const;                   // whether any window takes the keys
    std::optional<X11Place> PlaceOfWindow(std::uint32_t window) const;  // none: there is no such window
    // Keeps the user's input from a window of another toolkit, as long as this connection exists.
    void KeepInputFrom(std::uint32_t window);

    KeyboardLocks Locks() const;  // which are on

    // These press keys in whatever window takes them.
    void SetKey(std::uint32_t key, bool isDown);
    void TypeCharacter(std::uint32_t key);  // whatever keys that needs, and whether or not Shift is down

private:
    struct Place {  // of a character on the keyboard
        std::uint8_t code;
        bool isShifted;
    };

    explicit X11Display(xcb_connection_t* connection);
    std::uint32_t Atom(const char* name) const;
    std::vector<std::uint32_t> Numbers(std::uint32_t window, const char* property) const;
    std::string Text(std::uint32_t window, std::uint32_t property) const;
    std::string TitleOf(std::uint32_t window) const;
    bool WindowManagerActivates() const;
    void Finish() const;  // waits until the server has read all requests
    void ReadKeyboard();
    Place PlaceOf(std::uint32_t key);
    void PlayCode(std::uint8_t code, bool isDown);

    xcb_connection_t* connection;
    std::uint32_t root;
    std::uint8_t firstCode = 0;
    std::size_t keysPerCode = 0;
    std::vector<std::uint32_t> keys;  // of each code, in turn: plain, with Shift, others
    bool isShiftDown = false;
};

}  // namespace platform
