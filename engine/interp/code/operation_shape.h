#pragma once

#include "core/orx.h"
#include "interp/code/operation.h"

// The places of an operation's operands, to explain its errors.
struct OperationShape {
    enum Field : uint8_t { None, A, B, C, Code };  // of the instruction; Code: the operand stands in it
    enum Area : uint8_t { NoArea, Frame, Module, Fixed, Pointer };

    ORX_VARTYPE type = ORX_VT_EMPTY;  // of the operands, or of an element's number
    Field left = None, right = None;
    Area area = NoArea;   // of the variable that is loaded, or of the array
    Field place = None;   // there
    uint8_t indices = 0;  // of an array's element
};

const OperationShape& shapeOf(Operation operation);
