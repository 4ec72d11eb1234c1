#include "designer/command_icons.h"

#include <algorithm>

#include "windows/drawn_icon.h"

namespace {

struct Drawing {
    DesignerCommand command;
    Stroke strokes[3];
};

using enum DesignerCommand;
constexpr const char* page = "M4 2 L11 2 L14 5 L14 16 L4 16 L4 2 M11 2 L11 5 L14 5";
constexpr const char* plus = "M14 11 L14 17 M11 14 L17 14";

constexpr Drawing drawings[] = {
    {newUniverse, {{Ink::line, page}}},
    {open, {{Ink::line, "M2 14 L2 4 L7 4 L8 6 L14 6 L14 8 M2 14 L5 8 L17 8 L14 14 L2 14"}}},
    {save,
     {{Ink::line, "M3 3 L13 3 L15 5 L15 15 L3 15 L3 3 M6 3 L6 7 L12 7 L12 3 M6 15 L6 10 L12 10 L12 15"}}},
    {undo, {{Ink::line, "M6 3 L2 7 L6 11 M2 7 L11 7 L15 10 L13 15 L7 15"}}},
    {redo, {{Ink::line, "M12 3 L16 7 L12 11 M16 7 L7 7 L3 10 L5 15 L11 15"}}},
    {cut, {{Ink::line, "M5 2 L11 11 M13 2 L7 11 O5 13 2 O13 13 2"}}},
    {copy, {{Ink::line, "M6 2 L15 2 L15 12 L6 12 L6 2 M6 6 L3 6 L3 16 L12 16 L12 12"}}},
    {paste,
     {{Ink::line,
       "M6 4 L3 4 L3 16 L15 16 L15 4 L12 4 M6 2 L12 2 L12 6 L6 6 L6 2 M6 10 L12 10 M6 13 L10 13"}}},
    {clear, {{Ink::red, "M4 4 L14 14 M14 4 L4 14"}}},
    {newClass, {{Ink::line, "M2 13 L2 3 L6 3 L8 5 L15 5 L15 9 M2 13 L9 13 M2 7 L15 7"}, {Ink::green, plus}}},
    {newObject, {{Ink::blue, "M8 2 L13 5 L13 9 L8 14 L3 11 L3 5 Z"}, {Ink::green, plus}}},
    {newCondition, {{Ink::blue, "M2 2 L14 2 L10 7 L10 11 L6 13 L6 7 L2 2"}, {Ink::green, plus}}},
    {acceptFormula, {{Ink::green, "M3 9 L7 14 L15 4"}}},
    {editItem,
     {{Ink::line, "M3 3 L15 3 L15 15 L3 15 L3 3 M6 6 L12 6 M6 9 L12 9"}, {Ink::blue, "M6 12 L9 12"}}},
    {cancelFormula, {{Ink::red, "M4 4 L14 14 M14 4 L4 14"}}},
};

}  // namespace

QIcon commandIcon(DesignerCommand command) {
    auto found = std::ranges::find(drawings, command, &Drawing::command);
    return found == std::end(drawings) ? QIcon() : drawnIcon(found->strokes);
}
