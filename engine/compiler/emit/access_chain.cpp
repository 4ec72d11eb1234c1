#include "compiler/emit/access_chain.h"

#include "compiler/parser.h"
#include "core/codes/types.h"
#include "core/symbols/procedure_symbol.h"

namespace {

bool HasStorage(const orxSymbol& symbol) {
    return symbol.kind == orxSymbolKind::Variable || symbol.kind == orxSymbolKind::Parameter ||
           symbol.kind == orxSymbolKind::FunctionResult;
}

ORX_DATATYPE TypeOf(const orxNamePart& part) {
    return part.member ? part.member->resultType : part.symbol->type & ~ORX_DATATYPE_OPTIONAL;
}

// The value to assign is an argument of a property put, which may take it by value.
ORX_DATATYPE AssignedTypeOf(const orxProcDescriptor& put) {
    for (ORX_DATATYPE parameter : put.parameters)
        if (parameter & ORX_DATATYPE_RHS) return parameter & ~(ORX_DATATYPE_RHS | ORX_DATATYPE_BYVAL);
    return put.resultType;
}

}  // namespace

void orxAccessChain::MarkAddressOnly() {
    int i = last;
    while (entries[i].Is(orxAccessMerged)) i--;
    entries[i].flags |= orxAccessAddressOnly;
}

orxAccessChain orxAccessChains::BuildAccessChain(orxNamePart* first) {
    int count = 0;
    for (const orxNamePart* part = first; part; part = part->next) count++;
    orxAccessChain chain;
    chain.entries =
        static_cast<orxAccessEntry*>(compiler.arena.Allocate(sizeof(orxAccessEntry) * size_t(count)));
    chain.last = -1;
    for (orxNamePart* part = first; part; part = part->next) {
        orxAccessEntry& entry = *new (&chain.entries[++chain.last]) orxAccessEntry;
        entry.part = part;
        if (chain.last && orxIsObjectType(chain.entries[chain.last - 1].type))
            entry.flags |= orxAccessThroughObject;
        if (part->flags & orxPartLateBound) {  // the rest of the name belongs to it
            entry.type = ORX_DATATYPE_VARIANT;
            break;
        }
        entry.type = TypeOf(*part);
        if ((entry.type & ORX_DATATYPE_ARRAY) && part->arguments && !part->member)
            entry.flags |= orxAccessElement;
    }
    const orxAccessEntry& last = chain.Last();
    const orxProcDescriptor* member = last.part->member;
    chain.type = last.type;
    if (last.Is(orxAccessElement)) chain.type &= ~(ORX_DATATYPE_ARRAY | ORX_DATATYPE_DYNAMIC);
    chain.assignedType = member && member->IsPropertyPut() ? AssignedTypeOf(*member) : chain.type;
    FoldRecordFields(chain);
    return chain;
}

// Fields of a plain record variable become one access with a constant offset; fields of an array's element
// add their offset to the address.
void orxAccessChains::FoldRecordFields(orxAccessChain& chain) {
    for (int i = chain.last; i > 0; i--) {
        orxAccessEntry &entry = chain.entries[i], &previous = chain.entries[i - 1];
        if (entry.Is(orxAccessMerged) || !entry.part->symbol ||
            entry.part->symbol->kind != orxSymbolKind::Member || !orxIsRecordType(previous.type))
            continue;
        const orxSymbol& owner = *previous.part->symbol;
        entry.recordOffset =
            entry.recordOffset + static_cast<orxRecordMemberSymbol*>(entry.part->symbol)->offset;
        if ((previous.type & ORX_DATATYPE_ARRAY) || entry.Is(orxAccessElement) ||
            !(HasStorage(owner) || owner.kind == orxSymbolKind::Member))
            continue;
        previous.recordOffset = entry.recordOffset;
        previous.type = entry.type;
        previous.part->flags |= entry.part->flags & orxPartNotNothing;
        entry.recordOffset = {};
        entry.flags |= orxAccessMerged;
    }
}

int16_t orxAccessChains::PrepareChainArguments(orxAccessChain& chain) {
    for (int i = chain.last; i >= 0; i--) {
        orxAccessEntry& entry = chain.entries[i];
        if (entry.part->flags & orxPartLateBound) continue;
        if (entry.part->member) {
            if (entry.part->member->resultType != ORX_DATATYPE_VOID)
                compiler.calls.PushNewTemporary(entry.part->member->resultType);
            if (!compiler.calls.EmitCallArguments(entry)) return Message::AlreadyReported;
        } else if (entry.Is(orxAccessElement)) {
            if (int16_t error = EmitSubscripts(entry)) return error;
            entry.flags |= orxAccessAddressOnly;
        }
    }
    return 0;
}

int16_t orxAccessChains::EmitSubscripts(orxAccessEntry& entry) {
    std::vector<orxSavedOperand*> subscripts;
    bool isComplete = true;  // a(1, ) and a(x := 1) are nothing for arrays
    for (const orxArgumentList* cell = entry.part->arguments; cell; cell = cell->next) {
        if (!cell->item) continue;
        subscripts.insert(subscripts.begin(), cell->item);
        isComplete &= cell->item->operand.type != orxMissingArgument && !cell->item->name[0];
    }
    for (orxSavedOperand* subscript : subscripts)
        compiler.operands.EmitSaved(*subscript, ORX_DATATYPE_INTEGER);
    auto& array = *static_cast<orxVariableSymbol*>(entry.part->symbol);
    if (!array.arrayBounds) array.arrayBounds = std::make_unique<orxArrayBounds>();
    uint8_t& dimensions = array.arrayBounds->dimensions;
    bool isOpen = array.kind == orxSymbolKind::Parameter || (entry.type & ORX_DATATYPE_DYNAMIC);
    if (isOpen && isComplete && !dimensions) dimensions = uint8_t(subscripts.size());
    if (isComplete && !subscripts.empty() && dimensions == subscripts.size()) return 0;
    compiler.errors
        .With(subscripts.empty() ? "leave out the parentheses to pass the whole array"
                                 : "it has " + std::to_string(dimensions))
        .RaiseError(Message::WrongSubscriptCount, entry.part->name);
    return Message::AlreadyReported;
}

void orxAccessChains::EmitArrayIndex(orxAccessEntry& entry) {
    const auto& array = *static_cast<orxVariableSymbol*>(entry.part->symbol);
    bool isOpen = array.kind == orxSymbolKind::Parameter || (entry.type & ORX_DATATYPE_DYNAMIC);
    uint8_t dimensions = array.arrayBounds->dimensions;
    if (!entry.Is(orxAccessSaveIndex)) {
        if (isOpen)
            compiler.code.Emit(orxOpcode::DYNARRAY_INDEX, dimensions);
        else
            compiler.code.Emit(orxOpcode::ARRAY_INDEX);
        return;
    }
    entry.indexTemporary = compiler.storage.TemporaryOfType(ORX_DATATYPE_INTEGER);
    if (isOpen)
        compiler.code.Emit(orxOpcode::DYNARRAY_INDEX_SAVE, dimensions, entry.indexTemporary);
    else
        compiler.code.Emit(orxOpcode::ARRAY_INDEX_SAVE, entry.indexTemporary);
}

void orxAccessChains::KeepObject(orxAccessEntry& entry) {
    entry.temporary = compiler.storage.TemporaryOfType(entry.type);
    compiler.code.Emit(orxOpcode::NOPOP_O, entry.temporary);
}

void orxAccessChains::EmitBase(orxAccessChain& chain, orxOperand& operand) {
    orxAccessEntry& entry = chain.entries[0];
    const orxSymbol& symbol = *entry.part->symbol;
    bool notNothing = entry.part->flags & orxPartNotNothing;
    if (entry.part->member) {
        compiler.calls.EmitCallOpcode(entry);
        if (orxIsObjectType(entry.type)) compiler.variables.EmitDeref(entry.type, notNothing, operand);
        compiler.calls.PasteArgumentCopies(entry);
        if (orxIsObjectType(entry.type) && entry.Is(orxAccessKeepObject)) KeepObject(entry);
    } else if (HasStorage(symbol)) {
        const auto& variable = static_cast<const orxVariableSymbol&>(symbol);
        if (orxIsObjectType(entry.type) && !entry.Is(orxAccessAddressOnly)) {
            bool locked = compiler.variables.EmitLock(operand, 2);
            compiler.variables.EmitSymbolValue(variable, entry.type, notNothing, operand, entry.recordOffset);
            compiler.variables.EmitUnlock(locked);
            if (entry.Is(orxAccessKeepObject)) KeepObject(entry);
        } else {
            compiler.variables.PushSymbolAddress(variable, entry.recordOffset);
        }
    }
    if (entry.Is(orxAccessElement)) EmitArrayIndex(entry);
}

int16_t orxAccessChains::EmitAccessChain(orxAccessChain& chain, orxOperand& operand) {
    if (int16_t error = PrepareChainArguments(chain)) return error;
    EmitBase(chain, operand);
    bool onElement = chain.entries[0].Is(orxAccessElement);  // its address is on the stack, not its object
    for (int i = 1; i <= chain.last; i++) {
        orxAccessEntry& entry = chain.entries[i];
        if (entry.Is(orxAccessMerged)) continue;
        if (entry.Is(orxAccessThroughObject) && onElement) {
            compiler.code.Emit(orxOpcode::DEREF_NONULL);
            if (chain.entries[i - 1].Is(orxAccessKeepObject)) KeepObject(chain.entries[i - 1]);
            onElement = false;
        }
        if (entry.part->flags & orxPartLateBound)
            return compiler.lateBound.EncodeLateBoundCall(entry, chain.entries[i - 1].type);
        if (entry.recordOffset != orxOffsetPair{})
            compiler.code.Emit(orxOpcode::ADD_RECOFF, compiler.module.AddRecordOffset(entry.recordOffset));
        if (entry.Is(orxAccessElement)) EmitArrayIndex(entry);
        bool isField = !entry.part->member;
        onElement |= isField && orxIsObjectType(entry.type);
        if (i < chain.last) EmitAccessPart(chain, i, true, operand);
    }
    return 0;
}

bool orxAccessChains::EmitAccessPart(orxAccessChain& chain, int index, bool referenceWanted,
                                     orxOperand& operand) {
    orxAccessEntry& entry = chain.entries[index];
    if (entry.part->flags & orxPartLateBound) {
        compiler.lateBound.EmitDynBindGet(entry, operand.Is(orxOperandObject));
        return true;
    }
    if (!entry.part->member || !index) return false;
    compiler.calls.EmitCallOpcode(entry);
    orxTypeCode result = orxTypeCodeOf(entry.type);
    if (orxIsObjectType(result)) {
        if (!entry.Is(orxAccessAddressOnly))
            compiler.variables.EmitDeref(entry.type, entry.part->flags & orxPartNotNothing, operand);
        if (entry.Is(orxAccessKeepObject)) KeepObject(entry);
    } else if (result == orxTypeCode::Variant && !referenceWanted) {
        compiler.variables.EmitDeref(entry.type, false, operand);
    }
    compiler.calls.PasteArgumentCopies(entry);
    return true;
}

// Variables, parameters and fields of record variables need no chain.
bool orxAccessChains::EmitSimpleLoad(orxAccessChain& chain, orxOperand& operand) {
    const orxAccessEntry& first = chain.entries[0];
    const orxSymbol& symbol = *first.part->symbol;
    bool isParameter = symbol.kind == orxSymbolKind::Parameter;
    if (symbol.kind != orxSymbolKind::Variable && !isParameter) return false;
    if (first.part->arguments || (isParameter && (symbol.type & ORX_DATATYPE_ARRAY))) return false;
    for (int i = 1; i <= chain.last; i++)
        if (!chain.entries[i].Is(orxAccessMerged)) return false;
    bool locked = compiler.variables.EmitLock(operand, 2);
    compiler.variables.EmitSymbolValue(static_cast<const orxVariableSymbol&>(symbol), first.type,
                                       first.part->flags & orxPartNotNothing, operand, first.recordOffset);
    compiler.variables.EmitUnlock(locked);
    return true;
}

int16_t orxAccessChains::EmitChainValue(orxAccessChain& chain, orxOperand& operand) {
    if (operand.lockLevel && orxTypeCodeOf(chain.type) == orxTypeCode::FixedString) operand.lockLevel = 1;
    if (!EmitSimpleLoad(chain, operand)) {
        if (int16_t error = EmitAccessChain(chain, operand)) return error;
        const orxAccessEntry& last = chain.Last();
        bool isWholeArray = chain.type & ORX_DATATYPE_ARRAY;
        bool isLoadedObject =
            chain.last == 0 && orxIsObjectType(chain.type) && !last.Is(orxAccessAddressOnly);
        if (EmitAccessPart(chain, chain.last, false, operand))
            operand.lockLevel = 0;  // what a member gives belongs to nobody else
        else if (!isWholeArray && !isLoadedObject &&
                 (!last.part->member || orxTypeCodeOf(chain.type) == orxTypeCode::Variant))
            compiler.variables.EmitDeref(chain.type, last.part->flags & orxPartNotNothing, operand);
    }
    operand.type = chain.type;
    if (orxTypeCodeOf(chain.type) == orxTypeCode::FixedString && !(chain.type & ORX_DATATYPE_ARRAY))
        compiler.variables.ReadFixedString(operand);
    return 0;
}

int16_t orxAccessChains::EmitNameValue(orxOperand& operand) {
    constexpr uint16_t survivingFlags = orxOperandArgument | orxOperandObject | orxOperandNeverClass |
                                        orxOperandNeedsLock | orxOperandParenthesised;
    operand.codeOffset = compiler.code.Offset();
    orxAccessChain chain = BuildAccessChain(operand.path);
    int16_t error = EmitChainValue(chain, operand);
    if (error) operand.type = ORX_DATATYPE_INTEGER;
    operand.flags &= survivingFlags;
    operand.path = nullptr;
    return error;
}

ORX_DATATYPE orxAccessChains::EmitNameAddress(orxOperand& operand) {
    operand.codeOffset = compiler.code.Offset();
    orxAccessChain chain = BuildAccessChain(operand.path);
    chain.MarkAddressOnly();
    int16_t error = EmitAccessChain(chain, operand);
    operand.path = nullptr;
    operand.flags &= uint16_t(~orxOperandName);
    return error ? 0 : chain.type;
}

void orxAccessChains::LoadNameOperand(orxOperand& operand) {
    if (!operand.Is(orxOperandName)) return;
    EmitNameValue(operand);
    operand.flags |= orxOperandLoaded;
}
