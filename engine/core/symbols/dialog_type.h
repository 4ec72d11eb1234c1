#pragma once

#include "core/symbols/type_descriptor.h"

// The record type that a Begin Dialog block defines.
class DialogType : public TypeDescriptor {
public:
    DialogType(orxInstance* instance, std::string_view symbolName)
        : TypeDescriptor(instance, symbolName, false, TypeCode::Dialog) {}

    uint16_t hiddenVariable = 0;  // storage of the "_" that holds the dialog while it is built
};
