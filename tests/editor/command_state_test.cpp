/*
 * Checks when the commands of the editor can be used, and that the tables of their texts, keys and
 * menus fit together. commandState decides from the state of the run, the kind of the active
 * window and some facts about the document. The first test compares chosen combinations with a
 * table, and the others go through every entry of commandTexts and commandMenus, so a new command
 * is tested without being added here.
 */
#include "editor/commands/command_state.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <set>
#include <string>

TEST(CommandState, FollowsTheRunAndTheActiveWindow) {
    // These facts permit as much as they can, so where a row expects false, the state or the
    // window has to be the reason.
    CommandFacts facts{
        .canUndo = true, .canRedo = true, .hasSelection = true, .isEditable = true, .hasMacro = true};
    struct {
        RunState state;
        WindowKind window;
        Command command;
        bool isEnabled;
    } cases[] = {
        {RunState::editing, WindowKind::editor, Command::save, true},
        {RunState::editing, WindowKind::console, Command::saveAs, false},
        {RunState::editing, WindowKind::console, Command::run, true},
        {RunState::error, WindowKind::variables, Command::run, true},
        {RunState::editing, WindowKind::console, Command::copy, true},
        {RunState::editing, WindowKind::none, Command::newMacro, true},
        {RunState::editing, WindowKind::none, Command::close, false},
        {RunState::editing, WindowKind::editor, Command::nextError, false},
        {RunState::error, WindowKind::editor, Command::nextError, true},
        {RunState::error, WindowKind::console, Command::nextError, false},
        {RunState::error, WindowKind::console, Command::copy, true},  // what is wrong, to ask others
        {RunState::running, WindowKind::editor, Command::pause, true},
        {RunState::running, WindowKind::editor, Command::cut, false},
        {RunState::running, WindowKind::editor, Command::find, false},
        {RunState::running, WindowKind::editor, Command::open, true},
        {RunState::paused, WindowKind::console, Command::run, true},
        {RunState::paused, WindowKind::console, Command::stepInto, true},
        {RunState::paused, WindowKind::console, Command::save, false},
        {RunState::animating, WindowKind::editor, Command::stepInto, false},
        {RunState::animating, WindowKind::editor, Command::animateFaster, true},
        {RunState::haltRequested, WindowKind::editor, Command::stop, true},
    };
    for (const auto& [state, window, command, isEnabled] : cases) {
        EXPECT_EQ(commandState(state, window, command, facts).isEnabled, isEnabled)
            << int(state) << ' ' << int(window) << ' ' << int(command);
    }
    // Without a macro there is nothing that the console could run.
    EXPECT_FALSE(commandState(RunState::editing, WindowKind::console, Command::run, {}).isEnabled);
    EXPECT_TRUE(commandState(RunState::editing, WindowKind::none, Command::console, {.isConsoleShown = true})
                    .isChecked);
}

TEST(Commands, HaveTextsAndKeysOfTheirOwn) {
    // The set is shared by all commands, so a key that two of them claim fails at the second
    // insert.
    std::set<std::string> keys;
    std::set<Command> described;
    for (const CommandText& text : commandTexts()) {
        described.insert(text.command);
        std::string all = text.keys;
        // The keys of a command are separated by "; ". Behind the last one find gives npos, which
        // min turns into the end of the text, and start then lies beyond it and ends the loop. A
        // command without keys skips the loop.
        for (std::size_t start = 0; start < all.size();) {
            std::size_t end = std::min(all.find("; ", start), all.size());
            EXPECT_TRUE(keys.insert(all.substr(start, end - start)).second) << all;
            start = end + 2;
        }
    }
    for (const CommandMenu& menu : commandMenus()) {
        // Command::none may stand in a menu without having a text.
        for (Command command : menu.commands)
            EXPECT_TRUE(command == Command::none || described.contains(command)) << int(command);
    }
}

TEST(Commands, CanBeUsedAtSomeTime) {
    // hasMacro stays false, so each command has to be possible with just an editor window active.
    CommandFacts facts{
        .canUndo = true, .canRedo = true, .hasSelection = true, .isEditable = true, .hasSearchText = true};
    // RunState::haltRequested is not in the list, so a command that is enabled in that state alone
    // would fail here.
    constexpr RunState states[] = {RunState::editing, RunState::error, RunState::running, RunState::animating,
                                   RunState::paused};
    for (const CommandText& text : commandTexts()) {
        auto isEnabled = [&](RunState state) {
            return commandState(state, WindowKind::editor, text.command, facts).isEnabled;
        };
        EXPECT_TRUE(std::ranges::any_of(states, isEnabled))
            << text.menu << " has no row in editor/commands/command_state.cpp";
    }
}
