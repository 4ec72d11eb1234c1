#include "compiler/emit/builtin_calls.h"

#include "compiler/parser.h"
#include "core/codes/types.h"
#include "core/symbols/lookup.h"
#include "core/symbols/procedure_symbol.h"
#include "platform/letter_case.h"

namespace {

orxProcDescriptor* FindRow(orxProcedureSymbol& routine, orxBuiltinId row) {
    for (orxProcDescriptor* form = routine.overloads.get(); form; form = form->next.get())
        if (form->convention == int32_t(orxCallingConvention::Builtin) && form->memberId == uint32_t(row))
            return form;
    return nullptr;
}

}  // namespace

orxOperand orxBuiltinCalls::RowCall(orxBuiltinId row, std::initializer_list<orxSavedOperand*> arguments) {
    const orxBuiltin& builtin = orxBuiltinRow(row);
    orxNamePart* part = compiler.names.NewNamePart(builtin.name);
    auto* routine = static_cast<orxProcedureSymbol*>(FindBuiltinSymbol(builtin.name, compiler.instance));
    part->symbol = routine;
    part->member = FindRow(*routine, row);
    if (builtin.resultType == ORX_DATATYPE_VOID) part->declaredType = ORX_DATATYPE_VOID;
    for (orxSavedOperand* argument : arguments)
        part->arguments = compiler.operands.NewArgumentCell(argument, part->arguments);
    orxOperand call{};
    call.flags = orxOperandName;
    call.path = part;
    call.type = builtin.resultType;
    return call;
}

void orxBuiltinCalls::CallBuiltinById(orxBuiltinId row, std::initializer_list<orxSavedOperand*> arguments) {
    orxOperand call = RowCall(row, arguments);
    if (!compiler.access.EmitNameValue(call) && call.type != ORX_DATATYPE_VOID)
        compiler.variables.EmitPop(call.type);
}

void orxBuiltinCalls::CallBuiltinById(orxBuiltinId row, std::initializer_list<orxSavedOperand*> arguments,
                                      orxOperand& result) {
    result = RowCall(row, arguments);
    compiler.access.EmitNameValue(result);
}

void orxBuiltinCalls::CallBuiltinByName(const char* name, bool stringSuffix, orxOperand& result,
                                        orxArgumentList* arguments) {
    // With case-sensitive names a routine is found only as the table spells it.
    if (compiler.HasCaseSensitiveNames())
        for (const orxBuiltin& row : orxBuiltinTable)
            if (platform::equalNoCase(row.name, name)) {
                name = row.name;
                break;
            }
    orxNamePart* part = compiler.names.NewNamePart(name);
    part->declaredType = stringSuffix ? ORX_DATATYPE_STRING : ORX_DATATYPE_NONE;
    // Date is a call also where a name needs parentheses to be one.
    part->arguments = arguments ? arguments : compiler.operands.NewArgumentCell(nullptr, nullptr);
    result = {};
    result.flags = orxOperandName;
    result.path = part;
    if (compiler.names.ResolveName(result, orxResolveDeclare))
        compiler.operands.ErrorOperand(result);
    else
        compiler.access.EmitNameValue(result);
}

void orxBuiltinCalls::EmitBuiltin(uint16_t row) {
    // Close does what Reset does, and may do so where Reset is switched off.
    if (row != uint16_t(orxBuiltinId::Reset)) compiler.CheckEnabled(orxBuiltinTable[row].keywordId);
    compiler.code.Emit(orxOpcode::BUILTIN, row);
    orxTypeCode result = orxTypeCodeOf(orxBuiltinTable[row].resultType);
    if (result == orxTypeCode::Variant || orxIsObjectType(result)) compiler.storage.NoteTemporary();
}

void orxBuiltinCalls::LengthOperand(orxOperand& result, orxOperand& argument, const char* ofString,
                                    const char* ofVariant) {
    ORX_DATATYPE type = compiler.operands.ValueType(argument);
    orxTypeCode code = orxTypeCodeOf(type);
    bool isText = code == orxTypeCode::String && !(type & ORX_DATATYPE_ARRAY);
    if (isText && argument.Is(orxOperandConstant)) {
        compiler.operands.MakeLongOperand(result, int32_t(OrxStringLen(argument.constant.asString)));
    } else if (isText || (code == orxTypeCode::Variant && !(type & ORX_DATATYPE_ARRAY))) {
        orxSavedOperand* saved = compiler.operands.MakeArgument(argument);
        CallBuiltinByName(isText ? ofString : ofVariant, false, result,
                          compiler.operands.NewArgumentCell(saved, nullptr));
    } else if (argument.Is(orxOperandName)) {
        compiler.operands.MakeLongOperand(
            result, compiler.declarations.TypeSize(type | ORX_DATATYPE_BYVAL, orxSizeKind::Packed));
    } else {
        compiler.errors.RaiseError(Message::LenNeedsVariable);
        compiler.operands.MakeErrorOperand(result);
    }
}

void orxBuiltinCalls::LenOperand(orxOperand& result, orxOperand& argument) {
    LengthOperand(result, argument, "len", "_lenvar");
}

void orxBuiltinCalls::LenBOperand(orxOperand& result, orxOperand& argument) {
    LengthOperand(result, argument, "lenb", "_lenbvar");
}

void orxBuiltinCalls::AbsOperand(orxOperand& result, orxArgumentList* arguments) {
    bool isVariant =
        arguments && arguments->item &&
        orxTypeCodeOf(compiler.operands.ValueType(arguments->item->operand)) == orxTypeCode::Variant;
    CallBuiltinByName(isVariant ? "_ABSVAR" : "ABS", false, result, arguments);
}

void orxBuiltinCalls::ArrayBoundCall(orxBuiltinId row, orxOperand& array, orxOperand& result,
                                     orxSavedOperand* dimension) {
    result = {};
    result.type = ORX_DATATYPE_INTEGER;
    if (!array.path) {
        compiler.errors.RaiseErrorOnce(Message::SyntaxError);
        result.codeOffset = compiler.operands.EmitInteger(1);
        return;
    }
    result.codeOffset = compiler.operands.EmitInteger(0);  // the result's place
    if (dimension) {
        compiler.operands.EmitSaved(*dimension);
    } else {
        compiler.operands.EmitInteger(1);
    }
    const char* name = array.path->name;
    ORX_DATATYPE type = compiler.access.EmitNameAddress(array);
    if (type && !(type & ORX_DATATYPE_ARRAY)) compiler.errors.RaiseError(Message::NotAnArray, name);
    compiler.code.Emit(orxOpcode::PUSH_CONTEXT);
    EmitBuiltin(uint16_t(row));
}

bool orxBuiltinCalls::PushImplicitArgument(const char* name, orxArgumentList* arguments) {
    if (!arguments || !arguments->item) {
        compiler.code.Emit(orxOpcode::PUSHA_LOC_DESCR, compiler.storage.StringTemporary());
        compiler.code.Emit(orxOpcode::FREE_DESCR);
        return true;
    }
    orxSavedOperand& argument = *arguments->item;
    if (arguments->next) {
        compiler.errors.RaiseError(Message::TooManyArguments,
                                   compiler.instance.Text(Message::ImplicitCallWords), name);
        return false;
    }
    compiler.operands.EmitSaved(argument);
    if (orxTypeCodeOf(argument.operand.type) != orxTypeCode::String) {
        compiler.errors.RaiseError(Message::ParameterTypeMismatch, 1,
                                   compiler.instance.Text(Message::ImplicitCallWords), name);
        return false;
    }
    argument.operand.flags |= orxOperandLoaded;
    compiler.arguments.ReferenceToTemporary(argument.operand);
    return true;
}

void orxBuiltinCalls::ImplicitModuleCall(const char* name, orxArgumentList* arguments) {
    if (!compiler.AskAboutUnknownFunction(name)) {
        compiler.errors.With(compiler.advice.AboutUnknownName(name))
            .RaiseError(Message::UnknownFunction, name);
        return;
    }
    uint16_t module = compiler.module.AddExternalModule(name);
    if (!PushImplicitArgument(name, arguments)) return;
    compiler.code.Emit(orxOpcode::RUN_IMPLICIT, module);
    compiler.code.Emit(orxOpcode::RESTORE_CMD);
}
