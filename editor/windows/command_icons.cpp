/*
 * Makes the icon of a command from a constant table of coloured strokes. commandIcon searches the
 * table from its start and passes the strokes it finds to drawnIcon. A command without an entry
 * gets an empty QIcon, so a forgotten entry shows up as a missing picture and not as an error.
 */
#include "editor/windows/command_icons.h"

#include <algorithm>

#include "windows/drawn_icon.h"

namespace {

// Holds up to three strokes; a fourth would not compile. Strokes that an entry leaves out get
// their default values: the entry for run fills strokes[0] and leaves [1] and [2] at theirs.
struct Drawing {
    Command command;
    Stroke strokes[3];
};

// Shared by newMacro and compile, which adds a green tick.
constexpr const char* page = "M4 2 L11 2 L14 5 L14 16 L4 16 L4 2 M11 2 L11 5 L14 5";
// Shared by find and findNext, which adds a blue triangle.
constexpr const char* glass = "O8 8 5 M12 12 L16 16";

// Entries are found by their command, so their order is free. If a command stood here twice, the
// first entry would win.
constexpr Drawing drawings[] = {
    {Command::newMacro, {{Ink::line, page}}},
    {Command::open, {{Ink::line, "M2 14 L2 4 L7 4 L8 6 L14 6 L14 8 M2 14 L5 8 L17 8 L14 14 L2 14"}}},
    {Command::save,
     {{Ink::line, "M3 3 L13 3 L15 5 L15 15 L3 15 L3 3 M6 3 L6 7 L12 7 L12 3 M6 15 L6 10 L12 10 L12 15"}}},
    {Command::saveAs,
     {{Ink::line, "M10 15 L3 15 L3 3 L13 3 L15 5 L15 8 M6 3 L6 7 L12 7 L12 3"},
      {Ink::blue, "M10 15 L16 9 M10 15 L10 13"}}},
    {Command::editDialog,
     {{Ink::line, "M2 3 L16 3 L16 15 L2 15 L2 3 M2 6 L16 6 M5 9 L10 9"},
      {Ink::blue, "M10 11 L14 11 L14 13 L10 13 Z"}}},
    {Command::copy, {{Ink::line, "M6 2 L15 2 L15 12 L6 12 L6 2 M6 6 L3 6 L3 16 L12 16 L12 12"}}},
    {Command::cut, {{Ink::line, "M5 2 L11 11 M13 2 L7 11 O5 13 2 O13 13 2"}}},
    {Command::paste,
     {{Ink::line,
       "M6 4 L3 4 L3 16 L15 16 L15 4 L12 4 M6 2 L12 2 L12 6 L6 6 L6 2 M6 10 L12 10 M6 13 L10 13"}}},
    {Command::undo, {{Ink::line, "M6 3 L2 7 L6 11 M2 7 L11 7 L15 10 L13 15 L7 15"}}},
    {Command::find, {{Ink::line, glass}}},
    {Command::findNext, {{Ink::line, glass}, {Ink::blue, "M13 4 L17 4 L15 7 Z"}}},
    {Command::replace,
     {{Ink::line, "M2 3 L8 3 M2 6 L8 6 M10 12 L16 12 M10 15 L16 15"},
      {Ink::blue, "M11 4 L15 4 L15 9 M13 7 L15 9 L17 7"}}},
    {Command::compile, {{Ink::line, page}, {Ink::green, "M6 10 L8 13 L12 7"}}},
    {Command::run, {{Ink::green, "M5 3 L15 9 L5 15 Z"}}},
    {Command::animate, {{Ink::green, "M3 4 L9 9 L3 14 Z M10 4 L16 9 L10 14 Z"}}},
    {Command::pause, {{Ink::blue, "M5 4 L8 4 L8 14 L5 14 Z M10 4 L13 4 L13 14 L10 14 Z"}}},
    {Command::stop, {{Ink::red, "M4 4 L14 4 L14 14 L4 14 Z"}}},
    {Command::stepOver,
     {{Ink::line, "O9 14 2"}, {Ink::blue, "M3 10 L4 6 L9 4 L14 6 L15 9 M12 8 L15 10 L17 7"}}},
    {Command::stepInto, {{Ink::line, "O9 14 2"}, {Ink::blue, "M9 2 L9 10 M6 7 L9 10 L12 7"}}},
    {Command::stepOut, {{Ink::line, "O9 14 2"}, {Ink::blue, "M9 10 L9 2 M6 5 L9 2 L12 5"}}},
    {Command::runToCursor,
     {{Ink::green, "M2 4 L8 8 L2 12 Z"}, {Ink::line, "M11 3 L15 3 M13 3 L13 14 M11 14 L15 14"}}},
    {Command::toggleBreakpoint, {{Ink::red, "O9 9 5 Z"}}},
    {Command::console, {{Ink::line, "M2 3 L16 3 L16 15 L2 15 L2 3 M4 6 L7 8 L4 10 M8 11 L12 11"}}},
    {Command::variables, {{Ink::line, "M2 3 L16 3 L16 15 L2 15 L2 3 M8 3 L8 15 M2 7 L16 7 M2 11 L16 11"}}},
    {Command::nextError,
     {{Ink::red, "O6 9 4 M4 7 L8 11 M8 7 L4 11"}, {Ink::blue, "M14 4 L14 14 M11 11 L14 14 L17 11"}}},
    {Command::previousError,
     {{Ink::red, "O6 9 4 M4 7 L8 11 M8 7 L4 11"}, {Ink::blue, "M14 14 L14 4 M11 7 L14 4 L17 7"}}},
    {Command::help, {{Ink::blue, "M6 6 L7 4 L11 4 L12 6 L12 8 L9 10 L9 12 M9 15 L9 15.5"}}},
};

}  // namespace

QIcon commandIcon(Command command) {
    // The projection compares only the command member. The result must be checked against the end
    // before use, since a command without an entry gives no element to read. The whole array of
    // three goes to drawnIcon, including strokes that were left out.
    auto found = std::ranges::find(drawings, command, &Drawing::command);
    return found == std::end(drawings) ? QIcon() : drawnIcon(found->strokes);
}
