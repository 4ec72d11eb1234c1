#pragma once

#include <map>
#include <string>
#include <vector>

#include "designeragent/catalogue/structure_refresh.h"

class UniverseWindows;

// The commands that update the structure from its database, and that link other universes.
class StructureUpdates {
public:
    explicit StructureUpdates(UniverseWindows& ofUniverse);

private:
    void Refresh();
    std::vector<reporting::ElementId> TablesToCompare() const;  // the selected ones, or all
    void UseQuotesOfDatabase();
    bool OfferUpdate(const StructureDifferences& differences);  // true: updated, and nothing is broken by it
    void OfferToDelete(const reporting::Selection& brokenJoins);
    void ShowBroken(const reporting::Selection& items);
    void ShowMissing(const std::vector<reporting::ElementId>& tables);

    void DetectCardinalities();
    void StoreCardinalities(std::map<reporting::ElementId, reporting::Cardinality> found);
    void LinkUniverse();

    UniverseWindows& universe;
};
