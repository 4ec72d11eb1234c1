#include "editor/dialog_editor/dialog_clipboard.h"

#include <algorithm>
#include <functional>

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
    if (name.empty() || name.front() == '_' || !block.HasName(name)) return;
    control.SetName(block.UnusedName(name.substr(0, name.find_last_not_of("0123456789") + 1)));
}

// How far right and down the controls go together, so that none lies exactly on another one.
static int freeDistance(const DialogBlock& block, const std::vector<DialogLine>& controls) {
    constexpr int step = 4, farthest = 400;
    auto isTaken = [&](const DialogLine& control, int distance) {
        Place place = placeOf(control);
        place.x += distance;
        place.y += distance;
        return std::ranges::any_of(block.Lines(), [&](const DialogLine& line) {
            return line.IsOnCanvas() && placeOf(line) == place;
        });
    };
    int distance = 0;
    while (distance < farthest &&
           std::ranges::any_of(controls, [&](const DialogLine& line) { return isTaken(line, distance); }))
        distance += step;
    return distance;
}

static bool isControl(const DialogLine& line) {
    return line.Kind() && line.Kind()->form != ControlKind::dialog &&
           line.Kind()->form != ControlKind::caption;
}

std::vector<std::string> linesWithoutControls(const std::string& text) {
    std::vector<std::string> others;
    for (const DialogLine& line : DialogLine::Read(text)) {
        const std::string statement(line.Statement());
        const bool isFrame = (line.Kind() && line.Kind()->form == ControlKind::dialog) ||
                             platform::equalNoCase(statement.substr(0, 3), "end");
        if (!isControl(line) && !isFrame && !statement.empty()) others.push_back(statement);
    }
    return others;
}

bool pasteControls(DialogState& state, const std::string& text, std::size_t place) {
    DialogBlock& block = state.block;
    std::vector<DialogLine> controls = DialogLine::Read(text);
    std::erase_if(controls, std::not_fn(isControl));
    if (controls.empty()) return false;
    const int distance = freeDistance(block, controls);
    std::vector<int> pasted;
    for (DialogLine& control : controls) {
        const ControlKind& kind = *control.Kind();
        giveNewName(block, control);
        if (kind.IsOnCanvas()) {
            Place wanted = placeOf(control);
            wanted.x += distance;
            wanted.y += distance;
            setPlace(control, placeInside(block, kind, wanted));
        }
        pasted.push_back(block.Insert(kind.ClosesDialog() ? block.End() : place++, control.Statement()));
    }
    state.selection.Choose(pasted);
    return true;
}
