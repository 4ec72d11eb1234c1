/*
 * Turns chosen controls into lines of a macro, and such lines back into controls of a dialog.
 * Pasting first moves the controls together to a free place, and then inserts them one by one with
 * names that aren't taken.
 */
#include "editor/dialog_editor/dialog_clipboard.h"

#include <algorithm>
#include <functional>
#include <optional>

#include "editor/dialog_editor/dialog_places.h"

std::string copiedControls(const DialogBlock& block, const DialogSelection& chosen) {
    auto isChosen = [&](std::size_t line) { return chosen.Has(block.Lines()[line].id); };
    std::string text;
    for (std::size_t line = 1; line < block.End(); line++) {
        const ControlKind* kind = block.Lines()[line].Kind();
        std::vector<std::size_t> options =
            kind && kind->IsOptionGroup() ? block.OptionsOf(line) : std::vector<std::size_t>();
        // all_of is true for an empty list, so a group without options has to be chosen itself.
        bool hasAllOptions = !options.empty() && std::ranges::all_of(options, isChosen);
        if (isChosen(line) || hasAllOptions) text += std::string(block.Lines()[line].Statement()) + "\r\n";
    }
    return text;
}

static void giveNewName(const DialogBlock& block, DialogLine& control) {
    std::string name = control.Name();
    // Names that begin with an underscore stay, even if they are taken.
    if (name.empty() || name.front() == '_' || !block.HasName(name)) return;
    // Digits at the end are dropped first: for "Button12", a name that begins with "Button" is
    // sought.
    control.SetName(block.UnusedName(name.substr(0, name.find_last_not_of("0123456789") + 1)));
}

static bool isControl(const DialogLine& line) {
    return line.Kind() && line.Kind()->form != ControlKind::dialog &&
           line.Kind()->form != ControlKind::caption;
}

// Moves all controls by the same distance, so that their arrangement stays.
static void moveToFreePlace(DialogBlock& block, std::vector<DialogLine>& controls) {
    std::optional<Place> whole;
    for (DialogLine& control : controls) {
        if (!control.IsOnCanvas()) continue;
        setPlace(control, placeAcross(block, *control.Kind(), placeOf(control)));
        const Place closed = closedPlaceOf(block, control);
        whole = whole ? whole->United(closed) : closed;
    }
    if (!whole) return;
    const int down = freePlace(block, *whole).y - whole->y;
    for (DialogLine& control : controls) {
        Place place = placeOf(control);
        place.y += down;
        if (control.IsOnCanvas()) setPlace(control, place);
    }
}

bool pasteControls(DialogState& state, const std::string& text, std::size_t place) {
    DialogBlock& block = state.block;
    std::vector<DialogLine> controls = DialogLine::Read(text);
    std::erase_if(controls, std::not_fn(isControl));
    if (controls.empty()) return false;
    // Done before anything is inserted, so that the controls don't get in their own way.
    moveToFreePlace(block, controls);
    std::vector<int> pasted;
    for (DialogLine& control : controls) {
        const ControlKind& kind = *control.Kind();
        // The block already has the controls pasted before this one, so two of the same name in
        // the text don't clash either.
        giveNewName(block, control);
        pasted.push_back(block.Insert(kind.ClosesDialog() ? block.End() : place++, control.Statement()));
    }
    state.selection.Choose(pasted);
    return true;
}
