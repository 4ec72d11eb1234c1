/*
 * Carries out what the user does to a dialog: choosing controls, and changing their kind, texts,
 * places and order. Choosing alters the state directly, while every change of the block goes
 * through Change, which works on a copy and keeps it only if nothing refuses. A change reports
 * failure by returning a message, and an empty Refusal means success. Controls are known by their
 * ids, since line numbers shift with each insertion; id 0 is the dialog itself, to which
 * ChangeChosen applies when no control is chosen.
 */
#include "editor/dialog_editor/dialog_design.h"

#include <algorithm>

#include "editor/dialog_editor/dialog_order.h"
#include "editor/dialog_editor/macro_text.h"

namespace {

constexpr const char* refusedExpression =
    "This is an expression, which can only be changed in the macro's text.";
constexpr int smallestDialog = 10;

// The chosen controls, and the controls in chosen group boxes.
DialogSelection chosenWithContents(const DialogState& state) {
    DialogSelection all = state.selection;
    for (const DialogLine& frame : state.block.Lines()) {
        // Looks at the original selection and not at `all`: what lies in an inner group box lies
        // in the outer one too, so one pass is enough.
        if (!frame.IsFrame() || !state.selection.Has(frame.id)) continue;
        for (const DialogLine& line : state.block.Lines())
            if (line.IsOnCanvas() && placeOf(frame).Contains(placeOf(line))) all.Add(line.id);
    }
    return all;
}

// The lines of controls that have a place.
std::vector<DialogLine*> placedLines(DialogBlock& block, const DialogSelection& selection) {
    // The pointers lead into the block's vector, so no line may be inserted or removed while they
    // are in use. They keep the order of the selection, and Align relies on the last one.
    std::vector<DialogLine*> lines;
    for (int control : selection.All())
        if (DialogLine& line = block.Lines()[block.LineOf(control)]; line.IsOnCanvas())
            lines.push_back(&line);
    return lines;
}

Place alignedPlace(Place place, const Place& to, Alignment alignment) {
    switch (alignment) {
        case Alignment::left: place.x = to.x; break;
        // A control 20 wide that is aligned to the right of one from 10 to 50 gets x 30.
        case Alignment::right: place.x = to.Right() - place.width; break;
        case Alignment::top: place.y = to.y; break;
        case Alignment::bottom: place.y = to.Bottom() - place.height; break;
        case Alignment::width: place.width = to.width; break;
        case Alignment::height: place.height = to.height; break;
    }
    return place;
}

std::size_t titleLine(const DialogBlock& block) {
    for (std::size_t line = 1; line < block.Lines().size(); line++)
        if (block.Lines()[line].Kind() && block.Lines()[line].Kind()->form == ControlKind::caption)
            return line;
    // Without a caption line, the title is sought in the first line, which describes the dialog.
    return 0;
}

}  // namespace

const DialogLine& DialogDesign::TextLine() const {
    return state.selection.Last() ? Chosen() : state.block.Lines()[titleLine(state.block)];
}

std::string DialogDesign::Copy() const {
    return copiedControls(state.block, chosenWithContents(state));
}

// ---- Choosing

void DialogDesign::ChooseAll() {
    std::vector<int> all;
    for (const DialogLine& line : state.block.Lines())
        if (line.IsOnCanvas()) all.push_back(line.id);
    state.selection.Choose(all);
}

void DialogDesign::ChooseIn(const Place& band) {
    // Adds to the selection without clearing it, so that a band can extend it. A group box that
    // encloses the whole band isn't chosen: a band within it is meant for the controls there.
    for (const DialogLine& line : state.block.Lines())
        if (line.IsOnCanvas() && closedPlaceOf(state.block, line).Meets(band) &&
            !placeOf(line).Contains(band))
            state.selection.Add(line.id);
}

bool DialogDesign::ChooseNext(bool forward) {
    std::size_t line = state.block.LineOf(state.selection.Last());
    // From the dialog itself, there is nothing further back.
    if (line == 0 && !forward) return false;
    line = controlBeside(state.block, line, forward);
    if (line == 0 && forward) return false;
    state.selection.Choose(state.block.Lines()[line].id);
    return true;
}

// ---- Changing

Refusal DialogDesign::Change(const std::function<Refusal(DialogState&)>& change) {
    // All work is done on this copy, so a refusal halfway leaves neither the state nor the history
    // changed.
    DialogState changed = state;
    Refusal refusal = change(changed);
    // `complete` may refuse as well, which is why the refusal is tested once more below.
    if (refusal.empty() && !(changed.block == state.block)) refusal = complete(changed.block, state.block);
    // Without a difference in the block, nothing is stored: there is no step in the history, and a
    // selection that `change` made is dropped too.
    if (!refusal.empty() || changed.block == state.block) return refusal;
    // Controls that the change deleted mustn't stay chosen.
    std::vector<int> left = changed.selection.All();
    std::erase_if(left, [&](int control) { return changed.block.LineOf(control) == 0; });
    changed.selection.Choose(std::move(left));
    // The old state has to go to the history before it is overwritten.
    history.Add(std::move(state));
    state = std::move(changed);
    return "";
}

Refusal DialogDesign::ChangeChosen(const std::function<Refusal(DialogBlock&, DialogLine&)>& change) {
    return Change([&](DialogState& changed) {
        DialogBlock& block = changed.block;
        // The references lead into the copy, and are valid only while `change` runs. With nothing
        // chosen, this is the dialog's line.
        return change(block, block.Lines()[block.LineOf(changed.selection.Last())]);
    });
}

Refusal DialogDesign::Add(const ControlKind& kind) {
    return Change([&](DialogState& changed) {
        DialogBlock& block = changed.block;
        const OrderPlace order = placeForNew(block, kind, block.LineOf(changed.selection.Last()));
        changed.selection.Choose(addControl(block, kind, order.line, order.above));
        // Inserted second but at the same line, so that the group comes to stand before its first
        // option. The selection isn't disturbed, as it holds an id.
        if (order.needsOwnGroup) block.Insert(order.line, "OptionGroup");
        return "";
    });
}

Refusal DialogDesign::Delete() {
    return Change([](DialogState& changed) -> Refusal {
        DialogBlock& block = changed.block;
        const DialogSelection deleted = chosenWithContents(changed);
        // All groups are tested before the first line is removed. A group may go only if all its
        // options go with it, or they would be left without one.
        for (int control : deleted.All()) {
            std::size_t line = block.LineOf(control);
            const ControlKind* kind = block.Lines()[line].Kind();
            for (std::size_t option :
                 kind && kind->IsOptionGroup() ? block.OptionsOf(line) : std::vector<std::size_t>())
                if (!deleted.Has(block.Lines()[option].id))
                    return "This group has options. Delete them, and it goes as well.";
        }
        // The line is looked up anew for each control, as every removal shifts the lines behind
        // it.
        for (int control : deleted.All()) block.Remove(block.LineOf(control));
        changed.selection.Choose(0);
        return "";
    });
}

Refusal DialogDesign::SetKind(const ControlKind& kind) {
    return ChangeChosen([&](DialogBlock& block, DialogLine& line) -> Refusal {
        const ControlKind* before = line.Kind();
        // Kinds are compared by address, so both must come from the same table.
        if (before == &kind) return "";
        Place place = placeOf(line);
        if (!line.SetKind(kind)) return refusedExpression;
        // A size that is still the old kind's default becomes the new default, and any other is
        // kept: between kinds of width 50 and 80, a width of 50 becomes 80, but 63 stays. The
        // height also grows if the new kind needs more.
        if (place.width == before->width) place.width = kind.width;
        if (place.height == before->height || place.height < kind.height) place.height = kind.height;
        setPlace(line, placeInside(block, kind, place));
        return "";
    });
}

Refusal DialogDesign::SetName(const std::string& name) {
    return ChangeChosen([&](DialogBlock& block, DialogLine& line) -> Refusal {
        // Comes before the check, so that confirming the present name is never refused.
        if (name == line.Name()) return "";
        Refusal refusal = problemWithName(block, block.LineOf(line.id), name);
        if (refusal.empty()) line.SetName(name);
        return refusal;
    });
}

Refusal DialogDesign::SetText(const std::string& text) {
    return ChangeChosen([&](DialogBlock& block, DialogLine& chosen) -> Refusal {
        DialogLine& line = chosen.id ? chosen : block.Lines()[titleLine(block)];
        std::string written = text;
        const bool hasItems = line.Kind()->HasItems();
        // Items arrive one per line but are written with tabs between them: "One", line break,
        // "Two" becomes "One", tab, "Two".
        if (hasItems) std::ranges::replace(written, '\n', '\t');
        Refusal refusal = hasItems ? problemWithItems(written) : problemWithText(written);
        if (refusal.empty() && !line.SetText(written)) refusal = refusedExpression;
        return refusal;
    });
}

Refusal DialogDesign::SetArray(const std::string& name) {
    return ChangeChosen([&](DialogBlock&, DialogLine& line) -> Refusal {
        if (name == line.Array()) return "";
        // An empty name replaces the array with an empty text.
        if (name.empty()) return line.SetText("") ? "" : refusedExpression;
        if (!isName(name)) return "The items come from an array of the macro: only its name stands here.";
        return line.SetArray(name) ? "" : refusedExpression;
    });
}

Refusal DialogDesign::SetFunction(const std::string& name) {
    return ChangeChosen([&](DialogBlock&, DialogLine& line) -> Refusal {
        if (!name.empty() && !isName(name)) return "Only the name of a Function in the macro stands here.";
        line.SetFunction(name);
        return "";
    });
}

Refusal DialogDesign::SetMeasure(Measure measure, int value) {
    // Without a number the measure is an expression, and is refused before anything is copied.
    if (!Chosen().Number(measure)) return refusedExpression;
    const bool isSize = measure == Measure::width || measure == Measure::height;
    // The dialog's size takes the way through SizeDialog, so that typed numbers can't cut off
    // controls either.
    if (isSize && !Chosen().id) {
        const Place place = placeOf(Chosen());
        return measure == Measure::width ? SizeDialog(value, place.height) : SizeDialog(place.width, value);
    }
    return ChangeChosen([&](DialogBlock& block, DialogLine& line) -> Refusal {
        line.SetNumber(measure, value);
        if (line.id) setPlace(line, (isSize ? sizeInside : placeInside)(block, *line.Kind(), placeOf(line)));
        return "";
    });
}

// ---- Places

Refusal DialogDesign::SetPlace(const Place& place) {
    // The dialog takes only the size, and the position is ignored.
    if (!Chosen().id) return SizeDialog(place.width, place.height);
    return ChangeChosen([&](DialogBlock& block, DialogLine& line) -> Refusal {
        return setPlace(line, sizeInside(block, *line.Kind(), place)) ? "" : refusedExpression;
    });
}

// The dialog stays large enough for its controls.
Refusal DialogDesign::SizeDialog(int width, int height) {
    // ChangeChosen takes the last chosen control, so this may be called only while the dialog
    // itself is chosen, as its callers make sure.
    return ChangeChosen([&](DialogBlock& block, DialogLine& dialog) -> Refusal {
        const Place controls = placeOfControls(block);
        auto fit = [](int wanted, int needed) {
            // If the controls reach to 180, a wanted 150 becomes 180. The upper limit is applied
            // last and wins over both.
            return std::min(std::max({wanted, needed, smallestDialog}), largestDialog);
        };
        const Place sized{0, 0, fit(width, controls.Right()), fit(height, controls.Bottom())};
        return setPlace(dialog, sized) ? "" : refusedExpression;
    });
}

Refusal DialogDesign::MoveBy(int across, int down) {
    return Change([&](DialogState& changed) -> Refusal {
        const std::vector<DialogLine*> moved = placedLines(changed.block, chosenWithContents(changed));
        for (const DialogLine* line : moved) {  // all move only as far as the first one that reaches the edge
            // Each line shortens the distance for those after it: with -10 wanted and the edge at
            // 0, a control at x 4 leaves -4, and a next one at x 2 leaves -2. The places are set
            // in a second loop, when the distance is final.
            Place wanted = placeOf(*line);
            wanted.x += across;
            wanted.y += down;
            Place reached = placeInside(changed.block, *line->Kind(), wanted);
            across += reached.x - wanted.x;
            down += reached.y - wanted.y;
        }
        bool isDone = true;
        for (DialogLine* line : moved) {
            Place place = placeOf(*line);
            place.x += across;
            place.y += down;
            // Goes on after a failure, which does no harm: the refusal below makes Change drop the
            // whole copy.
            isDone &= setPlace(*line, place);
        }
        return isDone ? "" : refusedExpression;
    });
}

Refusal DialogDesign::SizeBy(int across, int down) {
    const Place dialog = placeOf(Line(0));
    if (state.selection.All().empty()) return SizeDialog(dialog.width + across, dialog.height + down);
    return Change([&](DialogState& changed) -> Refusal {
        bool isDone = true;
        // Unlike in MoveBy, the controls in a chosen group box aren't included, and keep their
        // size.
        for (DialogLine* line : placedLines(changed.block, changed.selection)) {
            Place place = placeOf(*line);
            place.width += across;
            place.height += down;
            isDone &= setPlace(*line, sizeInside(changed.block, *line->Kind(), place));
        }
        return isDone ? "" : refusedExpression;
    });
}

Refusal DialogDesign::Align(Alignment alignment) {
    return Change([&](DialogState& changed) -> Refusal {
        const std::vector<DialogLine*> aligned = placedLines(changed.block, changed.selection);
        bool isDone = true;
        for (DialogLine* line : aligned) {
            // The last chosen control is the model. It comes last in the loop too, so its place is
            // still unchanged when the others are aligned to it. With no lines the loop doesn't
            // run, and back() isn't called on an empty vector.
            Place place = alignedPlace(placeOf(*line), placeOf(*aligned.back()), alignment);
            isDone &= setPlace(*line, placeInside(changed.block, *line->Kind(), place));
        }
        return isDone ? "" : refusedExpression;
    });
}

// ---- Order

Refusal DialogDesign::MoveInOrder(bool forward) {
    return Change([&](DialogState& changed) -> Refusal {
        DialogBlock& block = changed.block;
        std::vector<std::size_t> moved;
        for (int control : changed.selection.All()) moved.push_back(block.LineOf(control));
        if (moved.empty()) return "";
        std::ranges::sort(moved);
        // Moves the neighbour instead, so that the chosen controls keep their order.
        std::size_t neighbour = controlBeside(block, forward ? moved.back() : moved.front(), forward);
        if (!neighbour) return "";
        block.Move(neighbour, forward ? moved.front() : moved.back() + 1);
        // An option belongs to a group by its position in the text, so the move may have put one
        // before its group. The refusal then undoes the move.
        for (std::size_t line = 1; line < block.Lines().size(); line++)
            if (block.Lines()[line].Kind() && block.Lines()[line].Kind()->IsOption() && !block.GroupOf(line))
                return "An option stands behind the OptionGroup that it belongs to.";
        return "";
    });
}

Refusal DialogDesign::Paste(const std::string& text) {
    return Change([&](DialogState& changed) -> Refusal {
        std::size_t chosen = changed.block.LineOf(changed.selection.Last());
        // The text may hold several kinds of controls, so the place is the one that a new "Text"
        // would get.
        std::size_t place = placeForNew(changed.block, *findControlKind("Text"), chosen).line;
        return pasteControls(changed, text, place) ? "" : "There are no controls on the clipboard.";
    });
}
