#pragma once

#include <cstdint>
#include <span>

namespace reporting {

// What a command does by itself. Programs with windows do the others.
enum class CommandAction : std::uint8_t { none, refresh, close, print, save };

// A command of the reporting application's menus.
struct CommandEntry {
    int id;
    const char* constant;  // the name by which scripts know the id
    const char* caption;   // with "&" before its letter for the keyboard
    const char* help;
    int right;
    CommandAction action = CommandAction::none;

    int Right() const;  // the number of the right that it needs; 0: none
};

// In the order in which scripts count them.
std::span<const CommandEntry> allCommands();
const CommandEntry* findCommand(int id);  // null: there is none

}  // namespace reporting
