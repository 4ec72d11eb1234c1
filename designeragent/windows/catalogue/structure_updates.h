#pragma once

#include <QString>
#include <map>
#include <string>
#include <vector>

#include "designeragent/catalogue/structure_refresh.h"

class UniverseWindows;

// The commands that bring the structure up to date: with its database, and with other universes.
class StructureUpdates {
public:
    explicit StructureUpdates(UniverseWindows& ofUniverse);

private:
    void Refresh();
    std::vector<reporting::ElementId> TablesToCompare() const;  // the selected ones, or all
    void UseMarksOfDatabase();
    void ShowSame(const std::vector<reporting::ElementId>& compared);
    bool OfferUpdate(const StructureDifferences& differences);  // false: there is no more to tell of it
    void OfferToDelete(const reporting::Selection& brokenJoins);
    void ShowBroken(const reporting::Selection& items);
    void ShowMissing(const std::vector<reporting::ElementId>& tables, const QString& aboutOthers);

    void DetectCardinalities();
    void StoreCardinalities(std::map<reporting::ElementId, reporting::Cardinality> found);
    void ShowWithoutCardinality(const reporting::Selection& joins);
    void LinkUniverse();

    UniverseWindows& universe;
};
