#pragma once

#include "compiler/compiler_part.h"
#include "compiler/names/name_part.h"
#include "core/symbols/record_member_symbol.h"

enum orxAccessFlag : uint16_t {
    orxAccessMerged = 0x0001,     // folded into the entry before
    orxAccessSaveIndex = 0x0008,  // the element is found again for a copy-back
    orxAccessElement = 0x0020,    // an array with subscripts
    orxAccessAddressOnly = 0x0100,
    orxAccessThroughObject = 0x0200,
    orxAccessKeepObject = 0x0400,  // the object it yields stays in a temporary slot
};

// One part of a bound name, as its code is written.
struct orxAccessEntry {
    orxNamePart* part = nullptr;
    ORX_DATATYPE type = 0;
    uint16_t flags = 0;
    orxOffsetPair recordOffset{};
    uint16_t temporary = 0;       // holds the kept object, or the value passed in its place
    uint16_t indexTemporary = 0;  // of the saved element

    // Of a call: what it was written with, so that a property can be written back with the same arguments.
    orxProcDescriptor* procedure = nullptr;
    uint16_t signatureIndex = 0, sizeTableIndex = 0;
    uint16_t argumentBytes = 0;

    // Of a late-bound part: the class it is asked of, and the arguments pushed for it.
    uint16_t classHandle = 0, lateBoundArguments = 0;

    bool Is(uint16_t flag) const { return flags & flag; }
};

struct orxAccessChain {
    orxAccessEntry* entries = nullptr;
    int last = 0;
    ORX_DATATYPE type = 0;          // of the whole reference
    ORX_DATATYPE assignedType = 0;  // of the right-hand side, for an assignment

    orxAccessEntry& Last() { return entries[last]; }
    // Its last entry gives an address or takes a value, and is not loaded.
    void MarkAddressOnly();
};

// Turns a bound name into code.
class orxAccessChains : public orxCompilerPart {
public:
    using orxCompilerPart::orxCompilerPart;

    orxAccessChain BuildAccessChain(orxNamePart* first);
    // Writes everything up to the last entry, which then still has to give its value or take one.
    int16_t EmitAccessChain(orxAccessChain& chain, orxOperand& operand);
    // The call or late-bound access of one entry; false when it is neither.
    bool EmitAccessPart(orxAccessChain& chain, int index, bool referenceWanted, orxOperand& operand);
    int16_t EmitChainValue(orxAccessChain& chain, orxOperand& operand);

    int16_t EmitNameValue(orxOperand& operand);
    ORX_DATATYPE EmitNameAddress(orxOperand& operand);  // 0 when it failed
    void LoadNameOperand(orxOperand& operand);          // nothing for an operand that is no name

private:
    void FoldRecordFields(orxAccessChain& chain);
    int16_t PrepareChainArguments(orxAccessChain& chain);
    int16_t EmitSubscripts(orxAccessEntry& entry);
    void EmitArrayIndex(orxAccessEntry& entry);
    void EmitBase(orxAccessChain& chain, orxOperand& operand);
    bool EmitSimpleLoad(orxAccessChain& chain, orxOperand& operand);
    void KeepObject(orxAccessEntry& entry);
};
