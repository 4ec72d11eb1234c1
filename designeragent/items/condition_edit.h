/*
 * Edits a condition and adds an SQL check to the shared editing.
 */
#pragma once

#include "designeragent/items/item_edit.h"

class ConditionEdit : public ItemEditOf<reporting::ConditionValues> {
public:
    using ItemEditOf::ItemEditOf;

    Check SqlCheck() const override;
};
