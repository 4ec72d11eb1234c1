#pragma once

#include "compiler/compiler_part.h"
#include "compiler/names/name_part.h"
#include "core/codes/builtins.h"

// LSet, RSet and Mid: statements that change a part of a text in its place.
class TextAssignments : public CompilerPart {
public:
    using CompilerPart::CompilerPart;

    void CompileLSetRSet(bool isLSet, Operand& target, Operand& value);
    // Without a length, up to the end.
    void CompileMidAssign(bool bytes, Operand& target, SavedOperand* start, SavedOperand* length,
                          Operand& value);

private:
    struct Rows {
        BuiltinId ofString, ofFixed, ofVariant;
    };
    void EmitChange(const Rows& rows, Operand& target, std::initializer_list<SavedOperand*> numbers,
                    SavedOperand& value);
};
