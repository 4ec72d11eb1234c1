#pragma once

#include <span>

// The editor's commands. Saved layouts and tests name them by their numbers.
enum class Command : int {
    none = 0,
    open = 14401,
    save = 14402,
    saveAs = 14403,
    exit = 14405,
    undo = 14414,
    cut = 14415,
    copy = 14416,
    paste = 14417,
    clear = 14418,
    selectAll = 14419,
    setFont = 14420,
    find = 14421,
    findNext = 14422,
    findPrevious = 14423,
    replace = 14424,
    compile = 14425,
    run = 14426,
    console = 14427,
    dumpAfterCompile = 14428,
    stepInto = 14429,
    stepOver = 14430,
    stop = 14431,
    pause = 14432,
    stepOut = 14433,
    logToFile = 14434,
    variables = 14435,
    nextError = 14436,
    previousError = 14437,
    animate = 14438,
    animateFaster = 14439,
    animateSlower = 14440,
    toggleBreakpoint = 14442,
    runToCursor = 14443,
    changeValue = 14444,
    help = 14447,
    tile = 14448,
    cascade = 14449,
    closeAll = 14450,
    arrangeIcons = 14451,
    arrange = 14452,
    helpContents = 14454,
    about = 14457,
    languageReference = 14458,
    newMacro = 14459,
    redo = 14460,
    editDialog = 14670,
    wordUnits = 14671,
    runTimeCallback = 14674,
    escape = 14675,
    close = 57602,
    print = 57607,
};

struct CommandText {
    Command command;
    const char* menu;    // with its mnemonic
    const char* keys;    // several are divided by "; "
    const char* prompt;  // in the status bar while the item is highlighted
    const char* tip;     // of its button
    bool isSwitch = false;
};

std::span<const CommandText> commandTexts();

// Command::none stands for a separator.
struct CommandMenu {
    const char* title;
    std::span<const Command> commands;
};
std::span<const CommandMenu> commandMenus();

// The buttons that are always shown. More buttons appear for errors and for the call stack.
std::span<const Command> toolBarCommands();
