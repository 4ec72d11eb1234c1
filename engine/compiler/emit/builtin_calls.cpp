/*
 * Builds calls of built-in routines for statements and for functions whose syntax the parser
 * handles itself. Most calls are made up as a name operand with an argument list and sent through
 * the same path as a call in the source. A call by id fixes the exact overload beforehand, while a
 * call by name leaves the choice to name resolution. Array bounds and implicit module calls push
 * their operands and write the instruction directly. Argument lists are linked from the last
 * argument to the first, the order in which CallCode pushes them.
 */
#include "compiler/emit/builtin_calls.h"

#include "compiler/parser.h"
#include "core/codes/types.h"
#include "core/symbols/lookup.h"
#include "core/symbols/procedure_symbol.h"
#include "core/symbols/type_descriptor.h"
#include "platform/letter_case.h"

namespace {

// Overloads of a routine share one symbol, so the row number kept in memberId tells them apart.
// The descriptor found stays owned by the symbol; null means that no built-in form has this row.
ProcDescriptor* findRow(ProcedureSymbol& routine, BuiltinId row) {
    for (ProcDescriptor* form = routine.overloads.get(); form; form = form->next.get())
        if (form->convention == int32_t(CallingConvention::Builtin) && form->memberId == uint32_t(row))
            return form;
    return nullptr;
}

}  // namespace

// Presets both symbol and member, so that the overload is the one asked for whatever the types of
// the arguments.
Operand BuiltinCalls::RowCall(BuiltinId row, std::initializer_list<SavedOperand*> arguments) {
    const Builtin& builtin = builtinRow(row);
    NamePart* part = compiler.names.NewNamePart(builtin.name);
    auto* routine = static_cast<ProcedureSymbol*>(findBuiltinSymbol(builtin.name, compiler.instance));
    part->symbol = routine;
    part->member = findRow(*routine, row);
    // Marks the call as a statement. CallCode::CheckCallResultType refuses a routine without a
    // result when the name part isn't marked so.
    if (builtin.resultType == ORX_DATATYPE_VOID) part->declaredType = ORX_DATATYPE_VOID;
    // Each cell goes in front of the previous ones: {a, b} becomes the list b, a.
    for (SavedOperand* argument : arguments)
        part->arguments = compiler.operands.NewArgumentCell(argument, part->arguments);
    Operand call{};
    call.flags = operandName;
    call.path = part;
    call.type = builtin.resultType;
    return call;
}

void BuiltinCalls::CallBuiltinById(BuiltinId row, std::initializer_list<SavedOperand*> arguments) {
    Operand call = RowCall(row, arguments);
    // After a failure there is no value to drop, so the pop depends on a zero return as well as on
    // a result type.
    if (!compiler.access.EmitNameValue(call) && call.type != ORX_DATATYPE_VOID)
        compiler.variables.EmitPop(call.type);
}

void BuiltinCalls::CallBuiltinById(BuiltinId row, std::initializer_list<SavedOperand*> arguments,
                                   Operand& result) {
    result = RowCall(row, arguments);
    compiler.access.EmitNameValue(result);
}

void BuiltinCalls::CallBuiltinByName(const char* name, bool stringSuffix, Operand& result,
                                     ArgumentList* arguments) {
    // With case-sensitive names a routine is found only as the table spells it.
    if (compiler.HasCaseSensitiveNames())
        for (const Builtin& row : builtinTable)
            if (platform::equalNoCase(row.name, name)) {
                // The table's spelling replaces the caller's for the lookup that follows.
                name = row.name;
                break;
            }
    NamePart* part = compiler.names.NewNamePart(name);
    // The String type acts like a $ suffix in the source and is checked against the routine's
    // result type when the arguments are written.
    part->declaredType = stringSuffix ? ORX_DATATYPE_STRING : ORX_DATATYPE_NONE;
    // Date is a call also where a name needs parentheses to be one.
    part->arguments = arguments ? arguments : compiler.operands.NewArgumentCell(nullptr, nullptr);
    result = {};
    result.flags = operandName;
    result.path = part;
    // A nonzero return means that the name wasn't resolved. The result then becomes an error
    // operand and no call is written.
    if (compiler.names.ResolveName(result, resolveDeclare))
        compiler.operands.ErrorOperand(result);
    else
        compiler.access.EmitNameValue(result);
}

// The row indexes builtinTable without a range check, so callers have to pass a valid one.
void BuiltinCalls::EmitBuiltin(uint16_t row) {
    // Close does what Reset does, and may do so where Reset is switched off.
    if (row != uint16_t(BuiltinId::Reset)) compiler.CheckEnabled(builtinTable[row].keywordId);
    compiler.code.Emit(Opcode::BUILTIN, row);
    TypeCode result = typeCodeOf(builtinTable[row].resultType);
    if (result == TypeCode::Variant || isObjectType(result)) compiler.storage.NoteTemporary();
}

// Picks one of four outcomes: a constant String is measured now, other Strings and Variants get a
// call at run time, any other named operand gives the size of its type, and the rest is an error.
// An array counts neither as text nor as Variant, so it can only reach the last two.
void BuiltinCalls::LengthOperand(Operand& result, Operand& argument, const char* ofString,
                                 const char* ofVariant) {
    ORX_DATATYPE type = compiler.operands.ValueType(argument);
    TypeCode code = typeCodeOf(type);
    bool isText = code == TypeCode::String && !(type & ORX_DATATYPE_ARRAY);
    // Has to stand before the general text case, which would otherwise write a call for a length
    // that is already known.
    if (isText && argument.Is(operandConstant)) {
        compiler.operands.MakeLongOperand(result, int32_t(OrxStringLen(argument.constant.asString)));
    } else if (isText || (code == TypeCode::Variant && !(type & ORX_DATATYPE_ARRAY))) {
        SavedOperand* saved = compiler.operands.MakeArgument(argument);
        CallBuiltinByName(isText ? ofString : ofVariant, false, result,
                          compiler.operands.NewArgumentCell(saved, nullptr));
    } else if (argument.Is(operandName)) {
        compiler.operands.MakeLongOperand(result, sizeOfType(compiler.instance, type).packed);
    } else {
        compiler.errors.RaiseError(Message::LenNeedsVariable);
        compiler.operands.MakeErrorOperand(result);
    }
}

void BuiltinCalls::LenOperand(Operand& result, Operand& argument) {
    LengthOperand(result, argument, "len", "_lenvar");
}

void BuiltinCalls::LenBOperand(Operand& result, Operand& argument) {
    LengthOperand(result, argument, "lenb", "_lenbvar");
}

// The Variant form is chosen from the first cell of the list. With no argument the plain form is
// called, which leaves the complaint about the count to the usual call checks.
void BuiltinCalls::AbsOperand(Operand& result, ArgumentList* arguments) {
    bool isVariant = arguments && arguments->item &&
                     typeCodeOf(compiler.operands.ValueType(arguments->item->operand)) == TypeCode::Variant;
    CallBuiltinByName(isVariant ? "_ABSVAR" : "ABS", false, result, arguments);
}

// The stack receives the result's place, the dimension, the array's address and the context, in
// this order, before the instruction. The result's code offset points to the first of these
// pushes, so that the operand covers the whole sequence.
void BuiltinCalls::ArrayBoundCall(BuiltinId row, Operand& array, Operand& result, SavedOperand* dimension) {
    result = {};
    result.type = ORX_DATATYPE_INTEGER;
    // An operand without a name can't be an array. A pushed 1 stands in for the result, so the
    // operand still has code behind it after the error.
    if (!array.path) {
        compiler.errors.RaiseErrorOnce(Message::SyntaxError);
        result.codeOffset = compiler.operands.EmitInteger(1);
        return;
    }
    result.codeOffset = compiler.operands.EmitInteger(0);  // the result's place
    if (dimension) {
        compiler.operands.EmitSaved(*dimension);
    } else {
        // Without a dimension the first one is meant.
        compiler.operands.EmitInteger(1);
    }
    const char* name = array.path->name;
    ORX_DATATYPE type = compiler.access.EmitNameAddress(array);
    // A zero type is passed over here, so that no message about arrays is added for it.
    if (type && !(type & ORX_DATATYPE_ARRAY)) compiler.errors.RaiseError(Message::NotAnArray, name);
    compiler.code.Emit(Opcode::PUSH_CONTEXT);
    EmitBuiltin(uint16_t(row));
}

// Leaves one String reference on the stack for the implicit call. Returns false after reporting
// more than one argument or one that isn't a String.
bool BuiltinCalls::PushImplicitArgument(const char* name, ArgumentList* arguments) {
    if (!arguments || !arguments->item) {
        // With no argument, the address of an emptied String temporary is pushed, so the call
        // finds a reference in either case.
        compiler.code.Emit(Opcode::PUSHA_LOC_DESCR, compiler.storage.StringTemporary());
        compiler.code.Emit(Opcode::FREE_DESCR);
        return true;
    }
    SavedOperand& argument = *arguments->item;
    if (arguments->next) {
        compiler.errors.With(compiler.source.LaterProcedure(name))
            .RaiseError(Message::TooManyArguments, compiler.instance.Text(Message::ImplicitCallWords), name);
        return false;
    }
    compiler.operands.EmitSaved(argument);
    if (typeCodeOf(argument.operand.type) != TypeCode::String) {
        compiler.errors.With(compiler.source.LaterProcedure(name))
            .RaiseError(Message::ParameterTypeMismatch, 1, compiler.instance.Text(Message::ImplicitCallWords),
                        name);
        return false;
    }
    // The text is on the stack now. Marking it as loaded comes before turning it into a reference,
    // which works on the value already there.
    argument.operand.flags |= operandLoaded;
    compiler.arguments.ReferenceToTemporary(argument.operand);
    return true;
}

void BuiltinCalls::ImplicitModuleCall(const char* name, ArgumentList* arguments) {
    // The host's answer decides between a call and the error, so nothing is written before it.
    if (!compiler.AskAboutUnknownFunction(name)) {
        // A lone unknown name before a colon looks like a misplaced label, so the message gets a
        // hint about labels instead of one about later procedures.
        const bool isLabel = !arguments && compiler.lookahead == ':';
        compiler.errors
            .With(isLabel ? "a label stands at the very start of its line"
                          : compiler.source.LaterProcedure(name))
            .RaiseError(Message::UnknownFunction, name);
        return;
    }
    uint16_t module = compiler.module.AddExternalModule(name);
    // On false the error has been reported and the run instruction is left out.
    if (!PushImplicitArgument(name, arguments)) return;
    compiler.code.Emit(Opcode::RUN_IMPLICIT, module);
    compiler.code.Emit(Opcode::RESTORE_CMD);
}
