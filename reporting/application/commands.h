#pragma once

#include <cstdint>
#include <span>

#include "reporting/application/application.h"

namespace reporting {

// What a command does without windows. `none`: only programs with windows have it.
enum class CommandAction : std::uint8_t { none, refresh, close, print, save };

// A command of the reporting application's menus.
struct CommandEntry {
    int id;
    const char* constant;  // the name by which scripts know the id
    const char* caption;   // with "&" before the mnemonic
    const char* help;
    int right;
    CommandAction action = CommandAction::none;

    int Right() const;  // the number of the right that it needs; 0: none
};

// In the order of the indexes that scripts use.
std::span<const CommandEntry> allCommands();
const CommandEntry* findCommand(int id);  // null: there is none

// Runs a command on the active document: by the application's onCommand, or else by the command's own action.
// Returns false, with a line in the log, when the command wasn't done.
bool executeCommand(Application& application, int id);

}  // namespace reporting
