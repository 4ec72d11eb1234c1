/*
 * Emits the code for call arguments that are written as names, and decides whether the procedure
 * gets the address of the variable, a temporary that holds the object, or a converted copy.
 * EmitReferenceArgument leads the way: it applies the default member, builds the access chain, and
 * lets the chain's type and the parameter's type choose among PassAddress, PassObject and
 * PassConvertedCopy. The steps return 0 or an error code, and the first error ends the work. Code
 * that writes a copy back is emitted at once, but then cut out and kept in the argument.
 */
#include "compiler/emit/reference_arguments.h"

#include <algorithm>

#include "compiler/parser.h"
#include "core/codes/types.h"
#include "core/symbols/host_class.h"
#include "core/symbols/lookup.h"

bool ReferenceArguments::IsAddressable(const Operand& name) const {
    for (const NamePart* part = name.path; part; part = part->next)
        if (part->member || (part->flags & partLateBound)) return false;
    // Me alone is refused, but Me with a further part behind it passes, because the name then
    // leads to something inside the object.
    return !(static_cast<const VariableSymbol*>(name.path->symbol)->flags & variableMe) || name.path->next;
}

// An object where a value is expected stands for its default member.
void ReferenceArguments::ApplyArgumentDefaultMember(SavedOperand& argument) {
    Operand& operand = argument.operand;
    TypeCode wanted = typeCodeOf(argument.parameterType);
    // These parameters can take the object itself, so no default member is looked for.
    if (wanted == TypeCode::Variant || wanted == TypeCode::Any || isObjectType(wanted)) return;
    // An array has no default member even if its elements are objects. The default member is
    // registered under the empty name, and the search climbs through the parents until a class has
    // it.
    HostClass* type =
        operand.type & ORX_DATATYPE_ARRAY ? nullptr : classFromType(compiler.instance, operand.type);
    while (type && !type->FindMember("")) type = type->parent;
    if (!type) return;
    // The empty part is added to the path and the name resolved again, as if the member had been
    // written out. A nonzero result means failure; the integer 1 then takes the operand's place,
    // so that the following steps still have something to work on.
    NameResolver::LastPart(*operand.path).next = compiler.names.NewNamePart("");
    if (compiler.names.ResolveName(operand, resolveDeclare)) compiler.operands.MakeIntegerOperand(operand, 1);
}

bool ReferenceArguments::IsPassedDirectly(const SavedOperand& argument, ORX_DATATYPE type) const {
    ORX_DATATYPE wanted = argument.parameterType;
    // Two arrays match whatever their elements are, because only the array bit is compared here.
    if (wanted == type || typeCodeOf(wanted) == TypeCode::Any || (wanted & type & ORX_DATATYPE_ARRAY))
        return true;
    // A derived object fits a parameter of its base class, but not the other way round.
    return isObjectType(wanted) && isObjectType(type) &&
           isDerivedFrom(compiler.instance, typeHandleOf(type), typeHandleOf(wanted));
}

// The host may give its variable another object during the call.
bool ReferenceArguments::IsObjectOfHost(const SavedOperand& argument, const AccessChain& chain) {
    // An output parameter needs the variable's own address, since an object written into a
    // temporary would not reach the variable.
    bool isOutput = typeCodeOf(argument.parameterType) == TypeCode::ObjectOutput;
    return isSingleObject(chain.type) && !isOutput && NameResolver::IsOfHost(*chain.entries[0].part);
}

// A procedure that is called for an argument before this one may change the variable. Functions of the
// language only read what they get.
bool ReferenceArguments::NeedsCopy(const SavedOperand& argument, const AccessChain& chain) {
    const ProcDescriptor* called = argument.procedure;
    // Without a known procedure, or with a builtin that returns nothing, no copy is asked for: the
    // procedure may have to write through the reference.
    bool onlyReads = called && called->convention == int32_t(CallingConvention::Builtin) &&
                     called->resultType != ORX_DATATYPE_VOID;
    bool isText = chain.type == ORX_DATATYPE_STRING || chain.type == ORX_DATATYPE_VARIANT;
    return (argument.flags & argumentBehindCall) && onlyReads && isText;
}

int16_t ReferenceArguments::EmitReferenceArgument(SavedOperand& argument, bool copiesAllowed) {
    Operand& operand = argument.operand;
    // Must come first, because it can lengthen the name or replace it by a constant, and the tests
    // below look at the result.
    ApplyArgumentDefaultMember(argument);
    if (int16_t error = compiler.arguments.CheckByVal(argument)) return error;
    if (!operand.Is(operandName)) {
        compiler.operands.MaterializeOperand(operand);
        int16_t error = compiler.arguments.PassByReference(argument);
        if (!error) compiler.arguments.ReferenceToTemporary(operand);
        return error;
    }
    bool addressable = IsAddressable(operand);
    operand.codeOffset = compiler.code.Offset();
    AccessChain chain = compiler.access.BuildAccessChain(operand.path);
    argument.argumentType = chain.type;
    operand.flags &= uint16_t(~operandName);
    if (argument.flags & argumentByValue) {
        int16_t error = compiler.access.EmitChainValue(chain, operand);
        return error ? error : compiler.arguments.PassByValue(argument);
    }
    // Both tests are needed. An Integer variable given for a Long parameter has an address but the
    // wrong type; the result of a property may have the right type but has no address.
    if (addressable && IsPassedDirectly(argument, chain.type)) {
        if (IsObjectOfHost(argument, chain)) return PassObject(argument, chain);
        if (!NeedsCopy(argument, chain)) return PassAddress(argument, chain);
    }
    return PassConvertedCopy(argument, chain, copiesAllowed);
}

int16_t ReferenceArguments::PassAddress(SavedOperand& argument, AccessChain& chain) {
    Operand& operand = argument.operand;
    operand.type = chain.type;
    if (int16_t error = compiler.arguments.PassByReference(argument)) return error;
    // Must precede EmitAccessChain, so that the chain ends with the address and not with the
    // loaded value.
    chain.MarkAddressOnly();
    if (int16_t error = compiler.access.EmitAccessChain(chain, operand)) return error;
    bool isOwnParameter = chain.entries[0].part->symbol->kind == SymbolKind::Parameter;
    if (typeCodeOf(argument.parameterType) == TypeCode::ObjectOutput && isOwnParameter) {
        // The class is registered before the check is emitted, because the opcode carries its type
        // handle.
        compiler.image.RegisterClassReference(argument.parameterType);
        compiler.code.Emit(Opcode::CHK_OBJ_BYREF, typeHandleOf(argument.parameterType));
    }
    return 0;
}

// A variable without a name holds it during the call.
int16_t ReferenceArguments::PassObject(SavedOperand& argument, AccessChain& chain) {
    Operand& operand = argument.operand;
    if (int16_t error = compiler.access.EmitChainValue(chain, operand)) return error;
    if (int16_t error = compiler.arguments.PassByReference(argument)) return error;
    // The procedure gets the address of the temporary, so the object stays held there even if the
    // host's variable changes.
    compiler.variables.PushSymbolAddress(
        *static_cast<VariableSymbol*>(compiler.declarations.DeclareTemporary(operand)));
    return 0;
}

// The put that takes what the property at the chain's end gives; null when it can't be written.
const ProcDescriptor* ReferenceArguments::MatchingPut(AccessChain& chain) {
    AccessEntry& last = chain.Last();
    // Only a part reached through an object has a class to search, and that class is the type of
    // the entry before it, hence last - 1.
    HostClass* type = last.Is(accessThroughObject)
                          ? classFromType(compiler.instance, chain.entries[chain.last - 1].type)
                          : nullptr;
    if (!type || !last.part->member) return nullptr;
    for (; type; type = type->parent) {
        ProcedureSymbol* member = type->FindRegisteredMember(last.part->name);
        // A class that has the name but no put for exactly this type does not end the search; its
        // parents are still asked.
        if (!member) continue;
        if (auto* put = compiler.overloads.FindExactOverload(member->overloads.get(), *last.part->member,
                                                             uint16_t(InvokeKind::PropertySet), chain.type))
            return put;
    }
    return nullptr;
}

int16_t ReferenceArguments::PassConvertedCopy(SavedOperand& argument, AccessChain& chain, bool writeBack) {
    Operand& operand = argument.operand;
    AccessEntry& last = chain.Last();
    bool isLateBound = last.part->flags & partLateBound;
    // Objects are not written back, whether the variable or the parameter has the object type.
    writeBack = writeBack && !isObjectType(chain.type) && !isObjectType(argument.parameterType);
    const ProcDescriptor* put = writeBack ? MatchingPut(chain) : nullptr;
    // What remains is a late-bound member, a property with a matching put, or a plain variable,
    // element or field. A property that can't be written is passed as a mere copy.
    writeBack = writeBack && (isLateBound || put || !last.part->member);
    // The put needs the same object and the same arguments as the read. These flags must be set
    // before the chain is emitted, or nothing would be kept for it.
    if (put) {
        chain.OwnerOf(chain.last).flags |= accessKeepObject;
        for (ArgumentList* cell = last.part->arguments; cell; cell = cell->next)
            if (cell->item) cell->item->flags |= argumentKeepCopy;
    }
    bool isPartOfElement = std::any_of(chain.entries, chain.entries + chain.last + 1,
                                       [](const AccessEntry& entry) { return entry.Is(accessElement); });
    // The element's address is kept so that the write goes to the element that was read, without
    // working out its index again.
    if (writeBack && isPartOfElement && !last.part->member && !isLateBound) last.flags |= accessKeepAddress;

    uint16_t bindingSlot = 0;
    if (isLateBound && writeBack) {
        if (int16_t error = compiler.access.EmitAccessChain(chain, operand)) return error;
        bindingSlot = compiler.lateBound.EmitDynBindForCopyBack(last);
        operand.type = ORX_DATATYPE_VARIANT;
    } else if (int16_t error = compiler.access.EmitChainValue(chain, operand)) {
        return error;
    }
    if (!last.part->member) operand.flags |= operandLoaded;
    if (int16_t error = compiler.arguments.PassByReference(argument)) return error;
    if (!writeBack) {
        compiler.arguments.ReferenceToTemporary(operand);
        return 0;
    }
    // Without a copy there is nothing to write back, and that is no error.
    std::optional<PassedCopy> copy = compiler.copyBack.Pass(operand);
    if (!copy) return 0;

    // The write-back belongs behind the call, but the chain and the copy are at hand now. Its code
    // is therefore emitted here, cut from the stream again and stored in argument.code, with
    // argumentCopyBack as the sign that it is there.
    uint16_t start = compiler.code.Offset();
    uint16_t jump = compiler.copyBack.BeginIfChanged(*copy);
    if (isLateBound)
        compiler.copyBack.WriteLateBound(bindingSlot, *copy);
    else if (put)
        compiler.copyBack.WriteProperty(chain, const_cast<ProcDescriptor&>(*put), *copy);
    else
        compiler.copyBack.WriteVariable(chain, *copy);
    compiler.copyBack.EndIfChanged(jump);
    argument.code = compiler.code.Cut(start);
    argument.flags |= argumentCopyBack;
    return 0;
}
