/*
 * Joins the structure canvas to its document and to the commands of the window. Signals of the
 * canvas and commands end in changes made through document.Run or in a new selection, and the
 * document's notifications bring the result back to the canvas. The edit commands serve two cases:
 * while the caret has a text they act on that text, otherwise on the selected elements. Positions
 * in the drawing are divided by the grid unit before they reach the status line or a pasted block.
 */
#include "designeragent/windows/structure_pane.h"

#include <QVBoxLayout>
#include <algorithm>

#include "designeragent/joins/join_formula.h"
#include "designeragent/structure/deletion.h"
#include "designeragent/structure/structure_search.h"
#include "designeragent/windows/designer_questions.h"
#include "designeragent/windows/element_clipboard.h"
#include "designeragent/windows/universe_windows.h"
#include "outside/mavik/universe/element_block.h"
#include "outside/mavik/universe/join_text.h"
#include "outside/mavik/universe/paste.h"
#include "outside/mavik/universe/sql_text.h"

using mavik::ElementKind;
using mavik::ElementReference;

StructurePane::StructurePane(UniverseWindows& ofUniverse)
    : DesignerPane(ofUniverse),
      document(ofUniverse.Document()),
      canvas(new StructureCanvas(document, ofUniverse.Frame().Settings())),
      subscription(document.Listen([this](DocumentChange change) {
          // New contents need a reload, a new selection only a repaint of what is selected. The
          // join formula is shown just while this pane is in front; SetActive catches up when it
          // comes forward.
          if (change == DocumentChange::contents) canvas->Reload();
          if (change == DocumentChange::selection) canvas->SelectionChanged();
          if (isInFront && change != DocumentChange::file) showJoinFormula(document);
      })) {
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(canvas);
    // Focus given to the pane goes on to the canvas, which handles the keys.
    setFocusProxy(canvas);
    canvas->setAccessibleName("Structure");
    connect(canvas, &StructureCanvas::menuRequested, this, [this](const QPoint& place) {
        using enum DesignerCommand;
        universe.Frame().ShowMenu(
            {renameTables, duplicateTables, showTableBrowser, newJoin, newContext, none, clear, selectAll,
             none, showValues, countRows, showColumns, arrangeTables, none, zoomIn, zoomOut},
            place);
    });
    connect(canvas, &StructureCanvas::joinDrawn, this,
            [this](StructureCanvas::Row from, StructureCanvas::Row to) {
                // JoinRows throws a UniverseError for a join that exists already, so it runs
                // within Attempt rather than straight from the signal.
                universe.Frame().Attempt([&] { JoinRows(from, to); });
            });
    connect(canvas, &StructureCanvas::elementActivated, this, [this](ElementReference element) {
        if (element.kind == ElementKind::table) ShowOtherColumns();
        if (element.kind == ElementKind::join) universe.Dialogs().EditJoin(element.id);
    });
    connect(canvas, &StructureCanvas::failed, this,
            [this](const QString& reason) { universe.Frame().Ask().ShowMessage(reason); });
    connect(canvas, &StructureCanvas::caretMoved, this, &StructurePane::ShowCaretPlace);
    AddCommands();
}

void StructurePane::ShowCaretPlace() {
    int unit = int(universe.Frame().Settings().gridUnit);
    DrawingPoint place = canvas->Caret().Place();
    if (canvas->Caret().IsShown())
        universe.Frame().ShowStatus(QString("%1, %2").arg(place.x / unit).arg(place.y / unit));
    // Needed even when the caret is hidden, since clear, cut, copy and paste depend on whether it
    // has a text.
    universe.Frame().UpdateCommands();
}

void StructurePane::SetActive(bool isActive) {
    isInFront = isActive;
    if (isActive) showJoinFormula(document);
}

void StructurePane::JoinRows(StructureCanvas::Row from, StructureCanvas::Row to) {
    auto nameOf = [this](StructureCanvas::Row row) {
        // The row's table has to be in the drawing and its column within the table's columns, as
        // neither is checked here.
        const TableShape& table = *canvas->Drawing().FindTable(row.table);
        return mavik::quoteTableName(table.name) + '.' +
               mavik::quoteIdentifier(table.columns[std::size_t(row.column)].name);
    };
    // The join is built as text, such as A.x=B.y with the names quoted where needed, because both
    // the search for a duplicate and makeJoin take that text.
    std::string text = nameOf(from) + '=' + nameOf(to);
    document.Run("New Join", [&](mavik::Universe& changed) {
        if (mavik::findJoin(changed, text))
            throw mavik::UniverseError("The join " + text + " exists already.");
        mavik::ElementId added = changed.Joins().Add(mavik::makeJoin(changed, text)).Id();
        changed.Select({{ElementKind::join, added}});
        return true;
    });
}

void StructurePane::AddCommands() {
    using enum DesignerCommand;
    AddEditCommands();
    commands.Add(arrangeTables, [this] {
        document.Run("Arrange Tables", [this](mavik::Universe& changed) {
            canvas->Drawing().Arrange(changed);
            return true;
        });
    });
    commands.AddWhen(
        zoomIn, [this] { return canvas->ZoomIndex() < StructureCanvas::largestZoomIndex; },
        [this] { canvas->SetZoomIndex(canvas->ZoomIndex() + 1); });
    commands.AddWhen(
        zoomOut, [this] { return canvas->ZoomIndex() > 0; },
        [this] { canvas->SetZoomIndex(canvas->ZoomIndex() - 1); });
    commands.Add(showColumns, [this] { ShowOtherColumns(); });
    const DesignerSettings& settings = universe.Frame().Settings();
    // The search object belongs to the command and is shared by its calls, so what it keeps lasts
    // from one use to the next. front() needs a history that isn't empty, which is what the
    // condition asks for.
    commands.AddWhen(
        findNext, [&settings] { return !settings.findHistory.empty(); },
        [this, &settings, search = std::make_shared<StructureSearch>(document.Universe())] {
            const std::string& text = settings.findHistory.front();
            auto found = search->FindNext(text, settings);
            if (!found) throw mavik::UniverseError('"' + text + "\" stands nowhere in the structure.");
            // The selection has to come first, as ShowSelection goes by what is selected.
            document.Select({*found});
            Canvas().ShowSelection();
        });
}

// The selected tables, or all when none is selected, show the next choice of columns.
void StructurePane::ShowOtherColumns() {
    mavik::Selection selected = document.Universe().Selected();
    bool isAll = std::ranges::none_of(
        selected, [](ElementReference element) { return element.kind == ElementKind::table; });
    document.Run("Show Columns", [&](mavik::Universe& changed) {
        for (const TableShape& table : canvas->Drawing().Tables()) {
            // Tables that aren't the universe's own are passed over, though a selected one still
            // counts above: if it is the only table selected, nothing changes.
            if (!table.isOwn || !(isAll || selected.contains({ElementKind::table, table.id}))) continue;
            changed.Tables().Modify(table.id, [](mavik::TableValues& values) {
                constexpr int choices = 3;
                // Goes round 0, 1, 2 and back to 0. Each table steps on from its own value, so
                // tables that differ go on differing.
                values.rows = static_cast<mavik::TableRows>((int(values.rows) + 1) % choices);
            });
        }
        return true;
    });
}

// ---- Clipboard

void StructurePane::AddEditCommands() {
    using enum DesignerCommand;
    StructureCaret& caret = canvas->Caret();
    auto hasText = [&caret] { return caret.Text() && caret.Text()->HasSelection(); };
    commands.AddWhen(
        clear, [this, &caret] { return caret.Text() || canvas->Drawing().HasSelection(); },
        [this, &caret] { caret.Text() ? caret.DeleteNext() : void(DeleteSelected("Delete")); });
    commands.AddWhen(
        cut, [this, hasText] { return hasText() || !SelectedToCopy().empty(); }, [this] { Cut(); });
    commands.AddWhen(
        copy, [this, hasText] { return hasText() || !SelectedToCopy().empty(); }, [this] { Copy(); });
    // The caret decides which clipboard content counts: text while a note is edited, elements
    // otherwise.
    commands.AddWhen(
        paste, [&caret] { return caret.Text() ? clipboardHasText() : clipboardHasElements(); },
        [this, &caret] {
            caret.Text() ? caret.PasteText(clipboardText()) : PasteAt(clipboardElements(), caret.Place());
        });
    commands.Add(selectAll, [this, &caret] {
        if (caret.Text()) {
            caret.SelectAllText();
            return canvas->CaretChanged();
        }
        document.Select(canvas->Drawing().AllElements());
    });
}

mavik::Selection StructurePane::SelectedElements() const {
    mavik::Selection selected = document.Universe().Selected();
    std::erase_if(selected, [](ElementReference element) {
        return element.kind != ElementKind::table && element.kind != ElementKind::join &&
               element.kind != ElementKind::note;
    });
    return selected;
}

// Joins come along only with both of their tables, so that they are no reason to copy.
mavik::Selection StructurePane::SelectedToCopy() const {
    mavik::Selection selected = SelectedElements();
    bool hasMore = std::ranges::any_of(
        selected, [](ElementReference element) { return element.kind != ElementKind::join; });
    // Joins stay in the result when a table or note is selected too. With two joins alone it is
    // empty, which leaves nothing to cut or copy, though they can still be deleted.
    return hasMore ? selected : mavik::Selection();
}

void StructurePane::Copy() {
    const TextEditor* text = canvas->Caret().Text();
    text ? copyText(text->Selected())
         : copyElements(mavik::writeBlock(document.Universe(), SelectedToCopy()));
}

void StructurePane::Cut() {
    if (canvas->Caret().Text()) return copyText(canvas->Caret().CutText());
    // The block has to be written while the elements still exist. It reaches the clipboard only
    // once the deletion has gone through, so a user who declines the question keeps the old
    // clipboard.
    std::string block = mavik::writeBlock(document.Universe(), SelectedToCopy());
    if (DeleteSelected("Cut")) copyElements(block);
}

bool StructurePane::DeleteSelected(const char* commandName) {
    mavik::Selection deleted = SelectedElements();
    // Only the universe's own elements are deleted; others stay even when selected. The question
    // is worked out from what is left, and an empty one means that no confirmation is asked for.
    std::erase_if(deleted, [](ElementReference element) { return !mavik::isOwnElement(element.id); });
    std::string question = questionBeforeDeleting(document.Universe(), deleted);
    if (!question.empty() && !universe.Frame().Ask().Confirm(QString::fromStdString(question), "Delete"))
        return false;
    return document.Run(commandName, [&](mavik::Universe& changed) {
        changed.Remove(deleted);
        return true;
    });
}

// The block's top left corner comes to the point.
void StructurePane::PasteAt(const std::string& block, DrawingPoint corner) {
    std::vector<std::string> taken = mavik::takenTables(document.Universe(), block);
    std::map<std::string, std::string> aliases;
    for (const std::string& table : taken) {
        AliasAnswer answer = universe.Frame().Ask().AskForAlias(document, QString::fromStdString(table),
                                                                &table != &taken.back());
        // All answers are gathered before Run starts, so stopping at any table leaves the document
        // unchanged.
        if (answer.wish == AliasAnswer::Wish::stop) return;
        if (answer.wish == AliasAnswer::Wish::insert) aliases[table] = answer.alias;
    }
    int unit = int(universe.Frame().Settings().gridUnit);
    mavik::PasteTarget target;
    // The paste target counts in grid units: with a unit of 15, a caret at (120, 45) becomes (8,
    // 3).
    target.point = {corner.x / unit, corner.y / unit};
    // Tables for which no alias was accepted give nullopt. The function refers to the local
    // aliases, so the target mustn't outlive this method.
    target.nameAlias = [&](const std::string& name) -> std::optional<std::string> {
        auto alias = aliases.find(name);
        return alias == aliases.end() ? std::nullopt : std::optional(alias->second);
    };
    document.Run("Paste", [&](mavik::Universe& changed) {
        // Selects what was pasted within the same command that adds it.
        changed.Select(mavik::pasteBlock(changed, block, target));
        return true;
    });
}
