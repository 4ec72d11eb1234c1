/*
 * Collects pending changes as weak pointers, so whoever holds the pointer from Add decides how
 * long a change counts. AppliedTo runs those still alive on copies, in the order they were added.
 */
#include "designeragent/document/unapplied_changes.h"

#include <utility>

#include "reporting/universe/universe_error.h"

std::shared_ptr<void> UnappliedChanges::Add(Apply apply) {
    std::erase_if(changes, [](const auto& change) { return change.expired(); });
    auto kept = std::make_shared<Apply>(std::move(apply));
    changes.push_back(kept);
    return kept;
}

reporting::UniverseSnapshot UnappliedChanges::AppliedTo(const reporting::Universe& universe) const {
    reporting::UniverseSnapshot applied = universe.TakeSnapshot();
    for (const auto& known : changes) {
        auto apply = known.lock();
        if (!apply) continue;
        // A fresh copy for each change: one that throws halfway leaves nothing behind in the
        // result.
        reporting::Universe changed;
        changed.Restore(applied);
        try {
            (*apply)(changed);
            applied = changed.TakeSnapshot();
        } catch (const reporting::UniverseError&) {
            // It couldn't be applied as it stands, but the others can.
        }
    }
    return applied;
}
