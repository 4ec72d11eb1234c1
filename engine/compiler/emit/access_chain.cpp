#include "compiler/emit/access_chain.h"

#include <cmath>

#include "compiler/parser.h"
#include "core/codes/types.h"
#include "core/symbols/procedure_symbol.h"

namespace {

bool hasStorage(const Symbol& symbol) {
    return symbol.kind == SymbolKind::Variable || symbol.kind == SymbolKind::Parameter ||
           symbol.kind == SymbolKind::FunctionResult;
}

ORX_DATATYPE typeOf(const NamePart& part) {
    return part.member ? part.member->resultType : part.symbol->type & ~ORX_DATATYPE_OPTIONAL;
}

// The value to assign is an argument of a property put, which may take it by value.
ORX_DATATYPE assignedTypeOf(const ProcDescriptor& put) {
    for (ORX_DATATYPE parameter : put.parameters)
        if (parameter & ORX_DATATYPE_RHS) return parameter & ~(ORX_DATATYPE_RHS | ORX_DATATYPE_BYVAL);
    return put.resultType;
}

}  // namespace

ORX_DATATYPE AccessEntry::ValueType() const {
    return Is(accessElement) ? type & ~(ORX_DATATYPE_ARRAY | ORX_DATATYPE_DYNAMIC) : type;
}

static AccessEntry& unmerged(AccessEntry* entry) {
    while (entry->Is(accessMerged)) entry--;
    return *entry;
}

AccessEntry& AccessChain::OwnerOf(int index) const {
    return unmerged(&entries[index - 1]);
}

void AccessChain::MarkAddressOnly() {
    unmerged(&entries[last]).flags |= accessAddressOnly;
}

AccessChain AccessChains::BuildAccessChain(NamePart* first) {
    int count = 0;
    for (const NamePart* part = first; part; part = part->next) count++;
    AccessChain chain;
    chain.entries = static_cast<AccessEntry*>(compiler.arena.Allocate(sizeof(AccessEntry) * size_t(count)));
    chain.last = -1;
    for (NamePart* part = first; part; part = part->next) {
        AccessEntry& entry = *new (&chain.entries[++chain.last]) AccessEntry;
        entry.part = part;
        if (chain.last && isObjectType(chain.entries[chain.last - 1].type))
            entry.flags |= accessThroughObject;
        if (part->flags & partLateBound) {  // the rest of the name belongs to it
            entry.type = ORX_DATATYPE_VARIANT;
            break;
        }
        entry.type = typeOf(*part);
        if ((entry.type & ORX_DATATYPE_ARRAY) && part->arguments && !part->member)
            entry.flags |= accessElement;
    }
    const AccessEntry& last = chain.Last();
    const ProcDescriptor* member = last.part->member;
    chain.type = last.ValueType();
    chain.assignedType = member && member->IsPropertyPut() ? assignedTypeOf(*member) : chain.type;
    FoldRecordFields(chain);
    return chain;
}

// Fields of a plain record variable become one access with a constant offset; fields of an array's element
// add their offset to the address.
void AccessChains::FoldRecordFields(AccessChain& chain) {
    for (int i = chain.last; i > 0; i--) {
        AccessEntry &entry = chain.entries[i], &previous = chain.entries[i - 1];
        if (entry.Is(accessMerged) || !entry.part->symbol || entry.part->symbol->kind != SymbolKind::Member ||
            !isRecordType(previous.type))
            continue;
        const Symbol& owner = *previous.part->symbol;
        entry.recordOffset =
            entry.recordOffset + static_cast<RecordMemberSymbol*>(entry.part->symbol)->offset;
        if ((previous.type & ORX_DATATYPE_ARRAY) || entry.Is(accessElement) ||
            !(hasStorage(owner) || owner.kind == SymbolKind::Member))
            continue;
        previous.recordOffset = entry.recordOffset;
        previous.type = entry.type;
        previous.part->flags |= entry.part->flags & partNotNothing;
        entry.recordOffset = {};
        entry.flags |= accessMerged;
    }
}

int16_t AccessChains::PrepareChainArguments(AccessChain& chain) {
    for (int i = chain.last; i >= 0; i--) {
        AccessEntry& entry = chain.entries[i];
        if (entry.part->flags & partLateBound) continue;
        if (entry.part->member) {
            if (entry.part->member->resultType != ORX_DATATYPE_VOID)
                compiler.calls.PushNewTemporary(entry.part->member->resultType);
            if (!compiler.calls.EmitCallArguments(entry)) return Message::AlreadyReported;
        } else if (entry.Is(accessElement)) {
            if (int16_t error = EmitSubscripts(entry)) return error;
            entry.flags |= accessAddressOnly;
        }
    }
    return 0;
}

int16_t AccessChains::EmitSubscripts(AccessEntry& entry) {
    std::vector<SavedOperand*> subscripts;
    bool isComplete = true;  // a(1, ) and a(x := 1) are nothing for arrays
    for (const ArgumentList* cell = entry.part->arguments; cell; cell = cell->next) {
        if (!cell->item) continue;
        subscripts.insert(subscripts.begin(), cell->item);
        isComplete &= cell->item->operand.type != missingArgument && !cell->item->name[0];
    }
    for (SavedOperand* subscript : subscripts) {
        compiler.operands.EmitSaved(*subscript, ORX_DATATYPE_INTEGER);
    }
    auto& array = *static_cast<VariableSymbol*>(entry.part->symbol);
    if (!array.arrayBounds) array.arrayBounds = std::make_unique<ArrayBounds>();
    uint8_t& dimensions = array.arrayBounds->dimensions;
    bool isOpen = array.kind == SymbolKind::Parameter || (entry.type & ORX_DATATYPE_DYNAMIC);
    if (isOpen && isComplete && !dimensions) dimensions = uint8_t(subscripts.size());
    if (isComplete && !subscripts.empty() && dimensions == subscripts.size()) return 0;
    compiler.errors.With("it has " + std::to_string(dimensions))
        .RaiseError(Message::WrongSubscriptCount, entry.part->name);
    return Message::AlreadyReported;
}

void AccessChains::EmitArrayIndex(const AccessEntry& entry) {
    const auto& array = *static_cast<VariableSymbol*>(entry.part->symbol);
    bool isOpen = array.kind == SymbolKind::Parameter || (entry.type & ORX_DATATYPE_DYNAMIC);
    uint8_t dimensions = array.arrayBounds->dimensions;
    if (isOpen)
        compiler.code.Emit(Opcode::DYNARRAY_INDEX, dimensions);
    else
        compiler.code.Emit(Opcode::ARRAY_INDEX);
}

void AccessChains::KeepObject(AccessEntry& entry) {
    entry.temporary = compiler.storage.TemporaryOfType(entry.ValueType());
    compiler.code.Emit(Opcode::NOPOP_O, entry.temporary);
}

void AccessChains::EmitBase(AccessChain& chain, Operand& operand) {
    AccessEntry& entry = chain.entries[0];
    const Symbol& symbol = *entry.part->symbol;
    bool notNothing = entry.part->flags & partNotNothing;
    if (entry.part->member) {
        compiler.calls.EmitCallOpcode(entry);
        if (isObjectType(entry.type)) compiler.variables.EmitDeref(entry.type, notNothing, operand);
        compiler.calls.PasteArgumentCopies(entry);
        if (isObjectType(entry.type) && entry.Is(accessKeepObject)) KeepObject(entry);
    } else if (hasStorage(symbol)) {
        const auto& variable = static_cast<const VariableSymbol&>(symbol);
        if (isObjectType(entry.type) && !entry.Is(accessAddressOnly)) {
            bool locked = compiler.variables.EmitLock(operand, 2);
            compiler.variables.EmitSymbolValue(variable, entry.type, notNothing, operand, entry.recordOffset);
            compiler.variables.EmitUnlock(locked);
            if (entry.Is(accessKeepObject)) KeepObject(entry);
        } else {
            compiler.variables.PushSymbolAddress(variable, entry.recordOffset);
        }
    }
    if (entry.Is(accessElement)) EmitArrayIndex(entry);
}

int16_t AccessChains::EmitAccessChain(AccessChain& chain, Operand& operand) {
    if (int16_t error = PrepareChainArguments(chain)) return error;
    EmitBase(chain, operand);
    bool onElement = chain.entries[0].Is(accessElement);  // its address is on the stack, not its object
    for (int i = 1; i <= chain.last; i++) {
        AccessEntry& entry = chain.entries[i];
        if (entry.Is(accessMerged)) continue;
        if (entry.Is(accessThroughObject) && onElement) {
            compiler.code.Emit(Opcode::DEREF_NONULL);
            if (AccessEntry& owner = chain.OwnerOf(i); owner.Is(accessKeepObject)) KeepObject(owner);
            onElement = false;
        }
        if (entry.part->flags & partLateBound)
            return compiler.lateBound.EncodeLateBoundCall(entry, chain.entries[i - 1].type);
        if (entry.recordOffset != OffsetPair{})
            compiler.code.Emit(Opcode::ADD_RECOFF, compiler.module.AddRecordOffset(entry.recordOffset));
        if (entry.Is(accessElement)) EmitArrayIndex(entry);
        bool isField = !entry.part->member;
        onElement |= isField && isObjectType(entry.type);
        if (i < chain.last) EmitAccessPart(chain, i, true, operand);
    }
    return 0;
}

bool AccessChains::EmitAccessPart(AccessChain& chain, int index, bool referenceWanted, Operand& operand) {
    AccessEntry& entry = chain.entries[index];
    if (entry.part->flags & partLateBound) {
        compiler.lateBound.EmitDynBindGet(entry, operand.Is(operandObject));
        return true;
    }
    if (!entry.part->member || !index) return false;
    compiler.calls.EmitCallOpcode(entry);
    TypeCode result = typeCodeOf(entry.type);
    if (isObjectType(result)) {
        if (!entry.Is(accessAddressOnly))
            compiler.variables.EmitDeref(entry.type, entry.part->flags & partNotNothing, operand);
        if (entry.Is(accessKeepObject)) KeepObject(entry);
    } else if (result == TypeCode::Variant && !referenceWanted) {
        compiler.variables.EmitDeref(entry.type, false, operand);
    }
    compiler.calls.PasteArgumentCopies(entry);
    return true;
}

// Variables, parameters and fields of record variables need no chain.
bool AccessChains::EmitSimpleLoad(AccessChain& chain, Operand& operand) {
    const AccessEntry& first = chain.entries[0];
    const Symbol& symbol = *first.part->symbol;
    bool isParameter = symbol.kind == SymbolKind::Parameter;
    if (symbol.kind != SymbolKind::Variable && !isParameter) return false;
    if (first.part->arguments || (isParameter && (symbol.type & ORX_DATATYPE_ARRAY))) return false;
    for (int i = 1; i <= chain.last; i++)
        if (!chain.entries[i].Is(accessMerged)) return false;
    bool locked = compiler.variables.EmitLock(operand, 2);
    compiler.variables.EmitSymbolValue(static_cast<const VariableSymbol&>(symbol), first.type,
                                       first.part->flags & partNotNothing, operand, first.recordOffset);
    compiler.variables.EmitUnlock(locked);
    return true;
}

int16_t AccessChains::EmitChainValue(AccessChain& chain, Operand& operand) {
    if (operand.lockLevel && typeCodeOf(chain.type) == TypeCode::FixedString) operand.lockLevel = 1;
    if (!EmitSimpleLoad(chain, operand)) {
        if (int16_t error = EmitAccessChain(chain, operand)) return error;
        AccessEntry& last = chain.Last();
        if (last.Is(accessKeepAddress)) {
            last.temporary = compiler.storage.TemporaryOfType(ORX_DATATYPE_LONG);
            compiler.code.Emit(Opcode::NOPOP_4, last.temporary);
        }
        bool isWholeArray = chain.type & ORX_DATATYPE_ARRAY;
        bool isLoadedObject = chain.last == 0 && isObjectType(chain.type) && !last.Is(accessAddressOnly);
        if (EmitAccessPart(chain, chain.last, false, operand))
            operand.lockLevel = 0;  // the result of a member belongs to this statement
        else if (!isWholeArray && !isLoadedObject &&
                 (!last.part->member || typeCodeOf(chain.type) == TypeCode::Variant))
            compiler.variables.EmitDeref(chain.type, last.part->flags & partNotNothing, operand);
    }
    operand.type = chain.type;
    if (typeCodeOf(chain.type) == TypeCode::FixedString && !(chain.type & ORX_DATATYPE_ARRAY))
        compiler.variables.ReadFixedString(operand);
    return 0;
}

int16_t AccessChains::EmitNameValue(Operand& operand) {
    constexpr uint16_t survivingFlags =
        operandArgument | operandObject | operandNeverClass | operandNeedsLock | operandParenthesised;
    operand.codeOffset = compiler.code.Offset();
    AccessChain chain = BuildAccessChain(operand.path);
    int16_t error = EmitChainValue(chain, operand);
    if (error) operand.type = ORX_DATATYPE_INTEGER;
    operand.flags &= survivingFlags;
    operand.path = nullptr;
    return error;
}

ORX_DATATYPE AccessChains::EmitNameAddress(Operand& operand) {
    operand.codeOffset = compiler.code.Offset();
    AccessChain chain = BuildAccessChain(operand.path);
    chain.MarkAddressOnly();
    int16_t error = EmitAccessChain(chain, operand);
    operand.path = nullptr;
    operand.flags &= uint16_t(~operandName);
    return error ? 0 : chain.type;
}

void AccessChains::LoadNameOperand(Operand& operand) {
    if (!operand.Is(operandName)) return;
    bool isCall = NameResolver::LastPart(*operand.path).member;
    EmitNameValue(operand);
    if (!isCall) operand.flags |= operandLoaded;
}
