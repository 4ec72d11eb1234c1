#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "reporting/universe/universe.h"

// What users have typed into open windows and not applied yet. Should the program end by force, it counts as
// if it were.
class UnappliedChanges {
public:
    using Apply = std::function<void(reporting::Universe&)>;

    [[nodiscard]] std::shared_ptr<void> Add(Apply apply);  // until this is destroyed
    reporting::UniverseSnapshot AppliedTo(const reporting::Universe& universe) const;

    void Changed() const {
        if (onChange) onChange();
    }
    std::function<void()> onChange;

private:
    std::vector<std::weak_ptr<Apply>> changes;
};
