#pragma once

#include <cstdint>

#include "core/orx.h"

// The type of a cell on the working stack, or of a place in the frame, as the verifier derives it.
struct KnownCell {
    enum Kind : uint8_t {
        Number,            // may be anything, so it is nothing but a number
        Constant,          // the number in `offset`; 0 is Nothing too
        Object,            // of the instance's class in `type`, or Nothing
        ClassMark,         // stands behind an object temporary and tells the class in `type`
        Variant,           // part `offset`, 0 to 3
        VariantReference,  // the same of a Variant that points to a variable
        Text,              // the address of a text's characters
        Context,
        TypeList,       // the address of type words at `offset` in the module's data types
        Literal,        // the address of a String that nobody may write, or in the frame that String itself
        Place,          // the address of `offset` in a value of `type`, see DataMap
        FrameAddress,   // the address of `offset` in the frame
        MemberBinding,  // in the frame: where a late-bound value came from
    };

    static constexpr int32_t noSource = -1;

    Kind kind = Number;
    uint8_t dimensions = 0;  // of a Place that is a fixed array
    int32_t offset = 0;
    ORX_DATATYPE type = 0;
    int32_t source = noSource;  // of a Variant: the variable in the frame that owns its String

    bool operator==(const KnownCell&) const = default;
    bool IsNothing() const { return kind == Constant && offset == 0; }
};
