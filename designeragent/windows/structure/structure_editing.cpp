/*
 * Carries out clear, cut, copy, paste and select all on the note text while a note is edited, else
 * on elements. The commands ask Text() first and then work on a filtered part of the document's
 * selection. Selected narrows it to contexts or to drawn elements, and SelectedToCopy and
 * SelectedToDelete narrow that further; conditions and actions use the same filters, so an enabled
 * command finds something to work on. Changes to the universe run as named commands of the
 * document.
 */
#include "designeragent/windows/structure/structure_editing.h"

#include <QListView>
#include <algorithm>
#include <map>

#include "designeragent/structure/drawing_changes.h"
#include "designeragent/windows/designer_questions.h"
#include "designeragent/windows/element_clipboard.h"
#include "designeragent/windows/strategies/candidate_data.h"
#include "designeragent/windows/strategies/candidate_insertion.h"
#include "designeragent/windows/structure/structure_list_area.h"
#include "designeragent/windows/universe_windows.h"
#include "reporting/universe/element_block.h"
#include "reporting/universe/paste.h"

using reporting::ElementKind;
using reporting::ElementReference;

// Contexts don't count either, so SelectedToCopy is empty while the list of contexts is in use.
static bool hasMoreThanJoins(const reporting::Selection& selected) {
    return std::ranges::any_of(selected, [](ElementReference element) {
        return element.kind == ElementKind::table || element.kind == ElementKind::note;
    });
}

void StructureEditing::AddCommands(CommandTarget& commands) {
    using enum DesignerCommand;
    commands.AddWhen(
        clear, [this] { return Text() || !SelectedToDelete().empty(); },
        [this] {
            if (Text())
                Caret().DeleteNext();
            else
                Delete("Delete");
        });
    commands.AddWhen(
        cut, [this] { return CanCut(); }, [this] { Cut(); });
    commands.AddWhen(
        copy, [this] { return CanCopy(); }, [this] { Copy(); });
    commands.AddWhen(
        paste,
        [this] {
            // The conditional binds more loosely than ||, so while a note is edited, elements and
            // candidates on the clipboard don't enable Paste.
            return Text() ? clipboardHasText() : clipboardHasElements() || CandidateData::OnClipboard();
        },
        [this] { Paste(); });
    commands.Add(selectAll, [this] { SelectAll(); });
}

// ---- What is selected

bool StructureEditing::IsInContexts() const {
    // Lists() can be null, and an empty KindInUse() equals no kind, so both cases mean the
    // drawing.
    return views.Lists() && views.Lists()->KindInUse() == ElementKind::context;
}

reporting::Selection StructureEditing::Selected() const {
    reporting::Selection selected = universe.Document().Universe().Selected();
    bool isInContexts = IsInContexts();
    // The document's selection can hold contexts beside tables and joins. Without this filter, a
    // command in the drawing would also reach contexts selected in their list.
    std::erase_if(selected, [&](ElementReference element) {
        if (isInContexts) return element.kind != ElementKind::context;
        return element.kind != ElementKind::table && element.kind != ElementKind::join &&
               element.kind != ElementKind::note;
    });
    return selected;
}

// Joins are copied only with both of their tables, so joins alone can't be copied.
reporting::Selection StructureEditing::SelectedToCopy() const {
    reporting::Selection selected = Selected();
    return hasMoreThanJoins(selected) ? selected : reporting::Selection();
}

reporting::Selection StructureEditing::SelectedToDelete() const {
    // The empty result also disables clear and cut for elements, as their conditions test it.
    if (universe.Document().isReadOnly) return {};
    reporting::Selection selected = Selected();
    std::optional<ElementKind> listed = views.Lists() ? views.Lists()->KindInUse() : std::nullopt;
    std::erase_if(selected, [listed](ElementReference element) {
        // Without a list in use, value_or compares the element's kind with itself, so no kind is
        // excluded. With the list of joins in use, a selected table is dropped and a join stays.
        return !reporting::isOwnElement(element.id) || element.kind != listed.value_or(element.kind);
    });
    return selected;
}

bool StructureEditing::CanCopy() const {
    return Text() ? Text()->HasSelection() : !SelectedToCopy().empty();
}

// Lists also cut what can't be copied, such as joins.
bool StructureEditing::CanCut() const {
    if (Text()) return Text()->HasSelection();
    const reporting::Selection deleted = SelectedToDelete();
    // In the drawing, joins alone can't be cut, though they can be deleted.
    return views.Lists() && views.Lists()->KindInUse() ? !deleted.empty() : hasMoreThanJoins(deleted);
}

void StructureEditing::SelectAll() {
    if (Text()) {
        Caret().SelectAllText();
        views.Canvas().CaretChanged();
    } else if (views.Lists() && views.Lists()->KindInUse()) {
        // Selecting in the view lets StructureListArea::Choose pass the rows on to the document,
        // as if the user had selected them.
        views.Lists()->ViewOf(*views.Lists()->KindInUse()).selectAll();
    } else {
        universe.Document().Select(views.Canvas().Drawing().AllElements());
    }
}

// ---- Clipboard

void StructureEditing::Copy() {
    if (Text()) return copyText(Text()->Selected());
    copyElements(reporting::writeBlock(universe.Document().Universe(), SelectedToCopy()));
}

void StructureEditing::Cut() {
    if (Text()) return copyText(Caret().CutText());
    const reporting::Universe& present = universe.Document().Universe();
    // The block and the place below are taken before Delete, which removes the elements they come
    // from. Dependents are written too, so that what goes with a deleted element is in the block.
    const std::string block = reporting::writeBlock(present, present.WithDependents(SelectedToDelete()));
    const std::optional<DrawingBox> place = views.Canvas().Drawing().BoxOfSelection();
    // Delete runs first, so an empty block still means a deletion; it just leaves the clipboard as
    // it was.
    if (!Delete("Cut") || block.empty()) return;
    copyElements(block);
    if (place) Caret().ShowFree({place->left, place->top});  // Paste puts them back there
    views.Canvas().CaretChanged();
}

bool StructureEditing::Delete(const char* commandName) {
    reporting::Selection deleted = SelectedToDelete();
    // The question comes before the command, so declining leaves the universe unchanged, and Cut
    // then leaves the clipboard alone too.
    if (!universe.Frame().Ask().ConfirmDeletion(universe.Document().Universe(), deleted, commandName))
        return false;
    universe.Document().Run(IsInContexts() ? "Delete Contexts" : commandName,
                            [&](reporting::Universe& changed) { changed.Remove(deleted); });
    return true;
}

void StructureEditing::Paste() {
    if (Text()) return Caret().PasteText(clipboardText());
    const CandidateData* candidates = CandidateData::OnClipboard();
    // Candidates on the clipboard take precedence over elements.
    if (!candidates) return PasteAt(clipboardElements(), Caret().PlaceForNew());
    insertCandidates(universe, candidates->candidates, {.inStructure = GridPointAt(Caret().PlaceForNew())});
}

reporting::GridPoint StructureEditing::GridPointAt(DrawingPoint point) const {
    int unit = int(universe.Frame().Settings().gridUnit);
    // Rounds down to the grid for points that aren't negative: with a unit of 8, x = 30 gives 3.
    return {point.x / unit, point.y / unit};
}

void StructureEditing::PasteAt(const std::string& block, DrawingPoint corner) {
    UniverseDocument& document = universe.Document();
    // The questions for tables that are already taken come before the change, so stopping at one
    // of them pastes nothing.
    std::vector<std::string> taken = reporting::takenTables(document.Universe(), block);
    std::map<std::string, std::string> aliases;
    for (const std::string& table : taken) {
        // The last argument tells whether more questions follow. It compares addresses, so `table`
        // has to be a reference into `taken`: of two tables, the first passes true and the second
        // false.
        AliasAnswer answer = universe.Frame().Ask().AskForAlias(document, QString::fromStdString(table),
                                                                &table != &taken.back());
        if (answer.choice == AliasAnswer::Choice::stop) return;
        // An answer that is neither stop nor insert leaves no entry, and nameAlias then returns
        // nothing for that table.
        if (answer.choice == AliasAnswer::Choice::insert) aliases[table] = answer.alias;
    }
    reporting::PasteTarget target;
    target.point = GridPointAt(corner);
    // Refers to the local `aliases`, so `target` must not be used after this method returns.
    target.nameAlias = [&](const std::string& name) -> std::optional<std::string> {
        auto alias = aliases.find(name);
        return alias == aliases.end() ? std::nullopt : std::optional(alias->second);
    };
    document.Run("Paste", [&](reporting::Universe& changed) {
        reporting::Selection pasted = reporting::pasteBlock(changed, block, target);
        // Selected inside the command, so that pasting and selecting the result are one change.
        changed.Select(std::move(pasted));
    });
    views.Canvas().ShowSelection();
}
