#pragma once

#include "compiler/compiler_part.h"
#include "compiler/names/name_part.h"

enum class PrintCode : int16_t {
    EmitStart = -3,
    End = -2,
    Start = -1,
    NoSeparator = 0,
    Comma = 1,
    Semicolon = 2,
    EndOfLine = 3,
};

// Print, Write # and Emit: one call an item, framed by a start and an end.
class PrintCodeWriter : public CompilerPart {
public:
    using CompilerPart::CompilerPart;

    void EmitPrintItem(SavedOperand* item, PrintCode code, int16_t endFlags = 0);
    void EmitWriteItem(SavedOperand* item, PrintCode code = PrintCode::NoSeparator);
};
