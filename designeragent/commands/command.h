#pragma once

#include <span>

// The commands of the designer. Saved toolbars and tests use their numbers.
enum class DesignerCommand : int {
    none = 0,

    // Files
    newUniverse = 43069,
    newEmptyUniverse = 36985,
    newUniverseByWizard = 42872,
    open = 57601,
    closeUniverse = 57602,
    save = 57603,
    saveAs = 57604,
    choosePaper = 43036,
    printPreview = 57609,
    print = 57607,
    exitProgram = 57665,
    options = 43047,
    graphicsOptions = 43066,

    // Editing, in the focused pane
    undo = 57643,
    redo = 57644,
    cut = 40801,
    copy = 40803,
    paste = 40805,
    clear = 40809,
    selectAll = 40811,
    renameItem = 43290,
    moveUp = 43291,
    moveDown = 43292,
    moveIn = 43293,
    moveOut = 43294,
    editItem = 42864,
    find = 43039,
    findNext = 43067,

    // Classes
    newClass = 43057,
    newSubclass = 43267,
    newObject = 43058,
    newCondition = 43126,
    showOrHide = 42968,
    formatObjects = 43277,
    clearFormat = 43279,
    editHierarchies = 43060,
    aggregateNavigation = 42881,

    // Tables and joins
    newJoin = 43052,
    showJoinBrowser = 43061,
    showTableBrowser = 43054,
    showCandidateBrowser = 43254,
    duplicateTables = 43055,
    renameTables = 43275,
    showValues = 43268,
    selectItemsOfTables = 43282,
    countRows = 43271,
    refreshStructure = 42779,
    detectCardinalities = 43062,
    linkUniverse = 43089,
    showLinks = 43125,

    // Loops and contexts
    newContext = 43056,
    detectLoops = 43063,
    detectContexts = 43064,
    showLoops = 43080,

    // The formula bar
    editFormula = 43075,
    acceptFormula = 43079,
    cancelFormula = 43077,

    // View
    showObjects = 713,
    showConditions = 714,
    customiseToolBars = 40839,
    connections = 43059,
    universeParameters = 43035,
    showFormulaBar = 40841,
    showStatusBar = 41218,

    // The structure window
    showStructure = 43041,
    integrityCheck = 43065,
    showColumns = 43044,
    zoomIn = 43045,
    zoomOut = 43046,
    arrangeTables = 43127,
    showStructureLists = 43043,
    listJoinsOfTables = 43301,
    listJoinsOfContexts = 43302,
    listTablesOfJoins = 43303,
    splitStructure = 57653,
    showGrid = 43042,
    showPageBreaks = 43071,

    // The repository of a suite, and its other programs
    logInAs = 36957,
    changeLoginPassword = 36960,
    changeLoginPasswordToo = 43206,  // under a second number
    importUniverses = 42964,
    exportUniverses = 42966,
    startReporting = 42787,
    startAdministration = 42785,

    // Windows
    cascade = 57650,
    tileHorizontally = 57651,
    tileVertically = 57652,

    helpContents = 57667,
};

enum class CommandKind {
    usual,
    changing,  // changes the universe, so it is off while one is open for reading only
    toggle,    // has a check mark
};

struct DesignerCommandText {
    DesignerCommand command;
    const char* menu;    // with its mnemonic
    const char* keys;    // several are divided by "; "
    const char* prompt;  // in the status bar while the item is highlighted; its button has it as a tip
    CommandKind kind = CommandKind::usual;
    int right = 0;  // the number of the user's right that it needs; 0: none
    bool isSwitch = kind == CommandKind::toggle;
};

std::span<const DesignerCommandText> designerCommandTexts();
bool changesUniverse(DesignerCommand command);

// DesignerCommand::none stands for a separator.
struct DesignerMenu {
    const char* title;
    std::span<const DesignerCommand> commands;
};
std::span<const DesignerMenu> designerMenus();
