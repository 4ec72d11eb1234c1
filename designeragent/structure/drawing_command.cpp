/*
 * Runs a change on the current state and carries its effect on the drawing over to the other
 * states that RunBeside passes in. Snapshots from before and after the change show which elements
 * it altered, so the current state has to come first.
 */
#include "designeragent/structure/drawing_command.h"

using reporting::Universe;

// Types without TakeDrawing are drawn by their place alone.
template <class Values>
static void takeDrawing(Values& values, const Values& other) {
    if constexpr (requires { values.TakeDrawing(other); })
        values.TakeDrawing(other);
    else
        values.place = other.place;
}

// What is drawn otherwise there stays so.
template <class Values>
static void followChanges(const reporting::ElementList<Values>& before,
                          const reporting::ElementList<Values>& after,
                          reporting::ElementList<Values>& later) {
    // An element has to be in all three states. A table moved from (2, 3) to (5, 3) moves in a
    // later state too if it lies at (2, 3) there, but stays if it lies at (7, 7).
    for (const auto* changed : after) {
        const auto *former = before.Find(changed->Id()), *present = later.Find(changed->Id());
        if (!former || !present || **former == **changed) continue;
        Values drawnAsBefore = **present;
        takeDrawing(drawnAsBefore, **former);
        if (drawnAsBefore != **present) continue;
        later.Modify(changed->Id(), [&](Values& values) { takeDrawing(values, **changed); });
    }
}

void runDrawingCommand(UniverseDocument& document, const std::string& name,
                       const std::function<void(Universe&)>& change) {
    Universe before, after;
    document.RunBeside(name, [&](Universe& state) {
        if (&state == &document.Universe()) {
            before.Restore(state.TakeSnapshot());
            change(state);
            after.Restore(state.TakeSnapshot());
        } else {
            followChanges(before.Tables(), after.Tables(), state.Tables());
            followChanges(before.Joins(), after.Joins(), state.Joins());
            followChanges(before.Notes(), after.Notes(), state.Notes());
        }
        return true;
    });
}
