#include "compiler/emit/reference_arguments.h"

#include "compiler/parser.h"
#include "core/codes/types.h"
#include "core/symbols/host_class.h"
#include "core/symbols/lookup.h"

namespace {}  // namespace

bool orxReferenceArguments::IsAddressable(const orxOperand& name) const {
    for (const orxNamePart* part = name.path; part; part = part->next)
        if (part->member || (part->flags & orxPartLateBound)) return false;
    return !(static_cast<const orxVariableSymbol*>(name.path->symbol)->flags & orxVariableMe) ||
           name.path->next;
}

// An object where a value is expected stands for its default member.
void orxReferenceArguments::ApplyArgumentDefaultMember(orxSavedOperand& argument) {
    orxOperand& operand = argument.operand;
    orxTypeCode wanted = orxTypeCodeOf(argument.parameterType);
    if (wanted == orxTypeCode::Variant || wanted == orxTypeCode::Any || orxIsObjectType(wanted)) return;
    orxClass* type =
        operand.type & ORX_DATATYPE_ARRAY ? nullptr : ClassFromType(compiler.instance, operand.type);
    while (type && !type->FindMember("")) type = type->parent;
    if (!type) return;
    orxNameResolver::LastPart(*operand.path).next = compiler.names.NewNamePart("");
    if (compiler.names.ResolveName(operand, orxResolveDeclare))
        compiler.operands.MakeIntegerOperand(operand, 1);
}

bool orxReferenceArguments::IsPassedDirectly(const orxSavedOperand& argument, ORX_DATATYPE type) const {
    ORX_DATATYPE wanted = argument.parameterType;
    if (wanted == type || orxTypeCodeOf(wanted) == orxTypeCode::Any || (wanted & type & ORX_DATATYPE_ARRAY))
        return true;
    return orxIsObjectType(wanted) && orxIsObjectType(type) &&
           IsDerivedFrom(compiler.instance, orxTypeHandleOf(type), orxTypeHandleOf(wanted));
}

int16_t orxReferenceArguments::EmitReferenceArgument(orxSavedOperand& argument, bool copiesAllowed) {
    orxOperand& operand = argument.operand;
    ApplyArgumentDefaultMember(argument);
    if (int16_t error = compiler.arguments.CheckByVal(argument)) return error;
    if (!operand.Is(orxOperandName)) {
        compiler.operands.MaterializeOperand(operand);
        int16_t error = compiler.arguments.PassByReference(argument);
        if (!error) compiler.arguments.ReferenceToTemporary(operand);
        return error;
    }
    bool addressable = IsAddressable(operand);
    operand.codeOffset = compiler.code.Offset();
    orxAccessChain chain = compiler.access.BuildAccessChain(operand.path);
    argument.argumentType = chain.type;
    operand.flags &= uint16_t(~orxOperandName);
    if (argument.flags & orxArgumentByValue) {
        int16_t error = compiler.access.EmitChainValue(chain, operand);
        return error ? error : compiler.arguments.PassByValue(argument);
    }
    if (addressable && IsPassedDirectly(argument, chain.type)) return PassAddress(argument, chain);
    return PassConvertedCopy(argument, chain, copiesAllowed);
}

int16_t orxReferenceArguments::PassAddress(orxSavedOperand& argument, orxAccessChain& chain) {
    orxOperand& operand = argument.operand;
    operand.type = chain.type;
    if (int16_t error = compiler.arguments.PassByReference(argument)) return error;
    chain.MarkAddressOnly();
    if (int16_t error = compiler.access.EmitAccessChain(chain, operand)) return error;
    bool isOwnParameter = chain.entries[0].part->symbol->kind == orxSymbolKind::Parameter;
    if (orxTypeCodeOf(argument.parameterType) == orxTypeCode::ObjectOutput && isOwnParameter) {
        compiler.image.RegisterClassReference(argument.parameterType);
        compiler.code.Emit(orxOpcode::CHK_OBJ_BYREF, orxTypeHandleOf(argument.parameterType));
    }
    return 0;
}

// The put that takes what the property at the chain's end gives; null when it can't be written.
const orxProcDescriptor* orxReferenceArguments::MatchingPut(orxAccessChain& chain) {
    orxAccessEntry& last = chain.Last();
    orxClass* type = last.Is(orxAccessThroughObject)
                         ? ClassFromType(compiler.instance, chain.entries[chain.last - 1].type)
                         : nullptr;
    if (!type || !last.part->member) return nullptr;
    for (; type; type = type->parent) {
        orxProcedureSymbol* member = type->FindRegisteredMember(last.part->name);
        if (!member) continue;
        if (auto* put =
                compiler.overloads.FindExactOverload(member->overloads.get(), *last.part->member,
                                                     uint16_t(orxInvokeKind::PropertySet), chain.type))
            return put;
    }
    return nullptr;
}

int16_t orxReferenceArguments::PassConvertedCopy(orxSavedOperand& argument, orxAccessChain& chain,
                                                 bool writeBack) {
    orxOperand& operand = argument.operand;
    orxAccessEntry& last = chain.Last();
    bool isLateBound = last.part->flags & orxPartLateBound;
    writeBack = writeBack && !orxIsObjectType(chain.type) && !orxIsObjectType(argument.parameterType);
    const orxProcDescriptor* put = writeBack ? MatchingPut(chain) : nullptr;
    writeBack = writeBack && (isLateBound || put || !last.part->member);
    if (put) {
        chain.entries[chain.last - 1].flags |= orxAccessKeepObject;
        for (orxArgumentList* cell = last.part->arguments; cell; cell = cell->next)
            if (cell->item) cell->item->flags |= orxArgumentKeepCopy;
    }
    if (writeBack)
        for (int i = 0; i <= chain.last; i++)
            if (chain.entries[i].Is(orxAccessElement)) chain.entries[i].flags |= orxAccessSaveIndex;

    uint16_t bindingSlot = 0;
    if (isLateBound && writeBack) {
        if (int16_t error = compiler.access.EmitAccessChain(chain, operand)) return error;
        bindingSlot = compiler.lateBound.EmitDynBindForCopyBack(last);
        operand.type = ORX_DATATYPE_VARIANT;
    } else if (int16_t error = compiler.access.EmitChainValue(chain, operand)) {
        return error;
    }
    if (!last.part->member) operand.flags |= orxOperandLoaded;
    if (int16_t error = compiler.arguments.PassByReference(argument)) return error;
    if (writeBack) operand.flags |= orxOperandLoaded;  // a text too is read from a copy after the call
    ORX_DATATYPE passed = operand.type;
    std::optional<uint16_t> slot = compiler.arguments.ReferenceToTemporary(operand);
    if (!writeBack || !slot) return 0;

    uint16_t start = compiler.code.Offset();
    if (isLateBound)
        compiler.copyBack.WriteLateBound(bindingSlot, passed, *slot);
    else if (put)
        compiler.copyBack.WriteProperty(chain, const_cast<orxProcDescriptor&>(*put), passed, *slot);
    else
        compiler.copyBack.WriteVariable(chain, passed, *slot);
    argument.code = compiler.code.Cut(start);
    argument.flags |= orxArgumentCopyBack;
    return 0;
}
