#pragma once

#include <cstddef>
#include <string>
#include <vector>

#include "reporting/universe/universe.h"

// The contexts that are proposed for a universe, and the ones that the user has chosen.
class ContextChoice {
public:
    explicit ContextChoice(const reporting::Universe& ofUniverse);

    const std::vector<reporting::ContextValues>& Proposed() const { return proposed; }
    const std::vector<reporting::ContextValues>& Chosen() const { return chosen; }

    // These move contexts to the end of the other list, by their indexes.
    void Choose(const std::vector<std::size_t>& places) { Move(places, proposed, chosen); }
    void Remove(const std::vector<std::size_t>& places) { Move(places, chosen, proposed); }
    void Rename(std::size_t place, const std::string& typed);  // throws a UniverseError

    void Create(reporting::Universe& changed) const;  // and selects the last one

private:
    using Contexts = std::vector<reporting::ContextValues>;
    static void Move(const std::vector<std::size_t>& places, Contexts& from, Contexts& to);

    const reporting::Universe& universe;
    Contexts proposed, chosen;
};
