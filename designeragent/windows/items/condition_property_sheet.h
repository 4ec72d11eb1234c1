#pragma once

#include <memory>

#include "designeragent/items/item_edit.h"
#include "designeragent/windows/items/item_property_sheet.h"

namespace Ui {
class ConditionPropertySheet;
}

class ConditionPropertySheet : public ItemPropertySheet {
    Q_OBJECT

public:
    explicit ConditionPropertySheet(EditedUniverse& ofUniverse);
    ~ConditionPropertySheet() override;

private:
    void ShowValues() override;

    ConditionEdit edit;
    std::unique_ptr<Ui::ConditionPropertySheet> controls;
};
