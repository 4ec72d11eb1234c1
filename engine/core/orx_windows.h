#pragma once

// How macros show windows: message boxes, dialogs and keys. liborxwindows.so fills these hooks, or a host
// does. The engine calls them on the thread of the macro, holds the rules of a dialog and keeps its records;
// the hooks show widgets. Nothing of the engine runs inside a hook: what the user does is kept as reports
// until the engine takes them. What the engine changes isn't reported. Texts are in code page 1252.

#include "orx.h"

constexpr int16_t ORX_CENTRED = -32768;

enum ORX_CONTROL_KIND : uint16_t {
    ORX_LABEL = 1,  // its mnemonic, and that of a group box, leads to the next control that takes the focus
    ORX_TEXT_BOX = 2,  // takes up to 32767 characters; begins with all of its text selected
    ORX_OPTION_BUTTON = 3,
    ORX_CHECK_BOX = 4,
    ORX_GROUP_BOX = 5,
    ORX_LIST_BOX = 6,
    ORX_COMBO_BOX = 7,
    ORX_OK_BUTTON = 8,
    ORX_CANCEL_BUTTON = 9,  // also pressed by Escape and the title bar's close button, which need one
    ORX_PUSH_BUTTON = 10,
    ORX_ICON = 14,
    ORX_PICTURE = 15,
};

enum ORX_CONTROL_FLAGS : uint16_t {
    ORX_CONTROL_DEFAULT = 1,       // the button that Return presses while no other one has the focus
    ORX_CONTROL_GROUP_START = 2,   // the first option button of its group
    ORX_CONTROL_HIDDEN_INPUT = 4,  // of a text box
    ORX_CONTROL_LIST_ONLY = 8,     // a combo box that takes no other text than that of its items
    ORX_CONTROL_LIST_OPEN = 16,    // a combo box whose list always shows
    ORX_CONTROL_PLAIN_TEXT = 32,   // a label that shows each "&", and breaks its lines to its width
    ORX_CONTROL_CLIPBOARD = 64,    // a picture that comes from the clipboard
    ORX_CONTROL_REQUIRED = 128,    // a picture without which nothing opens
};

enum ORX_ICON_KIND : int16_t { ORX_ICON_STOP = 1, ORX_ICON_QUESTION, ORX_ICON_WARNING, ORX_ICON_INFORMATION };

struct ORX_CONTROL {
    uint16_t kind;                // ORX_CONTROL_KIND
    uint16_t id;                  // never 0; every Cancel button has 2
    int16_t x, y, width, height;  // in dialog units, from the upper left corner inside the dialog
    uint16_t flags;               // ORX_CONTROL_FLAGS
    uint16_t group;               // option buttons with the same number exclude each other
    int16_t value;                // as ORX_CONTROL_VALUE, or an ORX_ICON_KIND
    uint16_t itemCount;           // of a list or combo box
    const char* items;            // one after the other, each with its NUL
    const char* text;  // never null: caption, text that can be edited, or native path of a picture in UTF-8
};

enum ORX_DIALOG_FLAGS : uint16_t {
    ORX_DIALOG_ON_SCREEN = 1,      // x and y count from the screen's corner, not from the owner's
    ORX_DIALOG_REPORTS_MOUSE = 2,  // ORX_REPORT_MOUSE is wanted
};

// Gone when the hook returns. A dialog unit is a quarter of the font's average
// width and an eighth of its height. The dialog grows as a whole until every caption fits, and stays on the
// screen.
struct ORX_DIALOG {
    ORX_WINDOW owner;       // takes no input while the dialog is open; 0 or ORX_DESKTOP_WINDOW: none
    int16_t x, y;           // in dialog units; x ORX_CENTRED: in the middle of the owner
    int16_t width, height;  // likewise, without the frame
    uint16_t flags;         // ORX_DIALOG_FLAGS
    const char* title;      // null: no title bar
    const char* font;       // null: the system's
    int16_t points;
    const char* missingPicture;  // the text in place of a picture that can't be shown
    uint16_t controlCount;
    const ORX_CONTROL* controls;  // in the order of Tab
};

enum ORX_REPORT_KIND : uint16_t {
    ORX_REPORT_CLICKED = 1,  // a button, option button or check box: by mouse, Space or mnemonic
    ORX_REPORT_RETURN,       // Return pressed the button `control`
    ORX_REPORT_SELECTED,     // another item of a list or combo box; `value` is its number
    ORX_REPORT_FOCUS,        // `control` got the focus from another one, whose text was `text`
    ORX_REPORT_MOUSE,   // the mouse moved or was pressed in the dialog; one waiting report stands for all
    ORX_REPORT_CLOSED,  // the window is gone, by another way than the hook `close`
};

struct ORX_REPORT {
    uint16_t kind;     // ORX_REPORT_KIND
    uint16_t control;  // its id; 0: none
    int16_t value;     // the control's value after it
    const char* text;  // null: none; valid until the next report is taken
};

enum ORX_CONTROL_PROPERTY : uint16_t {
    // Check box: 0, 1 or -1 for grey; one that was ever set to -1 goes on from unchecked to checked to grey.
    // Option button: 0 or 1; 1 clears the others of its group. List and combo box: the chosen item, or -1.
    ORX_CONTROL_VALUE,
    ORX_CONTROL_VISIBLE,  // its own state, whether or not the dialog shows yet
    ORX_CONTROL_ENABLED,  // likewise
};

struct ORX_KEY {
    uint16_t code;  // 0: none, the character alone; 16 Shift, 17 Ctrl, 18 Alt, 65 A, 112 F1: the US layout,
                    // whatever the machine has
    uint8_t character;  // what the key types, with Shift where it is held; 0: none
    uint8_t down;       // 1: pressed, 0: released
};

struct ORX_WINDOWS {  // no hook is null
    // Asked before anything else is. Null: this thread can show windows now. Else says what is missing.
    const char* (*problem)();
    // Handles the events that wait and, when there are none, the next one that comes within that time. Ends
    // with the first report of any dialog: later input stays back until the next call. 0: nothing came.
    int16_t (*handleEvents)(int32_t milliseconds);

    // Makes a dialog that isn't seen yet. Error 171: a picture is missing that is required; 7: no memory.
    ORX_ERROR (*open)(const ORX_DIALOG* dialog, ORX_WINDOW* window);
    void (*show)(ORX_WINDOW dialog);  // also brings it to the front, where it takes the keys
    // 1: what the user does in the dialog waits, in its order, until 0 lets it come.
    void (*holdInput)(ORX_WINDOW dialog, int16_t hold);
    // 0: the owner takes input although the dialog is open, since the macro's function was stopped in a
    // debugger. 1: no more, and what had the focus before gets it back.
    void (*blockOwner)(ORX_WINDOW dialog, int16_t block);
    // The oldest one; 0: there is none. A host may run its own loop while a dialog is open: then reports
    // gather, but later input stays back while a pressed OK, Cancel or push button waits to be taken.
    int16_t (*takeReport)(ORX_WINDOW dialog, ORX_REPORT* report);
    void (*close)(ORX_WINDOW dialog);  // gives the focus back to the owner; the number is never used again

    int16_t (*getValue)(ORX_WINDOW dialog, uint16_t control, uint16_t property);  // ORX_CONTROL_PROPERTY
    int16_t (*setValue)(ORX_WINDOW dialog, uint16_t control, uint16_t property, int16_t value);  // 0: refused
    const char* (*getText)(ORX_WINDOW dialog, uint16_t control);  // valid until the next call
    void (*setText)(ORX_WINDOW dialog, uint16_t control, const char* text);
    void (*setItems)(ORX_WINDOW dialog, uint16_t control, const char* items, uint16_t count);
    // `flags` as those of the control. 0: the picture is missing and required; the old one stays.
    int16_t (*setPicture)(ORX_WINDOW dialog, uint16_t control, const char* path, uint16_t flags);
    int16_t (*setFocus)(ORX_WINDOW dialog, uint16_t control);  // also while input is held; 0: can't have it

    // In pixels, as a dialog with this font draws one line.
    void (*measureText)(const char* font, int16_t points, const char* text, int32_t* width, int32_t* height);

    // Queues keys, which are played whenever the macro lets events be handled: to the window that has the
    // focus, or that gets it when a dialog is being opened. Called without keys when the macro has ended, so
    // that the queue isn't waited for any more. With isEnough it returns when all are played or isEnough
    // gives 1, and drops the remaining keys, also when there is no such window.
    void (*playKeys)(const ORX_KEY* keys, uint32_t count, int16_t (*isEnough)());
    void (*stopKeys)();  // drops what waits and releases what is held
};

// liborxwindows.so exports this function as "OrxWindowLibrary".
struct ORX_WINDOW_LIBRARY {
    const ORX_DESKTOP* desktop;
    const ORX_WINDOWS* windows;
    void (*end)();  // no instance has windows any more; the hooks may be called again later
};
using ORX_WINDOW_LIBRARY_ENTRY = const ORX_WINDOW_LIBRARY* (*)();
