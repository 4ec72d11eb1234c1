#include "editor/dialog_editor/dialog_order.h"

#include <algorithm>

#include "editor/dialog_editor/dialog_places.h"

static bool isButton(const ControlKind* kind) {
    return kind && kind->ClosesDialog();
}

// The line where the buttons at the end begin, including their group and any comment above them.
static std::size_t startOfLastButtons(const DialogBlock& block) {
    std::size_t start = block.End();
    for (std::size_t line = start; line-- > 1;) {
        const ControlKind* kind = block.Lines()[line].Kind();
        if (kind && !isButton(kind) && !kind->IsButtonGroup()) return start == block.End() ? start : line + 1;
        if (kind) start = line;
    }
    return start;
}

// The last control in a group box, or its last option if another option follows. The group box itself if it
// has none.
static std::size_t lastIn(const DialogBlock& block, std::size_t frame, const ControlKind& following) {
    std::size_t found = frame;
    for (std::size_t line = 1; line < block.Lines().size(); line++) {
        const DialogLine& control = block.Lines()[line];
        const bool counts = control.IsOnCanvas() && (control.Kind()->IsOption() || !following.IsOption());
        if (line != frame && counts && placeOf(block.Lines()[frame]).Contains(placeOf(control))) found = line;
    }
    return found;
}

OrderPlace placeForNew(const DialogBlock& block, const ControlKind& kind, std::size_t chosen) {
    if (block.Lines()[chosen].IsFrame()) chosen = lastIn(block, chosen, kind);
    if (isButton(&kind))
        return {isButton(block.Lines()[chosen].Kind()) ? chosen + 1 : block.End(), chosen, false};
    const std::size_t buttons = startOfLastButtons(block);
    std::size_t place = chosen ? std::min(chosen + 1, buttons) : buttons;

    const ControlKind* before = block.Lines()[chosen].Kind();
    bool joinsGroup = kind.IsOption() && before && (before->IsOption() || before->IsOptionGroup());
    if ((!kind.IsOption() && !kind.IsOptionGroup()) || joinsGroup) return {place, chosen, false};
    // A new group must not take the options of the previous one.
    std::size_t group = block.GroupOf(place);
    std::vector<std::size_t> options = group ? block.OptionsOf(group) : std::vector<std::size_t>();
    if (!options.empty()) place = std::max(place, options.back() + 1);
    return {place, chosen, kind.IsOption()};
}

std::size_t controlBeside(const DialogBlock& block, std::size_t line, bool forward) {
    while (forward ? ++line < block.End() : --line > 0)
        if (block.Lines()[line].Kind()) return line;
    return 0;
}
