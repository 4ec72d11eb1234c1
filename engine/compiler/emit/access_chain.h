#pragma once

#include "compiler/compiler_part.h"
#include "compiler/names/name_part.h"
#include "core/symbols/record_member_symbol.h"

enum AccessFlag : uint16_t {
    accessMerged = 0x0001,       // folded into the entry before
    accessKeepAddress = 0x0008,  // the place that it leads to stays known for a copy-back
    accessElement = 0x0020,      // an array with subscripts
    accessAddressOnly = 0x0100,
    accessThroughObject = 0x0200,
    accessKeepObject = 0x0400,  // the object it yields stays in a temporary slot
};

// One part of a bound name, as its code is written.
struct AccessEntry {
    NamePart* part = nullptr;
    ORX_DATATYPE type = 0;
    uint16_t flags = 0;
    OffsetPair recordOffset{};
    uint16_t temporary = 0;  // holds the kept object or address

    // Of a call: what it was written with, so that a property can be written back with the same arguments.
    ProcDescriptor* procedure = nullptr;
    uint16_t signatureIndex = 0, sizeTableIndex = 0;
    uint16_t argumentBytes = 0;

    // Of a late-bound part: the class it is asked of, and the arguments pushed for it.
    uint16_t classHandle = 0, lateBoundArguments = 0;

    bool Is(uint16_t flag) const { return flags & flag; }
    ORX_DATATYPE ValueType() const;  // an element's where it has subscripts
};

struct AccessChain {
    AccessEntry* entries = nullptr;
    int last = 0;
    ORX_DATATYPE type = 0;          // of the whole reference
    ORX_DATATYPE assignedType = 0;  // of the right-hand side, for an assignment

    AccessEntry& Last() { return entries[last]; }
    AccessEntry& OwnerOf(int index) const;  // the entry that yields the object of a member
    // Its last entry gives an address or takes a value, and is not loaded.
    void MarkAddressOnly();
};

// Turns a bound name into code.
class AccessChains : public CompilerPart {
public:
    using CompilerPart::CompilerPart;

    AccessChain BuildAccessChain(NamePart* first);
    // Writes everything up to the last entry, which then still has to give its value or take one.
    int16_t EmitAccessChain(AccessChain& chain, Operand& operand);
    // The call or late-bound access of one entry; false when it is neither.
    bool EmitAccessPart(AccessChain& chain, int index, bool referenceWanted, Operand& operand);
    int16_t EmitChainValue(AccessChain& chain, Operand& operand);

    int16_t EmitNameValue(Operand& operand);
    ORX_DATATYPE EmitNameAddress(Operand& operand);  // 0 when it failed
    void LoadNameOperand(Operand& operand);          // nothing for an operand that is no name

private:
    void FoldRecordFields(AccessChain& chain);
    int16_t PrepareChainArguments(AccessChain& chain);
    int16_t EmitSubscripts(AccessEntry& entry);
    void EmitArrayIndex(const AccessEntry& entry);
    void EmitBase(AccessChain& chain, Operand& operand);
    bool EmitSimpleLoad(AccessChain& chain, Operand& operand);
    void KeepObject(AccessEntry& entry);
};
