#pragma once

#include "compiler/compiler_part.h"
#include "compiler/names/name_part.h"
#include "core/symbols/record_member_symbol.h"

class orxTypeDescriptor;

enum orxAccessFlag : uint16_t {
    orxAccessMerged = 0x0001,  // folded into the entry before
    orxAccessLast = 0x0004,
    orxAccessCopyBack = 0x0008,         // needs a temporary copy, takes part in the copy-back
    orxAccessCopyBackFollows = 0x0010,  // on entry 0
    orxAccessElement = 0x0020,          // an array with subscripts
    orxAccessAddressOnly = 0x0100,
    orxAccessThroughObject = 0x0200,
    orxAccessKeepObject = 0x0400,  // its object is kept in a temporary object slot
    orxAccessStringCopy = 0x2000,
    orxAccessClearLoaded = 0x4000,
};

// One part of a bound name, as its code is written.
struct orxAccessEntry {
    orxNamePart* part = nullptr;
    ORX_DATATYPE type = 0;
    orxOffsetPair recordOffset{};
    uint16_t flags = 0;
    uint16_t temporary = 0;                        // holds the entry's result
    uint16_t indexTemporary = 0;                   // of the saving forms of the index instructions
    uint16_t tailPosition = 0;                     // where the moved tail of a member call was pasted back
    orxTypeDescriptor* typeClass = nullptr;        // of a record or object type
    orxTypeDescriptor* containingClass = nullptr;  // of the entry before

    // A call of this part, kept so that it can be written again for a copy-back.
    orxProcDescriptor* descriptor = nullptr;
    uint16_t signatureIndex = 0, sizeTableIndex = 0;
    uint16_t extraArguments = 0, extraArgumentTypes = 0;
    uint32_t argumentBytes = 0, visibleParameters = 0;
    uint16_t lateBoundArguments = 0;
};

struct orxAccessChain {
    orxAccessEntry* entries;
    int last;
    ORX_DATATYPE type;              // of the whole reference
    ORX_DATATYPE assignedType = 0;  // of the right-hand side, for a property put
};

// Turns a bound name into code.
class orxAccessChains : public orxCompilerPart {
public:
    using orxCompilerPart::orxCompilerPart;

    orxAccessChain BuildAccessChain(orxNamePart* first, bool wantsAssignedType = false);
    void FoldRecordFields(orxAccessChain& chain);
    // Writes the chain up to the entry that still has to give its value or take one.
    int16_t EmitAccessChain(orxAccessChain& chain, int& stop, orxOperand& operand);
    // true when it wrote the part's call or late-bound access.
    bool EmitAccessPart(orxAccessChain& chain, int index, bool referenceWanted, int16_t& error, bool isSet,
                        orxOperand& operand);
    int16_t EmitChainValue(orxAccessChain& chain, orxOperand& operand);

    int16_t EmitNameValue(orxOperand& operand);
    ORX_DATATYPE EmitNameAddress(orxOperand& operand);  // 0 when it failed
    void LoadNameOperand(orxOperand& operand);          // nothing for an operand that is no name
    void EmitRecordOffset(orxOffsetPair offset);
    void EmitArrayIndex(orxAccessEntry& entry);

private:
    int16_t PrepareChainArguments(orxAccessChain& chain);
    int16_t EmitSubscripts(orxAccessEntry& entry);
    bool EmitSimpleLoad(orxAccessChain& chain, orxOperand& operand);
};
