/*
 * Holds outlines of icons as strings and finds the icon of a command in a table. A program fills
 * an array of CommandDrawing with its commands and strokes, for which it can use these outlines,
 * and iconIn searches that array.
 */
#pragma once

#include <algorithm>

#include "windows/drawn_icon.h"

// Paths of icons that several programs use.
inline constexpr const char* drawnPage = "M4 2 L11 2 L14 5 L14 16 L4 16 L4 2 M11 2 L11 5 L14 5";
inline constexpr const char* drawnFolder = "M2 14 L2 4 L7 4 L8 6 L14 6 L14 8 M2 14 L5 8 L17 8 L14 14 L2 14";
inline constexpr const char* drawnDisk =
    "M3 3 L13 3 L15 5 L15 15 L3 15 L3 3 M6 3 L6 7 L12 7 L12 3 M6 15 L6 10 L12 10 L12 15";
inline constexpr const char* drawnScissors = "M5 2 L11 11 M13 2 L7 11 O5 13 2 O13 13 2";
inline constexpr const char* drawnCopies = "M6 2 L15 2 L15 12 L6 12 L6 2 M6 6 L3 6 L3 16 L12 16 L12 12";
inline constexpr const char* drawnClipboard =
    "M6 4 L3 4 L3 16 L15 16 L15 4 L12 4 M6 2 L12 2 L12 6 L6 6 L6 2 M6 10 L12 10 M6 13 L10 13";
inline constexpr const char* drawnDialog = "M2 3 L16 3 L16 15 L2 15 L2 3 M2 6 L16 6 M5 9 L10 9";
inline constexpr const char* drawnDialogButton = "M10 11 L14 11 L14 13 L10 13 Z";
inline constexpr const char* drawnWayBack = "M6 3 L2 7 L6 11 M2 7 L11 7 L15 10 L13 15 L7 15";

template <typename Command>
struct CommandDrawing {
    Command command;
    // A drawing can have fewer than three strokes: those left out of an initializer are
    // value-initialized.
    Stroke strokes[3];
};

// Null: the command has none.
template <typename Command, std::size_t count>
QIcon iconIn(const CommandDrawing<Command> (&drawings)[count], Command command) {
    // The search stops at the first entry with the command, so a second one for the same command
    // has no effect. The array comes by reference, which keeps its length for std::end.
    auto found = std::ranges::find(drawings, command, &CommandDrawing<Command>::command);
    return found == std::end(drawings) ? QIcon() : drawnIcon(found->strokes);
}
