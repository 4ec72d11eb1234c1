#pragma once

#include "designeragent/items/item_edit.h"

class ConditionEdit : public ItemEditOf<mavik::ConditionValues> {
public:
    using ItemEditOf::ItemEditOf;

    Check SqlCheck() const override;
};
