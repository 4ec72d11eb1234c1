#pragma once

#include <cstddef>
#include <optional>
#include <vector>

#include "designeragent/items/item_edit.h"

class ObjectEdit : public ItemEditOf<mavik::ObjectValues> {
public:
    using ItemEditOf::ItemEditOf;

    void SelectChanged();  // a text that begins to compute groups makes a measure of the object

    bool CanBeDetail() const;
    std::vector<mavik::ElementId> PossibleOwners() const;  // dimensions that a detail can belong to
    void Qualify(mavik::Qualification qualification);

    static constexpr std::size_t longestListName = 8;
    std::string ProposedListName() const;

    Check SqlCheck() const override;

protected:
    void Read() override;
    void Prepare() override;

private:
    mavik::ElementId UsualOwner() const;

    std::optional<mavik::Aggregate> computed;  // by the SELECT text when it was last looked at
};
