#pragma once

#include "compiler/compiler_part.h"
#include "compiler/names/name_part.h"

enum class orxPrintCode : int16_t {
    EmitStart = -3,
    End = -2,
    Start = -1,
    NoSeparator = 0,
    Comma = 1,
    Semicolon = 2,
    EndOfLine = 3,
};

// Print, Write # and Emit: one call an item, framed by a start and an end.
class orxPrintCodeWriter : public orxCompilerPart {
public:
    using orxCompilerPart::orxCompilerPart;

    void EmitPrintItem(orxSavedOperand* item, orxPrintCode code, int16_t endFlags = 0);
    void EmitWriteItem(orxSavedOperand* item, orxPrintCode code = orxPrintCode::NoSeparator);
};
