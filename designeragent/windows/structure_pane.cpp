#include "designeragent/windows/structure_pane.h"

#include <QVBoxLayout>
#include <algorithm>

#include "designeragent/joins/join_formula.h"
#include "designeragent/windows/designer_questions.h"
#include "designeragent/windows/universe_windows.h"
#include "outside/mavik/universe/join_text.h"
#include "outside/mavik/universe/sql_text.h"

using mavik::ElementKind;
using mavik::ElementReference;

StructurePane::StructurePane(UniverseWindows& ofUniverse)
    : DesignerPane(ofUniverse),
      document(ofUniverse.Document()),
      canvas(new StructureCanvas(document, ofUniverse.Frame().Settings())),
      subscription(document.Listen([this](DocumentChange change) {
          if (change == DocumentChange::contents) canvas->Reload();
          if (change == DocumentChange::selection) canvas->viewport()->update();
          if (isInFront && change != DocumentChange::file) showJoinFormula(document);
      })) {
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(canvas);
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
                universe.Frame().Attempt([&] { JoinRows(from, to); });
            });
    connect(canvas, &StructureCanvas::elementActivated, this, [this](ElementReference element) {
        if (element.kind == ElementKind::table) ShowOtherColumns();
        if (element.kind == ElementKind::join) universe.Dialogs().EditJoin(element.id);
    });
    AddCommands();
}

void StructurePane::SetActive(bool isActive) {
    isInFront = isActive;
    if (isActive) showJoinFormula(document);
}

bool StructurePane::HasSelection() const {
    for (ElementReference element : document.Universe().Selected()) {
        if (element.kind == ElementKind::table || element.kind == ElementKind::join) return true;
    }
    return false;
}

void StructurePane::JoinRows(StructureCanvas::Row from, StructureCanvas::Row to) {
    auto nameOf = [this](StructureCanvas::Row row) {
        const TableShape& table = *canvas->Drawing().FindTable(row.table);
        return mavik::quoteTableName(table.name) + '.' +
               mavik::quoteIdentifier(table.columns[std::size_t(row.column)].name);
    };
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
    commands.AddWhen(
        clear, [this] { return HasSelection(); }, [this] { DeleteSelected(); });
    commands.Add(selectAll, [this] {
        mavik::Selection all;
        for (const mavik::Table* table : document.Universe().Tables())
            all.insert({ElementKind::table, table->Id()});
        document.Select(std::move(all));
    });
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
}

// The selected tables, or all when none is selected, show the next choice of columns.
void StructurePane::ShowOtherColumns() {
    mavik::Selection selected = document.Universe().Selected();
    bool isAll = std::ranges::none_of(
        selected, [](ElementReference element) { return element.kind == ElementKind::table; });
    document.Run("Show Columns", [&](mavik::Universe& changed) {
        for (const TableShape& table : canvas->Drawing().Tables()) {
            if (!table.isOwn || !(isAll || selected.contains({ElementKind::table, table.id}))) continue;
            changed.Tables().Modify(table.id, [](mavik::TableValues& values) {
                constexpr int choices = 3;
                values.rows = static_cast<mavik::TableRows>((int(values.rows) + 1) % choices);
            });
        }
        return true;
    });
}

void StructurePane::DeleteSelected() {
    mavik::Selection selected = document.Universe().Selected();
    document.Run("Delete", [&](mavik::Universe& changed) {
        for (auto [kind, id] : selected) {
            if (!mavik::isOwnElement(id)) continue;
            // A join may have gone with its table, and an alias with its base table.
            if (kind == ElementKind::join && changed.Joins().Find(id)) changed.RemoveJoin(id);
            if (kind == ElementKind::table && changed.Tables().Find(id)) changed.RemoveTable(id);
        }
        return true;
    });
}
