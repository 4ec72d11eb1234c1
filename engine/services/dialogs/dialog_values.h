#pragma once

#include <string_view>

#include "core/memory/cells.h"
#include "core/values/descriptor.h"

// The fields for the values of the controls, in a variable with the type of a dialog. It may be missing.
class DialogValues {
public:
    explicit DialogValues(void* variable = nullptr) : start(static_cast<uint8_t*>(variable)) {}

    explicit operator bool() const { return start; }

    int16_t Number(uint16_t field) const { return readAt<int16_t>(start + field); }
    void SetNumber(uint16_t field, int16_t value) { writeAt<int16_t>(start + field, value); }

    std::string_view Text(uint16_t field) const { return textOf(*TextAt(field)); }
    void SetText(orxContext& context, uint16_t field, std::string_view text) {
        setStringDescrCtx(context, *TextAt(field), text);
    }

private:
    ORX_DESCR* TextAt(uint16_t field) const { return reinterpret_cast<ORX_DESCR*>(start + field); }

    uint8_t* start;
};
