#pragma once

#include "compiler/emit/operand.h"

class orxSymbol;
struct orxProcDescriptor;

// Code cut out of the buffer, to be pasted where the callee wants it.
struct orxCodeFragment {
    const uint8_t* bytes = nullptr;
    uint16_t length = 0;
};

enum orxSavedOperandFlag : uint8_t {
    orxArgumentDotName = 0x01,  // written .name = value
    orxArgumentByValue = 0x02,
    orxArgumentCopyBack = 0x04,  // `code` holds the copy-back, to be pasted behind the call
    orxArgumentKeepCopy = 0x10,  // the call is written a second time with the same value
    orxArgumentVariantByReference = 0x20,
};

// An argument of a call, or any operand whose code was cut out to be placed later.
struct orxSavedOperand {
    const char* name = "";  // of a named argument
    uint8_t flags = 0;
    uint8_t slotCode = 0;  // how it lies on the stack
    orxCodeFragment code;
    orxCodeFragment copyCode;  // pushes the kept copy
    orxOperand operand{};
    ORX_DATATYPE parameterType = 0;
    ORX_DATATYPE argumentType = 0;
    const orxProcDescriptor* procedure = nullptr;
};

enum orxNamePartFlag : uint8_t {
    orxPartMemberMark = 0x01,  // written with "!"
    orxPartLateBound = 0x02,   // the member is found at run time
    orxPartNotNothing = 0x04,  // its object is used for a further member
};

inline constexpr ORX_DATATYPE orxExtraArgumentsPart = 15;  // declared type of the second list in f(1)(2)

// One part of a dotted reference. The empty name stands for the default member.
struct orxNamePart {
    const char* name = "";
    ORX_DATATYPE declaredType = 0;         // of the type character, 0 when none
    orxArgumentList* arguments = nullptr;  // one cell without item for empty parentheses
    orxSavedOperand* assignedValue = nullptr;
    uint8_t flags = 0;
    orxSymbol* symbol = nullptr;
    orxProcDescriptor* member = nullptr;  // the chosen form of a procedure or method
    orxNamePart* next = nullptr;
};
