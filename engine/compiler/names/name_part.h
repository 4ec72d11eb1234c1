#pragma once

#include "compiler/emit/operand.h"

class Symbol;
struct ProcDescriptor;

// Code cut out of the buffer, to be inserted where the callee takes it.
struct CodeFragment {
    const uint8_t* bytes = nullptr;
    uint16_t length = 0;
};

enum SavedOperandFlag : uint8_t {
    argumentDotName = 0x01,  // written .name = value
    argumentByValue = 0x02,
    argumentBehindCall = 0x08,  // an argument before it calls a procedure, and is worked out later
    argumentCopyBack = 0x04,    // `code` holds the copy-back, to be pasted behind the call
    argumentKeepCopy = 0x10,    // the call is written a second time with the same value
};

// An argument of a call, or any operand whose code was cut out to be placed later.
struct SavedOperand {
    const char* name = "";  // of a named argument
    uint8_t flags = 0;
    uint8_t slotCode = 0;  // how it lies on the stack
    CodeFragment code;
    CodeFragment copyCode;  // pushes the kept copy
    Operand operand{};
    ORX_DATATYPE parameterType = 0;
    ORX_DATATYPE argumentType = 0;
    const ProcDescriptor* procedure = nullptr;
};

enum NamePartFlag : uint8_t {
    partMemberMark = 0x01,  // written with "!"
    partLateBound = 0x02,   // the member is found at run time
    partNotNothing = 0x04,  // its object is used for a further member
};

inline constexpr ORX_DATATYPE extraArgumentsPart = 15;  // declared type of the second list in f(1)(2)

// One part of a dotted reference. The empty name stands for the default member.
struct NamePart {
    const char* name = "";
    ORX_DATATYPE declaredType = 0;      // of the type character, 0 when none
    ArgumentList* arguments = nullptr;  // one cell without item for empty parentheses
    SavedOperand* assignedValue = nullptr;
    uint8_t flags = 0;
    Symbol* symbol = nullptr;
    ProcDescriptor* member = nullptr;  // the chosen form of a procedure or method
    NamePart* next = nullptr;
};
