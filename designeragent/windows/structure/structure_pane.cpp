/*
 * Connects the structure's canvases and lists with the commands, dialogs and status line of the
 * universe's windows. Canvases and lists can be added later, so each is connected when the views
 * announce it. Changes to the universe are made in document.Run under a name, and the document
 * reports changes back to DocumentChanged, which updates the canvases. A link drawn with the mouse
 * takes the longest way: JoinColumns or AddColumn works out the columns, may ask the user and the
 * database, and only then changes the universe.
 */
#include "designeragent/windows/structure/structure_pane.h"

#include <QKeyEvent>
#include <QListView>
#include <QVBoxLayout>
#include <algorithm>

#include "designeragent/find/match_text.h"
#include "designeragent/joins/join_edit.h"
#include "designeragent/joins/join_formula.h"
#include "designeragent/structure/drawing_changes.h"
#include "designeragent/structure/structure_search.h"
#include "designeragent/windows/database_question.h"
#include "designeragent/windows/designer_questions.h"
#include "designeragent/windows/joins/edit_join_dialog.h"
#include "designeragent/windows/structure/structure_drag.h"
#include "designeragent/windows/structure/structure_list_area.h"
#include "designeragent/windows/universe_windows.h"
#include "reporting/application/progress.h"
#include "reporting/databases/cardinality_detector.h"
#include "reporting/universe/join_text.h"
#include "reporting/universe/sql_tables.h"

using reporting::ElementKind;
using reporting::ElementReference;

StructurePane::StructurePane(UniverseWindows& ofUniverse)
    : DesignerPane(ofUniverse),
      document(ofUniverse.Document()),
      views(new StructureViews(document, ofUniverse.Frame().Settings())),
      editing(ofUniverse, *views),
      subscription(document.Listen([this](DocumentChange change) { DocumentChanged(change); })) {
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    // Adding the views to the layout also makes this pane their parent, which then owns them.
    layout->addWidget(views);
    setFocusProxy(&views->Canvas());
    connect(views, &StructureViews::canvasAdded, this, &StructurePane::AddCanvas);
    connect(views, &StructureViews::listsAdded, this, &StructurePane::AddLists);
    connect(&ofUniverse, &UniverseWindows::optionsChanged, views, &StructureViews::ReloadDrawing);
    // Follows the connections, so that canvases and lists added while restoring reach AddCanvas
    // and AddLists.
    views->RestoreLayout();
    AddCommands();
    AddViewCommands();
    AddListCommands();
    editing.AddCommands(commands);
}

void StructurePane::DocumentChanged(DocumentChange change) {
    // New contents rebuild the drawing, while a changed selection only notifies the canvases.
    if (change == DocumentChange::contents) views->ReloadDrawing();
    if (change == DocumentChange::selection) {
        for (StructureCanvas* canvas : views->Canvases()) canvas->SelectionChanged();
    }
    // A pane behind another leaves the formula alone; SetActive brings it up to date when this
    // pane comes to the front again.
    if (isInFront && change != DocumentChange::file) showJoinFormula(document);
}

void StructurePane::AddCanvas(StructureCanvas* canvas) {
    canvas->setAccessibleName("Structure");
    new StructureDrag(universe, *canvas, editing);
    connect(canvas, &StructureCanvas::mouseMoved, this, [this](DrawingPoint place) {
        universe.Frame().Progress().ShowMouse(reporting::Progress::Point{place.x, place.y});
    });
    connect(canvas, &StructureCanvas::mouseLeft, this,
            [this] { universe.Frame().Progress().ShowMouse(std::nullopt); });
    connect(canvas, &StructureCanvas::menuRequested, this,
            [this](const QPoint& place) { universe.Frame().ShowMenu(CommandsForSelection(), place); });
    // A link that ends on a join adds a column to that join, and one between two columns makes a
    // new join. Both run inside Attempt, as JoinColumns throws if the join exists already.
    connect(canvas, &StructureCanvas::linkDrawn, this, [this](const DrawnLink& link) {
        universe.Frame().Attempt([&] {
            if (link.join)
                AddColumn(link);
            else
                JoinColumns(link);
        });
    });
    connect(canvas, &StructureCanvas::emptySpotActivated, this,
            [this] { universe.Frame().Execute(DesignerCommand::showTableBrowser); });
    connect(canvas, &StructureCanvas::deletionRequested, this,
            [this] { universe.Frame().Execute(DesignerCommand::clear); });
    // On a table, activation moves on to its next choice of columns. In the lists the same signal
    // goes straight to Open, which renames the table instead.
    connect(canvas, &StructureCanvas::elementActivated, this, [this](ElementReference element) {
        universe.Frame().Attempt([&] {
            if (element.kind == ElementKind::table)
                ShowOtherColumns({element});
            else
                Open(element);
        });
    });
    connect(canvas, &StructureCanvas::failed, this,
            [this](const QString& reason) { universe.Frame().Ask().ShowMessage(reason); });
    connect(canvas, &StructureCanvas::caretMoved, this, &StructurePane::ShowCaretPlace);
}

std::vector<DesignerCommand> StructurePane::CommandsForSelection() const {
    using enum DesignerCommand;
    // While the caret is in the text of a note, only the commands for editing text make sense.
    if (views->Canvas().Caret().Text()) return {cut, copy, clear, paste};
    auto isSelected = [this](ElementKind kind) {
        return std::ranges::any_of(document.Universe().Selected(),
                                   [kind](ElementReference element) { return element.kind == kind; });
    };
    std::vector<DesignerCommand> shown;
    // This assigns and the following lines append, so it has to stay first. With a join and a
    // table both selected, the menu begins with the commands of both.
    if (isSelected(ElementKind::join)) shown = {editItem, detectCardinalities};
    if (isSelected(ElementKind::table)) shown.insert(shown.end(), {renameTables, duplicateTables});
    shown.insert(shown.end(), {showTableBrowser, showCandidateBrowser, newJoin, newContext, none});
    shown.insert(shown.end(), {cut, copy, paste, clear, selectAll, none});
    shown.insert(shown.end(), {showValues, selectItemsOfTables, countRows, showColumns, arrangeTables, none});
    shown.insert(shown.end(), {showGrid, showPageBreaks, graphicsOptions, none, zoomIn, zoomOut});
    return shown;
}

void StructurePane::AddLists(StructureListArea* lists) {
    // Queued, so that the list has handled its event before the message opens.
    connect(
        lists, &StructureListArea::failed, this,
        [this](const QString& reason) { universe.Frame().Ask().ShowMessage(reason); }, Qt::QueuedConnection);
    connect(lists, &StructureListArea::elementActivated, this, &StructurePane::Open);
    connect(lists, &StructureListArea::elementChosen, this, [this](ElementReference element) {
        // An element without a place in the drawing gives no box, and the view then stays where it
        // is.
        if (std::optional<DrawingBox> box = Canvas().Drawing().BoxAround({element})) Canvas().Show(*box);
        if (element.kind != ElementKind::context) return;
        Canvas().ShowSelection();  // its joins
        // One star opens the result of Find and the other reaches the context itself, so the
        // chosen context must still be in the universe.
        const std::string& description = (*document.Universe().Contexts().Find(element.id))->description;
        universe.Frame().ShowStatus(QString::fromStdString(description));
    });
    connect(lists, &StructureListArea::menuRequested, this, [this](ElementKind kind, const QPoint& place) {
        using enum DesignerCommand;
        // The commands for tables and joins are appended to these.
        std::vector<DesignerCommand> shown{clear, cut, copy, none};
        if (kind == ElementKind::table)
            shown.insert(shown.end(), {duplicateTables, renameTables, none, listTablesOfJoins});
        if (kind == ElementKind::join)
            shown.insert(shown.end(), {newJoin, editItem, detectCardinalities, none, listJoinsOfTables,
                                       listJoinsOfContexts});
        // Replaces the list instead of extending it, so contexts are not offered cut and copy.
        if (kind == ElementKind::context) shown = {clear, none, newContext, editItem, none};
        shown.push_back(showStructureLists);
        universe.Frame().ShowMenu(shown, place);
    });
}

// F6 moves the focus from the drawing to the lists or to the second view, and from there to the classes.
void StructurePane::keyPressEvent(QKeyEvent* event) {
    if (event->key() != Qt::Key_F6) return DesignerPane::keyPressEvent(event);
    std::vector<StructureCanvas*> canvases = views->Canvases();
    // The way starts at the last canvas. From there it leads to the lists if they are shown,
    // otherwise to the first canvas if the view is split. With the focus anywhere else in the
    // pane, the key leaves for the universe's own window.
    if (views->Lists() && canvases.back()->hasFocus()) {
        views->Lists()->ViewOf(ElementKind::table).setFocus();
    } else if (views->IsSplit() && canvases.back()->hasFocus()) {
        canvases.front()->setFocus();
    } else {
        universe.Show();
    }
}

void StructurePane::SetActive(bool isActive) {
    isInFront = isActive;
    if (isActive) showJoinFormula(document);
    // Leaving clears the status line, which would otherwise go on showing the caret's place beside
    // another pane.
    if (isActive)
        ShowCaretPlace();
    else
        universe.Frame().ShowStatus("");
}

void StructurePane::ShowCaretPlace() {
    int unit = int(universe.Frame().Settings().gridUnit);
    const StructureCaret& caret = Canvas().Caret();
    // Places are shown in grid units and not in units of the drawing: a caret at 30, 12 with a
    // unit of 12 reads "2, 1".
    QString place = QString("%1, %2").arg(caret.Place().x / unit).arg(caret.Place().y / unit);
    universe.Frame().ShowStatus(caret.IsShown() ? place : "");
    universe.Frame().UpdateCommands();
}

// Tables go through the rename command, which is not passed the element, whereas joins and
// contexts are opened by their id. Notes match none of the three and nothing happens.
void StructurePane::Open(ElementReference element) {
    if (element.kind == ElementKind::table) universe.Frame().Execute(DesignerCommand::renameTables);
    if (element.kind == ElementKind::join) universe.Dialogs().EditJoin(element.id);
    if (element.kind == ElementKind::context) universe.Dialogs().EditContext(element.id);
}

// Asks the database for the cardinality of a new join if that option is set. If that fails, the join keeps
// its own.
reporting::Cardinality StructurePane::CardinalityOf(const reporting::JoinValues& join) {
    // Starts as the join's own value and is replaced only when the detector has returned, so it
    // also holds if the option is off or the question fails.
    reporting::Cardinality found = join.cardinality;
    auto detect = [&](const reporting::Universe& present, reporting::Connection& connection) {
        found = reporting::CardinalityDetector(present, connection).DetectWithJoinsBeside(join);
    };
    if (universe.Frame().Settings().detectsCardinalities)
        tryToAskDatabase(universe, "Detecting the cardinality...", detect);
    return found;
}

void StructurePane::JoinColumns(const DrawnLink& link) {
    const DesignerSettings& settings = universe.Frame().Settings();
    // The reference holds the table's id and the column's position in ColumnsOf. The position must
    // come from a drawing that matches the present universe.
    auto nameOf = [this](ColumnReference column) {
        const reporting::Universe& present = document.Universe();
        const reporting::Table& table = *present.Tables().Find(column.table);
        return reporting::nameInSql(present, *table,
                                    present.ColumnsOf(table)[std::size_t(column.column)].name);
    };
    // Without a join, the link must have both ends, as both are used here without a test.
    std::string text = nameOf(*link.from) + '=' + nameOf(*link.to);
    // Compared before the user or the database is asked anything, so that a duplicate ends at
    // once.
    if (reporting::findJoin(document.Universe(), text))
        throw reporting::UniverseError("The join " + text + " exists already.");
    const QString question =
        QString::fromStdString(text) +
        " keeps only rows in which both are equal. To join the table with itself, insert it again first. "
        "Keep only these rows?";
    // Both columns in one table make a condition within each row and not a link between two rows.
    // The user has to confirm that, and otherwise nothing is changed.
    if (link.from->table == link.to->table && !universe.Frame().Ask().Confirm(question, "Keep Only These"))
        return;
    reporting::JoinValues join = reporting::makeJoin(document.Universe(), text);
    // The database is asked before document.Run, so a slow or failed query does not happen in the
    // middle of a change.
    join.cardinality = CardinalityOf(join);
    document.Run("New Join", [&](reporting::Universe& changed) {
        reporting::ElementId added = changed.Joins().Add(join).Id();
        // Without automatic sides, the join keeps the sides from which the user drew it. This
        // needs the id, so the join is added first.
        if (!settings.hasAutomaticJoinSides) chooseSides(Canvas().Drawing(), changed, added, link.leavesLeft);
        changed.Select({{ElementKind::join, added}});
    });
}

void StructurePane::AddColumn(const DrawnLink& link) {
    // Only one end of the link is a column, since the other lies on the join. Which one depends on
    // the direction in which it was drawn.
    ColumnReference added = link.from ? *link.from : *link.to;
    const reporting::Universe& present = document.Universe();
    // The join is edited in this object, and the universe changes only when Store is called.
    JoinEdit edit(present, document.databaseCan, universe.Frame().Settings().defaultJoinOperator,
                  *present.Joins().Find(link.join), false);
    // Anything but the left table is taken for the right one, so the column has to belong to a
    // table of the join. If both sides are the same table, the left one is chosen.
    std::size_t side = edit[JoinEdit::left].table == added.table ? JoinEdit::left : JoinEdit::right;
    // A reference into the edit, valid for comparing only until ChooseColumns changes that side.
    const std::vector<std::string>& known = edit[side].columns;
    std::vector<std::string> columns;
    for (const reporting::TableColumn& column : present.ColumnsOf(*present.Tables().Find(added.table))) {
        // An empty name is pushed for each column that is not wanted, so the size is also the
        // position of the current one. With columns id, name, city, a known id and added position
        // 2, the list becomes id, "", city, and erasing leaves id, city in the table's order.
        bool isAdded = int(columns.size()) == added.column;
        columns.push_back(isAdded || std::ranges::count(known, column.name) ? column.name : "");
    }
    std::erase(columns, "");
    // Nothing is left to do if the column was already part of the join and the order is the same.
    if (columns == known) return;
    edit.ChooseColumns(side, columns);
    // Nothing has reached the document yet, so a refusal leaves the join as it was.
    if (!agreesToReplaceText(universe, edit)) return;
    // Asked only now, because the added column can change how many rows match.
    edit.TakeCardinality(CardinalityOf(edit.CheckedValues()));
    document.Run("Add Column to Join", [&](reporting::Universe& changed) {
        edit.Store(changed);
        changed.Select({{ElementKind::join, link.join}});
    });
}

// ---- Commands

void StructurePane::AddCommands() {
    using enum DesignerCommand;
    // The new places are worked out from the drawing of the current canvas. Afterwards every
    // canvas returns to the beginning, as the tables may have moved out of its view.
    commands.Add(arrangeTables, [this] {
        document.Run("Arrange Tables",
                     [this](reporting::Universe& changed) { arrangeAnew(Canvas().Drawing(), changed); });
        for (StructureCanvas* canvas : views->Canvases()) canvas->ShowBeginning();
    });
    // Forwards to the command of the universe's windows, both for running it and for whether it is
    // enabled.
    commands.AddWhen(
        renameItem, [this] { return universe.commands.StateOf(renameTables).isEnabled; },
        [this] { universe.commands.Execute(renameTables); });
    commands.Add(showColumns, [this] { ShowOtherColumns(document.Universe().Selected()); });
    const DesignerSettings& settings = universe.Frame().Settings();
    // The search object lives as long as the command and is the same one at each call. It is held
    // by a shared pointer, so the lambda can be copied. Settings are captured by reference, so
    // later changes to them count.
    commands.AddWhen(
        findNext, [&settings] { return !settings.findHistory.empty(); },
        [this, &settings, search = std::make_shared<StructureSearch>(document.Universe())] {
            // The history has a first entry only if the condition above holds, so this must not
            // run while the command is disabled.
            const std::string& text = settings.findHistory.front();
            auto found = search->FindNext(text, settings);
            if (!found)
                throw reporting::UniverseError(
                    textOfNothingFound({text, settings.matchesCase, settings.matchesWord}, "the structure"));
            // Selected first, since ShowSelection moves the view to whatever is selected.
            document.Select({*found});
            Canvas().ShowSelection();
        });
}

void StructurePane::AddViewCommands() {
    using enum DesignerCommand;
    // The zoom index runs from 0 to largestZoom, and the two commands are disabled at the ends of
    // that range.
    commands.AddWhen(
        zoomIn, [this] { return Canvas().ZoomIndex() < DrawingView::largestZoom; },
        [this] { Canvas().ZoomBy(1); });
    commands.AddWhen(
        zoomOut, [this] { return Canvas().ZoomIndex() > 0; }, [this] { Canvas().ZoomBy(-1); });
    commands.Add(
        showStructureLists, [this] { views->ShowLists(!views->Lists()); },
        [this] { return CommandState{.isChecked = views->Lists() != nullptr}; });
    commands.Add(
        splitStructure, [this] { views->Split(!views->IsSplit()); },
        [this] { return CommandState{.isChecked = views->IsSplit()}; });
    // Takes a pointer to one of the canvas's flags. Each canvas has its own, so in a split view
    // the command switches only the current one, and the check mark tells the state of that
    // canvas.
    auto addSwitch = [this](DesignerCommand command, bool StructureCanvas::*shown) {
        commands.Add(
            command,
            [this, shown] {
                Canvas().*shown = !(Canvas().*shown);
                Canvas().Repaint();
            },
            [this, shown] { return CommandState{.isChecked = Canvas().*shown}; });
    };
    addSwitch(showGrid, &StructureCanvas::isGridShown);
    addSwitch(showPageBreaks, &StructureCanvas::arePageBreaksShown);
}

void StructurePane::AddListCommands() {
    using enum DesignerCommand;
    // Uses the result of elementToEdit without a test, relying on the state below, which disables
    // the command when there is no such element.
    commands.Add(
        editItem, [this] { Open(*elementToEdit(document.Universe())); },
        [this] {
            std::optional<ElementReference> element = elementToEdit(document.Universe());
            if (!element) return CommandState{.isEnabled = false};
            return CommandState{.menuText = element->kind == ElementKind::join ? "Join Propertie&s..."
                                                                               : "Context Propertie&s..."};
        });
    auto addLink = [this](DesignerCommand command, ListLink link) {
        // Answers false while the lists are hidden, so the state can be asked at any time. Running
        // the command does need the lists, which is why it is disabled without them.
        auto isOn = [this, link] { return views->Lists() && views->Lists()->Lists().IsOn(link); };
        commands.Add(
            command, [this, link, isOn] { views->Lists()->Switch(link, !isOn()); },
            [this, isOn] {
                return CommandState{.isEnabled = views->Lists() != nullptr, .isChecked = isOn()};
            });
    };
    addLink(listJoinsOfTables, ListLink::joinsOfTables);
    addLink(listJoinsOfContexts, ListLink::joinsOfContexts);
    addLink(listTablesOfJoins, ListLink::tablesOfJoins);
}

// Shows the next choice of columns for the tables among the elements, or for all tables if there are none.
void StructurePane::ShowOtherColumns(const reporting::Selection& elements) {
    bool isAll = std::ranges::none_of(
        elements, [](ElementReference element) { return element.kind == ElementKind::table; });
    std::vector<reporting::ElementId> tables;
    for (const TableShape& table : Canvas().Drawing().Tables())
        if (isAll || elements.contains({ElementKind::table, table.id})) tables.push_back(table.id);
    // Also guards the call of front() below, which needs at least one table.
    if (tables.empty()) return;
    constexpr int choices = 3;
    // The first table decides for all of them, so a mixed selection becomes uniform. The choices
    // go 0, 1, 2 and back to 0: if the first table is at 2 and the second at 1, both change to 0.
    const int former = int((*document.Universe().Tables().Find(tables.front()))->rows);
    const auto shown = static_cast<reporting::TableRows>((former + 1) % choices);
    document.Run("Show Columns", [&](reporting::Universe& changed) {
        for (reporting::ElementId table : tables)
            changed.Tables().Modify(table, [&](reporting::TableValues& values) { values.rows = shown; });
    });
}
