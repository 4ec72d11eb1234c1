#pragma once

#include <vector>

#include "interp/modules/module.h"
#include "interp/verifier/known_cell.h"

class PreparedCode;

// The types of the values at the addresses that a procedure can access. The type of a Place is that of the
// whole variable, argument or element, as the module has it. For an array, that is the type of its elements
// with ORX_DATATYPE_ARRAY.
class DataMap {
public:
    explicit DataMap(const PreparedCode& preparedCode);

    // Addresses, or a Number for an invalid place.
    KnownCell InModule(uint32_t offset) const;
    KnownCell GlobalOf(uint16_t number) const;
    KnownCell ArgumentAt(int32_t frameOffset) const;  // what the address in an argument's cell points to
    KnownCell Resolve(KnownCell address) const;  // the variable at an address in the frame, if one is there

    // The innermost member at a place in a record.
    KnownCell Member(KnownCell place) const;
    KnownCell MemberOf(const KnownCell& recordPlace) const;  // one level down
    static bool IsRecord(const KnownCell& place);
    // Whether so many bytes at the place can have any value.
    bool IsPlain(ORX_DATATYPE type, uint32_t offset, uint32_t bytes) const;
    // Whether they are in the frame, and outside of all variables.
    bool IsFree(int32_t frameOffset, uint32_t bytes) const;
    uint32_t SizeOf(ORX_DATATYPE type) const;
    const ModuleRecord* RecordOf(ORX_DATATYPE type) const;  // null for a type that is none

    // Whether a type equals one of another module. For arrays, it compares the types of the elements.
    bool IsSameType(ORX_DATATYPE type, ORX_DATATYPE other, const Module& otherModule) const;

    uint16_t ClassOf(ORX_DATATYPE type) const { return module.ClassHandle(typeHandleOf(type)); }
    KnownCell Element(ORX_DATATYPE arrayType) const;

private:
    struct Variable {
        int32_t start, end;
        ORX_DATATYPE type;  // as the module stores it
    };
    static void Sort(std::vector<Variable>& variables);
    static const Variable* Find(const std::vector<Variable>& variables, int32_t offset);
    KnownCell PlaceIn(ORX_DATATYPE storedType, int32_t offset) const;

    const PreparedCode& code;
    const Module& module;
    const ModuleProcedure& procedure;
    std::vector<Variable> locals, moduleVariables;
};
