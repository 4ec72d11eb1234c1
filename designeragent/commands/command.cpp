/*
 * Holds the wording, keys and kind of the designer's commands and the layout of its menus, all as
 * constant tables. The menu lists contain just commands, with none between groups; the words for
 * an entry stand in the row of texts that has the same command. designerCommandTexts and
 * designerMenus hand the tables out as spans, and changesUniverse looks a command up in texts to
 * read its kind. Nothing is changed at run time, so the calls need no order.
 */
#include "designeragent/commands/command.h"

#include <algorithm>

using enum DesignerCommand;
using enum CommandKind;

// The values of a row follow the members of DesignerCommandText by position. Kind and right may be
// left out and are then usual and 0, but showValues has to write usual in order to reach its
// right, 93. isSwitch follows from the kind, so a row marked toggle needn't set it. The letter
// behind & is the mnemonic. No letter occurs twice within one menu, so a new text should take one
// that is still free in the menu where its command stands.
static constexpr DesignerCommandText texts[] = {
    {newUniverse, "&New", "Ctrl+N", "Make a new universe"},
    {newEmptyUniverse, "New &Empty Universe", "", "Make a new universe without the wizard"},
    {newUniverseByWizard, "New with &Wizard...", "", "Make a new universe from the tables of a database"},
    {open, "&Open...", "Ctrl+O", "Open universes"},
    {closeUniverse, "&Close", "Ctrl+W", "Close the universe"},
    {save, "&Save", "Ctrl+S", "Save the universe"},
    {saveAs, "Save &As...", "Ctrl+Shift+S", "Save the universe in another file"},
    {choosePaper, "Pa&ge Setup...", "", "Choose the paper of the universe", changing},
    {printPreview, "Print Pre&view...", "", "Show the pages before they are printed"},
    {print, "&Print...", "Ctrl+P", "Print the description and the drawing of the universe"},
    {exitProgram, "E&xit", "Ctrl+Q", "End the program"},

    {universeParameters, "Uni&verse Parameters...", "",
     "Change the name, connection, limits and links of the universe", changing},
    {connections, "Co&nnections...", "", "Make, change and test the connections to databases"},
    {options, "&Options...", "", "Change how the designer works"},
    {graphicsOptions, "&Drawing Options...", "", "Change how tables and joins are drawn"},

    {undo, "&Undo", "Ctrl+Z", "Take back the last change"},
    {redo, "&Redo", "Ctrl+Shift+Z; Ctrl+Y", "Repeat the change that was taken back"},
    {cut, "Cu&t", "Ctrl+X", "Move what is selected to the clipboard", changing},
    {copy, "&Copy", "Ctrl+C", "Copy what is selected to the clipboard"},
    {paste, "&Paste", "Ctrl+V", "Insert what is on the clipboard", changing},
    {clear, "&Delete", "Del", "Delete what is selected", changing},
    {selectAll, "Select &All", "Ctrl+A", "Select everything"},
    {renameItem, "Rena&me", "F2", "Give the current item another name", changing},
    {editItem, "Propertie&s...", "Alt+Return", "Change the current class, object or condition"},
    {editFormula, "Edit S&QL", "F4", "Go to the formula bar, which has the SQL text of the current item"},
    {moveUp, "Mov&e Up", "Alt+Up", "Move what is selected up, or on into the class above", changing},
    {moveDown, "Move Do&wn", "Alt+Down", "Move what is selected down, or on into the class below", changing},
    {moveIn, "Move &Into Class Above", "Alt+Right", "Make the class a subclass of the one above", changing},
    {moveOut, "Move Out of C&lass", "Alt+Left", "Move the class behind the one that holds it", changing},
    {find, "&Find...", "Ctrl+F", "Find a text in the window in front"},
    {findNext, "Find Ne&xt", "F3", "Find the next place of the text that was last looked for"},

    {newClass, "New &Class", "Ctrl+Shift+C", "Add a class behind the current one", changing},
    {newSubclass, "New &Subclass", "", "Add a class inside the current one", changing},
    {newObject, "New &Object", "Ctrl+Shift+O", "Add an object to the current class", changing},
    {newCondition, "New Con&dition", "Ctrl+Shift+D", "Add a condition to the current class", changing},
    {showOrHide, "&Hide", "Ctrl+H", "Hide what is selected from the users of the universe, or show it again",
     changing},

    {formatObjects, "Displa&y Format...", "", "Choose how reports show the values of the selected objects",
     changing},
    {clearFormat, "Bac&k to Default Format", "",
     "Let reports show the values of the selected objects as usual", changing},

    {newJoin, "New &Join...", "Ctrl+J", "Join two tables", changing},
    {showJoinBrowser, "&Possible Joins...", "", "List joins that the names of columns or the keys suggest",
     changing},
    {showTableBrowser, "&Tables...", "Ctrl+T", "Insert tables of the database", changing},
    {showCandidateBrowser, "Propos&ed Objects...", "",
     "Insert classes and objects that the universe's strategy proposes", changing},
    {duplicateTables, "Insert Tables A&gain...", "", "Insert the selected tables once more, as aliases",
     changing},
    {renameTables, "Rename &Tables...", "", "Give the selected tables other names or owners", changing},
    {showValues, "Show &Values", "", "Show what the database has in the selected table", usual, 93},
    {selectItemsOfTables, "Select What &Uses Them", "",
     "Select the objects or conditions that need the selected tables"},
    {countRows, "Count &Rows...", "", "Ask the database how many rows the selected tables have", changing},

    {refreshStructure, "Re&fresh Structure", "F5",
     "Compare the tables with the database, and take its columns over", changing},
    {detectCardinalities, "Detect Car&dinalities", "",
     "Find out how many rows belong together at the selected joins", changing},
    {linkUniverse, "Lin&k Universe...", "", "Use the tables and classes of another universe here", changing},
    {showLinks, "L&inked Universes...", "", "Add, change and end the links to other universes", changing},

    {newContext, "New Conte&xt...", "", "Name a set of joins that queries use together", changing},
    {detectLoops, "&Aliases for Loops...", "", "Find tables that need an alias because two ways lead to them",
     changing},
    {detectContexts, "Contexts for &Loops...", "", "Find contexts for loops that no alias ends", changing},
    {showLoops, "&Show Loops", "", "Go through the loops that the joins form"},

    {editHierarchies, "&Hierarchies...", "", "Group objects in the order in which reports go into detail",
     changing},
    {aggregateNavigation, "A&ggregate Navigation...", "",
     "Say which objects and conditions can't be computed from which tables", changing},

    {acceptFormula, "&Store Formula", "", "Store the text of the formula bar"},
    {cancelFormula, "&Restore Formula", "", "Bring back the stored text"},

    {showObjects, "Ob&jects", "Ctrl+1", "Show the classes with their objects", toggle},
    {showConditions, "&Conditions", "Ctrl+2", "Show the classes with their conditions", toggle},
    {customiseToolBars, "&Tool Bars...", "", "Choose the buttons of the tool bars"},
    {showFormulaBar, "&Formula Bar", "", "Show or hide the formula bar", toggle},
    {showStatusBar, "Stat&us Bar", "", "Show or hide the status bar", toggle},

    {showStructure, "&Structure", "Ctrl+3", "Show the tables and joins"},
    {integrityCheck, "Chec&k Integrity...", "",
     "Look for what doesn't fit between the universe and its database"},
    {showColumns, "Sho&w Columns", "Ctrl+L", "Show all columns of the tables, those with joins, or none",
     changing},
    {arrangeTables, "&Arrange Tables", "", "Place all tables anew, joined ones side by side", changing},
    {showStructureLists, "&Lists", "Ctrl+4", "Show the tables, joins and contexts as lists above the drawing",
     toggle},
    {listJoinsOfTables, "Only Joins of Selected &Tables", "", "List only the joins of the selected tables",
     toggle},
    {listJoinsOfContexts, "Only Joins of Selected Conte&xts", "",
     "List only the joins of the selected contexts", toggle},
    {listTablesOfJoins, "Only Tables of Selected &Joins", "", "List only the tables of the selected joins",
     toggle},
    {splitStructure, "S&plit", "", "Show two parts of the drawing", toggle},
    {showGrid, "&Grid", "", "Show the grid that tables stand on", toggle},
    {showPageBreaks, "Page &Breaks", "", "Show where the pages end when the drawing is printed", toggle},
    {zoomIn, "Zoom &In", "Ctrl++", "Show the drawing larger"},
    {zoomOut, "Zoom &Out", "Ctrl+-", "Show the drawing smaller"},

    {logInAs, "&Log In As...", "", "Go on as another user of the repository"},
    {changeLoginPassword, "Change &Password...", "", "Change your password at the repository"},
    {importUniverses, "&Import Universes...", "", "Bring universes from the repository and open them"},
    {exportUniverses, "&Export Universes", "", "Take the open universes to the repository"},
    {startReporting, "Start &Reporting", "", "Start the program for reports"},
    {startAdministration, "Start &Administration", "", "Start the program for administrators"},

    {cascade, "&Cascade", "", "Arrange the windows one behind the other"},
    {tileHorizontally, "Tile &Horizontally", "", "Arrange the universes one below the other"},
    {tileVertically, "Tile &Vertically", "", "Arrange the universes side by side"},

    {helpContents, "&Contents", "F1", "Explain the designer"},
};

// In these lists none is neither first nor last nor doubled, so each separator has commands on
// both sides. The order of the entries is independent of the numbers and groups of the enum:
// options and graphicsOptions stand among the files there, but in the Edit and View menus here.
static constexpr DesignerCommand fileMenu[] = {
    newUniverse, newEmptyUniverse, newUniverseByWizard, open,  closeUniverse, none,       save, saveAs,
    none,        choosePaper,      printPreview,        print, none,          exitProgram};
// With 23 commands, this menu has nearly used up the mnemonics: of the letters from A to Z just B,
// J and Z are free. Some texts therefore mark a letter inside a word, such as the k in "Bac&k to
// Default Format". A command added here, or moved here from another menu, needs one of the three,
// or another text has to give up its letter.
static constexpr DesignerCommand editMenu[] = {undo,
                                               redo,
                                               none,
                                               cut,
                                               copy,
                                               paste,
                                               clear,
                                               selectAll,
                                               renameItem,
                                               editItem,
                                               editFormula,
                                               formatObjects,
                                               clearFormat,
                                               none,
                                               moveUp,
                                               moveDown,
                                               moveIn,
                                               moveOut,
                                               none,
                                               find,
                                               findNext,
                                               none,
                                               editHierarchies,
                                               aggregateNavigation,
                                               none,
                                               universeParameters,
                                               connections,
                                               options};
// The entries for classes and their contents come before the separator, those for tables, joins
// and contexts behind it. showCandidateBrowser is in the second group although it inserts classes
// and objects. Its mnemonic is the e of "Proposed", since P already belongs to "Possible Joins" in
// this menu.
static constexpr DesignerCommand insertMenu[] = {
    newClass,         newSubclass,          newObject, newCondition,    none,
    showTableBrowser, showCandidateBrowser, newJoin,   showJoinBrowser, newContext};
// The first group deals with tables, the second with joins and the loops that they form, the third
// with other universes. The names of two commands tell less than their texts: detectLoops is the
// entry that looks for aliases, and detectContexts the one for loops that no alias ends.
static constexpr DesignerCommand structureMenu[] = {
    duplicateTables, renameTables,     showValues,     selectItemsOfTables,
    countRows,       refreshStructure, none,           detectCardinalities,
    showLoops,       detectLoops,      detectContexts, none,
    linkUniverse,    showLinks};
// The kinds are mixed in this menu. showGrid, splitStructure and showPageBreaks are toggles, but
// showColumns and arrangeTables are changing, like showOrHide, because they count as changes to
// the universe and not as mere settings of the view. They are thus off while a universe is open
// for reading only.
static constexpr DesignerCommand viewMenu[] = {showStructure,     showStructureLists,
                                               splitStructure,    showGrid,
                                               showPageBreaks,    showColumns,
                                               arrangeTables,     zoomIn,
                                               zoomOut,           none,
                                               showObjects,       showConditions,
                                               showOrHide,        none,
                                               showFormulaBar,    showStatusBar,
                                               customiseToolBars, none,
                                               graphicsOptions,   none,
                                               integrityCheck};
// None of these commands has the kind changing. changeLoginPasswordToo, the second number for the
// password, has neither an entry here nor a row in texts.
static constexpr DesignerCommand repositoryMenu[] = {logInAs,         changeLoginPassword, none,
                                                     importUniverses, exportUniverses,     none,
                                                     startReporting,  startAdministration};
static constexpr DesignerCommand windowMenu[] = {cascade, tileHorizontally, tileVertically};
static constexpr DesignerCommand helpMenu[] = {helpContents};

// Has to stand behind the lists, as each span takes the address and the length of its array. The
// length comes from the array, so a list can grow without a change here: Help has 1 entry and Edit
// 28, separators included. Not every command with a text is in a menu: acceptFormula,
// cancelFormula, listJoinsOfTables, listJoinsOfContexts and listTablesOfJoins have rows in texts
// alone.
static constexpr DesignerMenu menus[] = {
    {"&File", fileMenu},     {"&Edit", editMenu},           {"&View", viewMenu},
    {"&Insert", insertMenu}, {"&Structure", structureMenu}, {"&Repository", repositoryMenu},
    {"&Window", windowMenu}, {"&Help", helpMenu},
};

// The span refers to the table itself, which lasts as long as the program, so a caller may keep
// the span and the pointers in its rows.
std::span<const DesignerCommandText> designerCommandTexts() {
    return texts;
}

// The mark in the row decides alone: cut gives true, while copy, whose row names no kind, gives
// false. Toggles give false as well, and so does a command without a row, such as none.
bool changesUniverse(DesignerCommand command) {
    // Compares just the command of each row and stops at the first hit, so the order of the rows
    // doesn't matter, but a second row for the same command would be ignored here.
    auto text = std::ranges::find(texts, command, &DesignerCommandText::command);
    // The end has to be ruled out first, since there is no row behind the last one whose kind
    // could be read.
    return text != std::end(texts) && text->kind == changing;
}

// The menus come in the order of the array, from File to Help, which isn't the order in which the
// lists are defined.
std::span<const DesignerMenu> designerMenus() {
    return menus;
}
