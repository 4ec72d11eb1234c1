#pragma once

#include "compiler/compiler_part.h"
#include "compiler/names/name_part.h"
#include "core/codes/builtins.h"

// LSet, RSet and Mid: statements that change a part of a text in its place.
class orxTextAssignments : public orxCompilerPart {
public:
    using orxCompilerPart::orxCompilerPart;

    void CompileLSetRSet(bool isLSet, orxOperand& target, orxOperand& value);
    // Without a length, up to the end.
    void CompileMidAssign(bool bytes, orxOperand& target, orxSavedOperand* start, orxSavedOperand* length,
                          orxOperand& value);

private:
    struct Rows {
        orxBuiltinId ofString, ofFixed, ofVariant;
    };
    void EmitChange(const Rows& rows, orxOperand& target, std::initializer_list<orxSavedOperand*> numbers,
                    orxSavedOperand& value);
};
