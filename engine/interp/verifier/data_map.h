#pragma once

#include <vector>

#include "interp/modules/module.h"
#include "interp/verifier/known_cell.h"

class PreparedCode;

// Tells what stands at the places that a procedure can reach. The type of a Place is that of a whole
// variable, argument or element, in the module's words; an array's is its elements' with ORX_DATATYPE_ARRAY.
class DataMap {
public:
    explicit DataMap(const PreparedCode& preparedCode);

    // Addresses. A Number for what is no place.
    KnownCell InModule(uint32_t offset) const;
    KnownCell GlobalOf(uint16_t number) const;
    KnownCell ArgumentAt(int32_t frameOffset) const;  // what the address in an argument's cell points to
    KnownCell Resolve(KnownCell address) const;  // the variable at an address in the frame, if one is there

    // The member that stands at a place in a record, down to the innermost one.
    KnownCell Member(KnownCell place) const;
    KnownCell MemberOf(const KnownCell& recordPlace) const;  // one level down
    static bool IsRecord(const KnownCell& place);
    // Whether any value may be written to so many bytes there.
    bool IsPlain(ORX_DATATYPE type, uint32_t offset, uint32_t bytes) const;
    // Whether they belong to the frame and to no variable.
    bool IsFree(int32_t frameOffset, uint32_t bytes) const;
    uint32_t SizeOf(ORX_DATATYPE type) const;
    const ModuleRecord* RecordOf(ORX_DATATYPE type) const;  // null for a type that is none

    // Whether values of a type are those of another module's type. Of arrays it compares the elements.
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
