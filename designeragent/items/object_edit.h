#pragma once

#include <array>
#include <cstddef>
#include <optional>
#include <tuple>
#include <vector>

#include "designeragent/items/item_edit.h"

class ObjectEdit : public ItemEditOf<reporting::ObjectValues> {
public:
    using ItemEditOf::ItemEditOf;

    void SelectChanged();  // to be called after the user has changed the SELECT text
    void ChooseType(reporting::ColumnType type);

    bool CanBeDetail() const;
    std::vector<reporting::ElementId> PossibleOwners() const;  // dimensions that a detail can belong to
    void Qualify(reporting::Qualification qualification);      // and sets the usual values for it

    // Whether it is a measure without a total such as sum(), so that reports show the value of each row.
    bool LacksTotal() const;

    // The periods of a date that are objects of their own: its year, quarter and month.
    struct PeriodName {
        bool isOn = false;
        std::string name{};

        bool operator==(const PeriodName&) const = default;
    };
    using PeriodNames = std::array<PeriodName, 3>;
    PeriodNames periods;
    bool CanHavePeriods() const;
    reporting::Selection PeriodsToDelete() const;  // when this is applied

    static constexpr std::size_t longestListName = 8;
    std::string ProposedListName() const;
    void OfferList(bool isOffered);                 // under a proposed name when it has none
    Check ListCheck(const std::string& sql) const;  // of the SQL of the list, which may refer to the object

    Check SqlCheck() const override;
    bool Refresh() override;
    bool IsChanged() const override { return ItemEditOf::IsChanged() || periods != storedPeriods; }

protected:
    void Read() override;
    void Prepare() override;
    void Store(reporting::Universe& universe) override;

private:
    const reporting::Object* FindPeriod(const reporting::Universe& universe, reporting::Period period) const;
    PeriodNames ReadPeriods() const;
    void CheckDates(bool hasNewFormat) const;  // throws if these can't be computed with their format
    void StorePeriod(reporting::Universe& universe, reporting::Period period, const PeriodName& wanted) const;
    reporting::ElementId UsualOwner() const;

    PeriodNames storedPeriods;
    std::string knownSelect;  // when SelectChanged last looked at it
};
