/*
 * Registers the commands for joins, tables, loops and contexts, together with the tests that say
 * when they are available, and opens the windows they lead to. Short tasks run in modal dialogs
 * that are gone after exec(). The browsers, the values of a table and the window of loops stay
 * open beside the structure: a QPointer remembers each, so that a second call brings the same
 * window to the front, and it turns null when the window closes. The commands start from the
 * selected tables or joins, and some take all tables if none is selected. The search for loops and
 * contexts first asks about missing cardinalities, then shows either a dialog or the reason why
 * there is nothing to do.
 */
#include "designeragent/windows/structure/structure_dialogs.h"

#include <algorithm>

#include "designeragent/joins/join_formula.h"
#include "designeragent/settings/designer_settings.h"
#include "designeragent/windows/catalogue/table_browser_dialog.h"
#include "designeragent/windows/designer_questions.h"
#include "designeragent/windows/joins/edit_join_dialog.h"
#include "designeragent/windows/joins/join_browser_dialog.h"
#include "designeragent/windows/loops/context_dialog.h"
#include "designeragent/windows/loops/detect_contexts_dialog.h"
#include "designeragent/windows/loops/loop_alias_dialog.h"
#include "designeragent/windows/loops/loop_resolution_dialog.h"
#include "designeragent/windows/strategies/candidate_browser_dialog.h"
#include "designeragent/windows/structure/structure_pane.h"
#include "designeragent/windows/tables/row_count_dialog.h"
#include "designeragent/windows/tables/table_rename_dialog.h"
#include "designeragent/windows/tables/view_values_dialog.h"
#include "designeragent/windows/universe_windows.h"
#include "reporting/universe/context_proposals.h"
#include "reporting/universe/key_joins.h"
#include "reporting/universe/open_loops.h"

using namespace reporting;

static void bringToFront(QWidget& window) {
    window.show();
    window.raise();
    window.activateWindow();
}

// Brings a window to the front. If it isn't open yet, it first asks the database for its content.
template <class Dialog, class... Arguments>
static void openWindow(QPointer<Dialog>& window, Arguments&&... arguments) {
    // The arguments count only for a new window, as one that is open keeps its content. If Load()
    // fails, the new window is deleted and the pointer stays null, so the next call tries again.
    if (!window) {
        auto opened = std::make_unique<Dialog>(std::forward<Arguments>(arguments)...);
        if (!opened->Load()) return;
        window = opened.release();
        // From here on the window deletes itself when it is closed. Until then the unique_ptr
        // owned it.
        window->setAttribute(Qt::WA_DeleteOnClose);
    }
    bringToFront(*window);
}

StructureDialogs::StructureDialogs(UniverseWindows& ofUniverse) : universe(ofUniverse) {
    AddCommands();
    AddTableCommands();
    AddLoopCommands();
}

// Windows that are still open refer to the universe and have no other owner here. Those already
// closed have left null pointers, which delete ignores.
StructureDialogs::~StructureDialogs() {
    for (const auto& [table, window] : values) delete window;
    delete loops;
    delete tableBrowser;
    delete candidateBrowser;
    delete joinBrowser;
}

void StructureDialogs::AddCommands() {
    auto hasTables = [this] { return universe.Document().Universe().Tables().Count() > 0; };
    universe.commands.AddWhen(DesignerCommand::newJoin, hasTables, [this] { NewJoinDialog()->exec(); });
    universe.commands.AddWhen(DesignerCommand::showJoinBrowser, hasTables, [this] { ShowJoinBrowser(); });
}

std::vector<ElementId> StructureDialogs::SelectedTables() const {
    std::vector<ElementId> tables;
    for (ElementReference element : universe.Document().Universe().Selected()) {
        if (element.kind == ElementKind::table) tables.push_back(element.id);
    }
    return tables;
}

std::vector<ElementId> StructureDialogs::SelectedOrAllTables() const {
    std::vector<ElementId> tables = SelectedTables();
    if (tables.empty()) {
        for (const Table* table : universe.Document().Universe().Tables()) tables.push_back(table->Id());
    }
    return tables;
}

// ---- Joins

bool StructureDialogs::IsLeftOf(ElementId table, ElementId other) const {
    // Positions are known only in the drawing, so without an open structure pane, or for a table
    // that isn't drawn, the answer is false. Tables with the same x are compared by y: (10, 50)
    // comes before (10, 80), and both come before (20, 0).
    StructurePane* pane = universe.Structure();
    const TableShape* one = pane ? pane->Canvas().Drawing().FindTable(table) : nullptr;
    const TableShape* two = pane ? pane->Canvas().Drawing().FindTable(other) : nullptr;
    return one && two && std::pair(one->x, one->y) < std::pair(two->x, two->y);
}

std::unique_ptr<QDialog> StructureDialogs::NewJoinDialog() const {
    std::vector<ElementId> tables = SelectedTables();
    // A join has two ends, so three or more selected tables don't tell which are meant, and none
    // is proposed. The resizing then fills the places that are left with default ids, so that both
    // elements can be read below.
    if (tables.size() > 2) tables.clear();
    tables.resize(2);
    // The table that is farther left in the drawing becomes the first end.
    if (IsLeftOf(tables[1], tables[0])) std::swap(tables[0], tables[1]);
    const UniverseDocument& document = universe.Document();
    std::size_t comparison = universe.Frame().Settings().defaultJoinOperator;
    JoinEdit edit(document.Universe(), document.databaseCan, comparison, tables[0], tables[1]);
    return std::make_unique<EditJoinDialog>(universe, edit);
}

// The join must exist, as the result of Find is used without a test. EditJoin checks this first.
std::unique_ptr<QDialog> StructureDialogs::JoinDialog(ElementId id) const {
    const UniverseDocument& document = universe.Document();
    const Join& join = *document.Universe().Joins().Find(id);
    // The ends are turned if the second one lies farther left, so that their order follows the
    // drawing as in NewJoinDialog.
    bool isTurned = IsLeftOf(join->ends[1].table, join->ends[0].table);
    std::size_t comparison = universe.Frame().Settings().defaultJoinOperator;
    JoinEdit edit(document.Universe(), document.databaseCan, comparison, join, isTurned);
    return std::make_unique<EditJoinDialog>(universe, edit);
}

void StructureDialogs::EditJoin(ElementId id) {
    if (universe.Document().Universe().Joins().Find(id)) JoinDialog(id)->exec();
}

void StructureDialogs::ShowJoinBrowser() {
    universe.commands.Execute(DesignerCommand::showStructure);
    delete joinBrowser;  // it may be about other tables
    openWindow(joinBrowser, universe, SelectedOrAllTables());
}

// ---- Tables

void StructureDialogs::AddTableCommands() {
    using enum DesignerCommand;
    universe.commands.Add(showTableBrowser, [this] { ShowTableBrowser(); });
    universe.commands.AddWhen(
        showCandidateBrowser,
        [this] { return !universe.Document().Universe().Definition().objectStrategy.empty(); },
        [this] { ShowCandidateBrowser(); });
    universe.commands.AddWhen(
        duplicateTables, [this] { return !SelectedTables().empty(); }, [this] { DuplicateTables(); });
    // The test for an empty selection is needed, as all_of is true for an empty list.
    universe.commands.AddWhen(
        renameTables,
        [this] { return !SelectedTables().empty() && std::ranges::all_of(SelectedTables(), isOwnElement); },
        [this] { RenameDialog()->exec(); });
    universe.commands.AddWhen(
        countRows, [this] { return universe.Document().Universe().Tables().Count() > 0; },
        [this] { CountRows(); });
    // ShowValuesOfSelected takes the first selected table without a test and relies on this
    // condition.
    universe.commands.AddWhen(
        showValues,
        [this] { return SelectedTables().size() == 1 && rightToSeeValues() == RightLevel::usable; },
        [this] { ShowValuesOfSelected(); });
}

void StructureDialogs::ShowTableBrowser() {
    universe.commands.Execute(DesignerCommand::showStructure);
    openWindow(tableBrowser, universe);
}

void StructureDialogs::ShowCandidateBrowser() {
    openWindow(candidateBrowser, universe);
}

// All names are asked for before anything changes, and the aliases are then added in a single Run.
// Stopping at any question therefore leaves the universe as it was, while a table that is skipped
// is just left out.
void StructureDialogs::DuplicateTables() {
    std::vector<ElementId> tables = SelectedTables();
    std::map<ElementId, std::string> aliases;
    for (ElementId table : tables) {
        const UniverseDocument& document = universe.Document();
        QString name = QString::fromStdString((*document.Universe().Tables().Find(table))->name);
        // The last argument tells whether more tables follow. For three tables it is true, true
        // and false.
        AliasAnswer answer = universe.Frame().Ask().AskForAlias(document, name, table != tables.back());
        if (answer.choice == AliasAnswer::Choice::stop) return;
        if (answer.choice == AliasAnswer::Choice::insert) aliases[table] = answer.alias;
    }
    universe.Document().Run("Duplicate", [&](Universe& changed) { addAliases(changed, aliases); });
    if (universe.Structure()) universe.Structure()->Canvas().ShowSelection();
}

std::unique_ptr<QDialog> StructureDialogs::RenameDialog() const {
    return std::make_unique<TableRenameDialog>(universe, SelectedTables());
}

std::unique_ptr<QDialog> StructureDialogs::CountDialog() const {
    return std::make_unique<RowCountDialog>(universe, SelectedOrAllTables());
}

void StructureDialogs::CountRows() {
    QString question = "No table is selected. Count the rows of all tables?";
    // The question comes only if nothing is selected. CountDialog reads the selection again and
    // then takes all tables.
    if (SelectedTables().empty() && !universe.Frame().Ask().Confirm(question, "All Tables")) return;
    CountDialog()->exec();
}

void StructureDialogs::ShowValuesOfSelected() {
    ElementId table = SelectedTables().front();
    const Universe& present = universe.Document().Universe();
    StructurePane* pane = universe.Structure();
    std::optional<ColumnReference> row = pane ? pane->Canvas().PressedColumn() : std::nullopt;
    // The last press may have been on another table, or on no column at all. Then the name stays
    // empty.
    bool isColumn = row && row->table == table;
    ShowValues(table, isColumn
                          ? present.ColumnsOf(*present.Tables().Find(table))[std::size_t(row->column)].name
                          : "");
}

// There is one window for each table. The first call for a table adds an empty entry to the map,
// and openWindow fills it with a window that gets the column when it is built. A window that is
// already open is told the column here, and openWindow then only brings it to the front.
void StructureDialogs::ShowValues(ElementId table, const std::string& column) {
    if (QPointer<ViewValuesDialog>& window = values[table]) window->Show(column);
    openWindow(values[table], universe, table, column);
}

// ---- Loops and contexts

void StructureDialogs::AddLoopCommands() {
    using enum DesignerCommand;
    auto hasJoins = [this] { return universe.Document().Universe().Joins().Count() > 0; };
    // The window of loops has buttons for these.
    auto mayStart = [this, hasJoins] { return !loops && hasJoins(); };
    universe.commands.AddWhen(newContext, mayStart, [this] { NewContextDialog()->exec(); });
    universe.commands.AddWhen(detectLoops, mayStart, [this] { DetectLoops(); });
    // The question comes before the search, because the proposals depend on the cardinalities.
    universe.commands.AddWhen(detectContexts, mayStart, [this] {
        if (ConfirmMissingCardinalities()) DetectContexts();
    });
    universe.commands.AddWhen(showLoops, hasJoins, [this] { ShowLoops(); });
}

// Asks about joins without a cardinality. They are selected if the user doesn't go on.
bool StructureDialogs::ConfirmMissingCardinalities() const {
    Selection missing;
    for (const Join* join : universe.Document().Universe().Joins()) {
        // Joins that don't connect tables are passed over, so a missing cardinality there raises
        // no question.
        if (connectsTables(**join) && (*join)->cardinality == Cardinality::unknown)
            missing.insert({ElementKind::join, join->Id()});
    }
    const QString question =
        "Some joins have no cardinality, which is needed to find what ends a loop. Structure > Detect "
        "Cardinalities asks the database for it, and a double-click on a join lets you choose it. Go on "
        "without?";
    // If nothing is missing, the user isn't asked.
    if (missing.empty() || universe.Frame().Ask().Confirm(question, "Go On")) return true;
    universe.SelectInStructure(std::move(missing));
    return false;
}

std::unique_ptr<QDialog> StructureDialogs::NewContextDialog() const {
    const Universe& present = universe.Document().Universe();
    const std::optional<ElementReference> edited = elementToEdit(present);
    const bool showsContext = edited && edited->kind == ElementKind::context;  // one was just made
    // The selected joins become the start of the new context. The set stays empty while a context
    // is being shown, as the selection then belongs to that one.
    std::set<ElementId> joins;
    for (ElementReference element : present.Selected()) {
        if (element.kind == ElementKind::join && !showsContext) joins.insert(element.id);
    }
    return std::make_unique<ContextDialog>(universe, ContextEdit(present, joins));
}

void StructureDialogs::EditContext(ElementId id) {
    const Universe& present = universe.Document().Universe();
    const Context* context = present.Contexts().Find(id);
    // The context may be gone by now, in which case nothing opens.
    if (context) ContextDialog(universe, ContextEdit(present, *context)).exec();
}

static const QString noLoopMatters =
    "No loop has to be ended: questions take the nearest way between tables, and there is only one, or "
    "aliases or contexts tell them apart.";

static bool haveAlias(const std::vector<OpenLoop>& loops) {
    return std::ranges::any_of(loops, [](const OpenLoop& loop) { return !loop.aliases.empty(); });
}

void StructureDialogs::ExplainMissingProposals() const {
    // The reasons are set from the weakest to the strongest, and a later one replaces those before
    // it. Without open loops the last text wins. With open loops, a possible alias wins over the
    // hint about contexts.
    const std::vector<OpenLoop> open = findOpenLoops(universe.Document().Universe());
    QString reason =
        "The contexts of the universe hold the loops that are left. Structure > Show Loops goes through "
        "them.";
    if (haveAlias(open))
        reason = "Aliases end loops that are left. Choose Structure > Aliases for Loops first.";
    if (open.empty()) reason = noLoopMatters;
    universe.Frame().Ask().ShowResult(reason);
}

// The dialog would have nothing to show without proposals, so the user is told the reason instead.
void StructureDialogs::DetectContexts() {
    if (proposeContexts(universe.Document().Universe()).empty()) {
        ExplainMissingProposals();
    } else {
        DetectContextsDialog(universe).exec();
    }
}

void StructureDialogs::DetectLoops() {
    if (!ConfirmMissingCardinalities()) return;
    const std::vector<OpenLoop> open = findOpenLoops(universe.Document().Universe());
    // One loop with a possible alias is enough for the dialog: of three open loops, two may have
    // none. If no loop has one, the message sends the user to the contexts.
    if (open.empty()) {
        universe.Frame().Ask().ShowResult(noLoopMatters);
    } else if (!haveAlias(open)) {
        universe.Frame().Ask().ShowResult(
            "No alias is missing, but contexts: choose Structure > Contexts for Loops.");
    } else {
        LoopAliasDialog(universe).exec();
    }
}

void StructureDialogs::ShowLists() {
    // This has to come first, as the structure pane is used without a test in the next line and
    // can be null while it isn't open.
    universe.commands.Execute(DesignerCommand::showStructure);
    CommandTarget& structure = universe.Structure()->commands;
    // The command switches the lists on or off, so it runs only while they are hidden. Otherwise
    // this call would hide them.
    if (!structure.StateOf(DesignerCommand::showStructureLists).isChecked)
        structure.Execute(DesignerCommand::showStructureLists);
}

bool StructureDialogs::AreLoopsShown() const {
    // The pointer turns null when the window deletes itself on closing, so no flag has to be kept.
    return loops;
}

void StructureDialogs::ShowLoops() {
    // The questions and the search are only for a new window. One that is open comes to the front
    // even if no loop is left.
    if (!loops && !ConfirmMissingCardinalities()) return;
    if (!loops && findOpenLoops(universe.Document().Universe()).empty()) {
        universe.Frame().Ask().ShowResult(noLoopMatters);
        return;
    }
    universe.commands.Execute(DesignerCommand::showStructure);
    if (!loops) {
        // While this window is open, the commands for a new context and for detecting loops and
        // contexts are unavailable, as their test looks at this pointer.
        loops = new LoopResolutionDialog(universe);
        loops->setAttribute(Qt::WA_DeleteOnClose);
    }
    bringToFront(*loops);
}
