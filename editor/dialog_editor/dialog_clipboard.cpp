#include "editor/dialog_editor/dialog_clipboard.h"

#include <algorithm>

#include "editor/dialog_editor/dialog_places.h"
#include "platform/letter_case.h"

std::string copiedControls(const DialogState& state) {
    const DialogBlock& block = state.block;
    auto isChosen = [&](std::size_t line) { return state.selection.Has(block.Lines()[line].id); };
    std::string text;
    for (std::size_t line = 1; line < block.End(); line++) {
        const ControlKind* kind = block.Lines()[line].Kind();
        std::vector<std::size_t> options =
            kind && kind->IsOptionGroup() ? block.OptionsOf(line) : std::vector<std::size_t>();
        bool hasAllOptions = !options.empty() && std::ranges::all_of(options, isChosen);
        if (isChosen(line) || hasAllOptions) text += std::string(block.Lines()[line].Statement()) + "\r\n";
    }
    return text;
}

static void giveNewName(const DialogBlock& block, DialogLine& control) {
    std::string name = control.Name();
    bool isTaken = std::ranges::any_of(
        block.Lines(), [&](const DialogLine& line) { return platform::equalNoCase(line.Name(), name); });
    if (name.empty() || name.front() == '_' || !isTaken) return;
    control.SetName(block.UnusedName(name.substr(0, name.find_last_not_of("0123456789") + 1)));
}

// Not on top of the control that was copied.
static Place freshPlace(const DialogBlock& block, Place place) {
    constexpr int step = 4;
    auto isTaken = [&](const DialogLine& line) {
        return line.Kind() && line.Kind()->IsOnCanvas() && placeOf(line) == place;
    };
    for (int tries = 0; tries < 100 && std::ranges::any_of(block.Lines(), isTaken); tries++) {
        place.x += step;
        place.y += step;
    }
    return place;
}

bool pasteControls(DialogState& state, const std::string& text, std::size_t place) {
    DialogBlock& block = state.block;
    std::vector<int> pasted;
    for (DialogLine& control : DialogLine::Read(text)) {
        const ControlKind* kind = control.Kind();
        if (!kind || kind->form == ControlKind::dialog || kind->form == ControlKind::caption) continue;
        giveNewName(block, control);
        if (kind->IsOnCanvas())
            setPlace(control, placeInside(block, *kind, freshPlace(block, placeOf(control))));
        pasted.push_back(block.Insert(place++, control.Statement()));
    }
    if (pasted.empty()) return false;
    state.selection.Choose(pasted);
    return true;
}
