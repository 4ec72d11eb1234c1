/*
 * Looks up menu commands by id in a fixed table and carries them out. executeCommand finds the
 * row, checks the right that the row names, offers the id to the application's onCommand, and only
 * when that doesn't take it falls back to the row's own action on the active document. The
 * fallback goes through run, which hands over to refreshing, closing, printing or saving. The
 * table is constant and the functions keep no state between calls: what changes lies in the
 * Application. Each refusal in executeCommand itself writes one line to the log and returns false.
 */
#include "reporting/application/commands.h"

#include <algorithm>

#include "reporting/application/printing.h"
#include "reporting/application/refreshes.h"

namespace reporting {

namespace {

// It has to differ from 0, which means that no right is needed, and from the positive numbers of
// rights and ids. Only CommandEntry::Right translates it, so code that reads the field `right`
// directly gets -1 for these rows.
constexpr int ownRight = -1;  // the command has a right of its own, whose number is the command's id

// Scripts count the rows by their place, so a row put in the middle or moved shifts the indexes of
// those after it, while one added at the end leaves them as they are. The order follows neither
// the ids nor strictly the names, so no search may assume that it is sorted. Ids must stay unique,
// as findCommand stops at the first match. Several commands can share a right: FILESAVE and
// FILESAVEAS both need 6. A row that leaves out its last value gets CommandAction::none and so
// depends on onCommand.
constexpr CommandEntry entries[] = {
    // clang-format off
    {45145, "ANALYSISCOLLAPSE", "&Collapse", "Hides the details of the selected value", ownRight},
    {32941, "ANALYSISDRILL", "&Drill Mode", "Lets a click on a value lead to its details", ownRight},
    {44943, "ANALYSISDRILLDOWN", "Drill &Down", "Shows the next level below the selected value", ownRight},
    {44945, "ANALYSISDRILLUP", "Drill &Up", "Shows the level above the selected value", ownRight},
    {45142, "ANALYSISEXPAND", "&Expand", "Shows the details of the selected value", ownRight},
    {32939, "ANALYSISSLICEDICE", "&Slice and Dice", "Rearranges the columns of the report", ownRight},
    {32948, "ANALYSISTAKESNAPHOT", "Take S&napshot", "Keeps the present state of the report as another report", ownRight},
    {33196, "CONNECTEDIT", "&Connections...", "Shows and changes the connections to databases", ownRight},
    {38935, "DATACONVERT", "&Export...", "Writes the rows of the data provider into a file", ownRight},
    {38937, "DATACOPY", "&Copy", "Copies the rows of the data provider to the clipboard", ownRight},
    {38930, "DATAEDIT", "&Edit Data...", "Changes what the data provider asks for", 19},
    {32933, "DATAFREEZE", "&Freeze Data", "Keeps the rows of the data provider when the document is refreshed", ownRight},
    {39203, "DATAOPTIMIZECUBE", "&Optimize Rows", "Leaves out columns that no report shows", ownRight},
    {38928, "DATAPROVIDERS", "Data &Providers...", "Shows the data providers of the document", ownRight},
    {38932, "DATAREFRESH", "&Refresh Data", "Brings new rows from the databases", 5, CommandAction::refresh},
    {32815, "EDITDELETEREPORT", "&Delete Report", "Takes the report out of the document", ownRight},
    {33217, "EDITDUPLICATEREPORT", "D&uplicate Report", "Adds a copy of the report", ownRight},
    {32823, "EDITLINK", "&Links...", "Shows the links to other documents", ownRight},
    {36770, "FILECLOSE", "&Close", "Closes the document", 0, CommandAction::close},
    {32987, "FILEDEFAULTPRINT", "&Quick Print", "Prints all reports of the document at once", 7, CommandAction::print},
    {37154, "FILEEDITSTRUCTURE", "Edit &Structure", "Shows the report without its rows", ownRight},
    {35273, "ANALYSISFERRULE", "&Ranking...", "Shows only the largest or smallest values", ownRight},
    {36767, "FILENEW", "&New", "Makes a new document", ownRight},
    {37157, "FILENEWWITHPOWER", "New from &Template...", "Makes a new document from a template", ownRight},
    {32986, "FILENEWWIZARD", "New with &Wizard...", "Makes a new document step by step", ownRight},
    {36769, "FILEOPEN", "&Open...", "Opens a document", ownRight},
    {32792, "FILEPAGESETUP", "Page Set&up...", "Sets size and margins of printed pages", 7},
    {32794, "FILEPRINT", "&Print...", "Prints the document", 7, CommandAction::print},
    {32793, "FILEPRINTPREVIEW", "Print Pre&view", "Shows the pages as they will be printed", 7},
    {32786, "FILEPROPERTIES", "Propert&ies...", "Shows title, author and other properties of the document", ownRight},
    {40232, "FILERECEIVEBATCH", "Receive from &Scheduler...", "Brings documents that the scheduler has refreshed", 82},
    {40147, "FILERECEIVEMAIL", "Receive from &Mail...", "Brings documents that came by mail", 82},
    {40148, "FILERECEIVEREPOSITORY", "Receive from &Repository...", "Brings documents from the repository", 82},
    {40146, "FILERECEIVEUSERS", "Receive from &Users...", "Brings documents that other users have sent", 82},
    {57616, "FILERECENT1", "Recent File", "Opens the document that was used last", 0},
    {36771, "FILESAVE", "&Save", "Saves the document", 6, CommandAction::save},
    {36775, "FILESAVEALL", "Save A&ll", "Saves all open documents", 6},
    {36773, "FILESAVEAS", "Save &As...", "Saves the document under another name", 6},
    {37155, "FILESAVEOPTIONS", "Save &Options...", "Sets how documents are saved", 6},
    {39978, "FILESENDMAPI", "Send by &Mail...", "Sends the document by mail", 13},
    {40139, "FILESENDREPOSITORY", "Send to &Repository...", "Puts the document into the repository", 13},
    {39977, "FILESENDSERVER", "Send to &Scheduler...", "Lets the scheduler refresh the document", 13},
    {39976, "FILESENDUSERS", "Send to &Users...", "Sends the document to other users", 13},
    {34918, "FORMATALERTERS", "&Alerters...", "Marks values that meet a condition", ownRight},
    {34920, "FORMATAPPLYTEMPLATE", "Apply &Template...", "Gives the report the style of a template", ownRight},
    {35104, "FORMATBLKSTD", "&Block...", "Changes how the selected table looks", ownRight},
    {35105, "FORMATBLKTRANSFORMSTD", "T&urn into...", "Shows the selected table in another form", ownRight},
    {34910, "FORMATBREAK", "&Breaks...", "Groups equal values of a column", ownRight},
    {34905, "FORMATCELL", "&Cell...", "Changes how the selected cell looks", ownRight},
    {34912, "FORMATFILTER", "&Filters...", "Shows only some of the values", ownRight},
    {34772, "FORMATPAGEBACKGROUND", "Page Back&ground...", "Changes the background of the pages", ownRight},
    {35106, "FORMATREPORT", "&Report...", "Changes how the report looks", ownRight},
    {34768, "FORMATSECTION", "&Section...", "Changes how the selected section looks", ownRight},
    {34914, "FORMATSORT", "S&orts...", "Sets the order of the values", ownRight},
    {34916, "FORMATVARIABLES", "&Variables...", "Shows and changes the formulas of the document", ownRight},
    {33098, "FORMULACANCEL", "&Cancel Formula", "Drops the changes of the formula", 0},
    {33250, "FORMULADEFINE", "&Define as Variable...", "Gives the formula a name", ownRight},
    {33096, "FORMULAEDIT", "&Edit Formula", "Changes the formula of the selected cell", ownRight},
    {33135, "FORMULAEDITOR", "Formula E&ditor...", "Shows the formula with all that it can use", ownRight},
    {33097, "FORMULAVALIDATE", "&Accept Formula", "Takes over the changes of the formula", 0},
    {39169, "FREEHANDEDIT", "Edit &Free-hand SQL...", "Changes SQL that was written by hand", 20},
    {39168, "FREEHANDUSE", "Use &Free-hand SQL", "Makes a data provider from SQL written by hand", 20},
    {32896, "INSERTREPORT", "Insert &Report", "Adds a report to the document", ownRight},
    {39171, "LOCALDATAEDIT", "Edit &Personal Data...", "Changes a data provider that reads a file", ownRight},
    {39170, "LOCALDATAUSE", "Use &Personal Data", "Makes a data provider that reads a file", ownRight},
    {38893, "LISTOFVALUES", "&Lists of Values...", "Shows the values that objects can have", ownRight},
    {39163, "LISTOFVALUESEDIT", "&Edit List of Values...", "Changes what a list of values asks for", ownRight},
    {39164, "LISTOFVALUESREFRESH", "&Refresh List of Values", "Brings a list of values up to date", ownRight},
    {39162, "LISTOFVALUESUSE", "&Use List of Values", "Chooses values from a list", ownRight},
    {39160, "QUERYEDIT", "&Edit Query...", "Changes the query of the data provider", 19},
    {39161, "QUERYEDITSQL", "Edit &SQL...", "Changes the SQL text of the data provider", 20},
    {39158, "QUERYUSE", "&Use Query", "Makes a data provider with a query", ownRight},
    {39159, "QUERYVIEW", "&View SQL", "Shows the SQL text of the data provider", 18},
    {37955, "SCRIPTEXECUTE", "&Run...", "Runs a script", ownRight},
    {37953, "SCRIPTEDIT", "&Edit...", "Changes a script", ownRight},
    {37950, "SCRIPTRECORD", "&Record", "Writes down what is done as a script", ownRight},
    {38119, "SCRIPTPAUSE", "&Pause Recording", "Leaves out what is done until recording goes on", ownRight},
    {38120, "SCRIPTSTOP", "&Stop Recording", "Ends the recorded script", ownRight},
    {37870, "SCRIPTUSERSCRIPT1", "User Script &1", "Runs the first script of the user", ownRight},
    {37869, "SCRIPTUSERSCRIPT2", "User Script &2", "Runs the second script of the user", ownRight},
    {37868, "SCRIPTUSERSCRIPT3", "User Script &3", "Runs the third script of the user", ownRight},
    {37867, "SCRIPTUSERSCRIPT4", "User Script &4", "Runs the fourth script of the user", ownRight},
    {37866, "SCRIPTUSERSCRIPT5", "User Script &5", "Runs the fifth script of the user", ownRight},
    {28700, "SCRIPTEXPORT", "E&xport...", "Writes a script into a file", ownRight},
    {38140, "SCRIPTEXPORTREPOSITORY", "Export to &Repository...", "Puts a script into the repository", 13},
    {38141, "SCRIPTEXPORTUSER", "Export to &Users...", "Sends a script to other users", 13},
    {37879, "SCRIPTIMPORT", "&Import...", "Takes a script from a file", ownRight},
    {39167, "STOREPROCEDIT", "Edit &Stored Procedure...", "Changes a data provider that calls a stored procedure", ownRight},
    {39166, "STOREPROCUSE", "Use &Stored Procedure", "Makes a data provider that calls a stored procedure", ownRight},
    {39897, "TOOLCONSOLE", "&Console...", "Shows what the scheduler is doing", ownRight},
    {38901, "TOOLDIMENSION", "&Hierarchies...", "Shows the ways from values to their details", ownRight},
    {36957, "TOOLLOGAS", "&Log in as...", "Goes on as another user", ownRight},
    {33205, "TOOLPASSWORD", "Change &Password...", "Changes the user's password", ownRight},
    {32961, "TOOLPREFERENCES", "&Options...", "Changes the settings of the program", ownRight},
    {38981, "TOOLUNIVERSES", "&Universes...", "Shows the universes that can be used", ownRight},
    {39165, "UDOUSE", "User &Objects...", "Shows the objects that the user has made", ownRight},
    {34849, "VIEWDISPLAY", "&Display...", "Sets what a report shows beside its rows", 0},
    {34833, "VIEWFULLRESULTS", "&All Rows", "Shows the report with all of its rows", 0},
    {34831, "VIEWFULLSCREEN", "&Full Screen", "Shows the report alone on the screen", 0},
    {34843, "VIEWGRIDLINES", "&Grid", "Shows the grid of the report", 0},
    {34827, "VIEWNORMALMODE", "&Normal", "Shows the report without its pages", 0},
    {34842, "VIEWOUTLINE", "&Outline", "Lets sections be folded up", 0},
    {34847, "VIEWPAGEDELIMITER", "Page &Borders", "Shows where pages end", 0},
    {34829, "VIEWPAGEMODE", "&Pages", "Shows the report by its pages", 0},
    {34835, "VIEWPARTIALRESULTS", "&Some Rows", "Shows the report with its first rows", 0},
    {34845, "VIEWSECTIONDELIMITER", "Section B&orders", "Shows where sections end", 0},
    {41218, "VIEWSTATUSBAR", "Status &Bar", "Shows or hides the status bar", 0},
    {34837, "VIEWSTRUCTURE", "S&tructure", "Shows what the report is made of", 0},
    {40839, "VIEWTOOLBARS", "&Toolbars...", "Shows and hides toolbars", 0},
    {34848, "VIEWZOOM", "&Zoom...", "Sets how large the report is shown", 0},
    {259, "WINARRANGE", "&Arrange", "Arranges the windows of the document", 0},
    {40882, "WINARRANGEALL", "Arrange A&ll", "Arranges all windows", 0},
    {57649, "WINARRANGEICONS", "Arrange &Icons", "Arranges the minimized windows", 0},
    {57650, "WINCASCADE", "&Cascade", "Puts the windows one behind the other", 0},
    {32982, "WINNEW", "&New Window", "Shows the document in another window", 0},
    {57651, "WINTILEHORIZONTALY", "Tile &Horizontally", "Puts the windows one above the other", 0},
    {57652, "WINTILEVERTICALY", "Tile &Vertically", "Puts the windows side by side", 0},
    // clang-format on
};

// The try block spans the whole function, so a runtime_error from saving ends as a line in the log
// and false, as the callers of executeCommand expect. Exceptions of other types pass through to
// the caller.
bool save(Application& application, Document& document) try {
    // Without windows nobody can be asked for a file name, so a document without a path is refused
    // before saving starts. One named Sales gives the line "Sales has no file yet. Save it under a
    // name first."
    if (document.Path().empty()) {
        application.log.Write(document.Name() + " has no file yet. Save it under a name first.");
        return false;
    }
    // The document goes back to the path that it already has. Saving under another name is
    // FILESAVEAS, which has no action here and is left to onCommand.
    application.documents.Save(document, document.Path());
    return true;
} catch (const std::runtime_error& error) {
    // The parameters are still alive in the handler of a function like this one, so the log can be
    // reached. Variables declared in the body would be gone.
    application.log.Write(error.what());
    return false;
}

// Carries out the action of a table row and passes on whether it was done. The document mustn't be
// null, since printing and saving dereference it. Only saving turns a runtime_error into a line in
// the log here; this function doesn't catch what the other actions throw.
bool run(Application& application, CommandAction action, const std::shared_ptr<Document>& document) {
    // The switch names each action and has no default, so that a compiler can warn when an action
    // is added to CommandAction but not here.
    switch (action) {
        case CommandAction::refresh: return refreshDocument(application, document);
        // The reference leads to the shared_ptr that executeCommand holds, not to an entry of the
        // list of documents, so the document stays alive until Close has returned. Closing has no
        // result to pass on, so it counts as done unless it throws.
        case CommandAction::close: application.documents.Close(document); return true;
        // FILEPRINT and FILEDEFAULTPRINT both end here and do the same without windows: all
        // reports of the document are printed, with no choice of pages or reports.
        case CommandAction::print: return printReports(application, *document, document->Reports());
        case CommandAction::save: return save(application, *document);
        // executeCommand sorts out rows without an action before it calls this, so the case only
        // keeps the switch complete and ends in the false below.
        case CommandAction::none: break;
    }
    return false;
}

}  // namespace

int CommandEntry::Right() const {
    // The row of 45145 holds ownRight, so its right is 45145. The row of 38930 names 19 and gives
    // 19, and that of 36770 holds 0, which lets everybody use it.
    return right == ownRight ? id : right;
}

// The span looks at the constant table itself. Nothing is copied, and the span and pointers into
// it stay valid as long as the program runs.
std::span<const CommandEntry> allCommands() {
    return entries;
}

// Goes through the rows one by one, as they aren't sorted by id. The result points into the
// constant table, so callers can keep it and mustn't delete it.
const CommandEntry* findCommand(int id) {
    const CommandEntry* found = std::ranges::find(entries, id, &CommandEntry::id);
    // The end of the table is no row and mustn't be read, so it becomes null, which callers have
    // to check. 36771 gives the row of FILESAVE, and 1 gives null.
    return found == std::end(entries) ? nullptr : found;
}

// The order of the checks decides which reason reaches the log: unknown id first, then a missing
// right, then a command that needs windows, and last a missing document.
bool executeCommand(Application& application, int id) {
    const CommandEntry* command = findCommand(id);
    if (!command) {
        application.log.Write("There is no command " + std::to_string(id) + '.');
        return false;
    }
    // The constant is a plain character pointer, and two of those can't be joined with +. As a
    // std::string it can stand in the messages below.
    std::string name = command->constant;
    // The right is checked before onCommand, so that a program with windows never gets a command
    // that the user may not use. A right of 0 ends the condition at once, without asking for a
    // right of that number: 36770 always passes, while 38932 needs right 5 to be usable.
    if (command->Right() && !application.rights.IsUsable(command->Right())) {
        application.log.Write("The command " + name + " isn't allowed.");
        return false;
    }
    // onCommand may be unset. When it returns true, the command counts as done and nothing else
    // happens. False means that it didn't take the command, and the row's own action follows, so a
    // handler that has done the work mustn't return false: after 36771 the document would be saved
    // a second time.
    if (application.onCommand && application.onCommand(id)) return true;
    // This comes before the question for a document, so that the log gives the real reason.
    // FILEOPEN without a handler is reported as needing windows, even when no document is open.
    if (command->action == CommandAction::none) {
        application.log.Write("The command " + name + " needs a program with windows.");
        return false;
    }
    // The local shared_ptr keeps the document alive throughout the action, even when that action
    // closes it. It is null when no document is active.
    if (std::shared_ptr<Document> document = application.documents.Active()) {
        return run(application, command->action, document);
    }
    // Only commands with an action of their own get here, such as FILESAVE while nothing is open.
    application.log.Write("The command " + name + " needs a document, and none is open.");
    return false;
}

}  // namespace reporting
