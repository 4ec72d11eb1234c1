#pragma once

#include "core/symbols/type_descriptor.h"

// The record type that a Begin Dialog block defines.
class orxDialogType : public orxTypeDescriptor {
public:
    orxDialogType(orxInstance* instance, std::string_view symbolName)
        : orxTypeDescriptor(instance, symbolName, false, orxTypeCode::Dialog) {}

    uint16_t hiddenVariable = 0;  // storage of the "_" that holds the dialog while it is built
};
