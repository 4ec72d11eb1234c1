#pragma once

#include <memory>

#include "designeragent/windows/items/item_property_sheet.h"

namespace Ui {
class ClassPropertySheet;
}

class ClassPropertySheet : public ItemPropertySheet {
    Q_OBJECT

public:
    explicit ClassPropertySheet(EditedUniverse& ofUniverse);
    ~ClassPropertySheet() override;

private:
    ClassEdit edit;
    std::unique_ptr<Ui::ClassPropertySheet> controls;
};
