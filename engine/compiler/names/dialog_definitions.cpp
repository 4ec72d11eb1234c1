#include "compiler/names/dialog_definitions.h"

#include "compiler/parser.h"
#include "core/codes/types.h"
#include "core/symbols/dialog_type.h"
#include "core/symbols/lookup.h"
#include "core/symbols/procedure_symbol.h"

namespace {

constexpr int16_t notGiven = -32768;
constexpr ORX_DATATYPE dialogRecord = ORX_DATATYPE(orxTypeCode::DialogDescriptor);

using Kind = orxDialogDefinitions::Kind;

bool TakesArray(uint32_t kind) {
    return (kind & 0xffff) == Kind::listBox || (kind & 0xffff) == Kind::comboBox;
}

}  // namespace

void orxDialogDefinitions::DialogControlError(uint32_t kind) {
    struct Row {
        uint32_t kind;
        int16_t error;
    };
    static constexpr Row rows[] = {
        {Kind::text, Message::InvalidText},
        {Kind::textBox, Message::InvalidTextBox},
        {Kind::textBox | Kind::noEcho, Message::InvalidTextBox},
        {Kind::optionButton, Message::InvalidOptionButton},
        {Kind::checkBox, Message::InvalidCheckBox},
        {Kind::groupBox, Message::InvalidGroupBox},
        {Kind::listBox, Message::InvalidListBox},
        {Kind::comboBox, Message::InvalidComboBox},
        {Kind::okButton, Message::InvalidOkButton},
        {Kind::cancelButton, Message::InvalidCancelButton},
        {Kind::button, Message::InvalidButton},
        {Kind::caption, Message::InvalidCaption},
        {Kind::optionGroup, Message::InvalidOptionGroup},
        {Kind::buttonGroup, Message::InvalidButtonGroup},
        {Kind::picture, Message::InvalidPicture},
        {Kind::comboBox | Kind::dropList, Message::InvalidDropListBox},
    };
    int16_t error = Message::InvalidDialogDefinition;
    for (const Row& row : rows)
        if (row.kind == kind) error = row.error;
    compiler.errors.RaiseErrorOnce(error);
}

orxDialogType* orxDialogDefinitions::BeginDialogType(const char* name) {
    if (LookupType(name, compiler.instance)) {
        compiler.errors.RaiseError(Message::DialogTypeRedefinition, name);
        return nullptr;
    }
    auto type = std::make_unique<orxDialogType>(&compiler.instance, name);
    type->storage = orxStorageKind::Local;
    current = compiler.instance.names->dialogTypes.Insert(std::move(type));
    orxVariableSymbol* hidden = compiler.declarations.DeclareVariable(
        "_", 0, dialogRecord | ORX_DATATYPE(current->handle) << 16, nullptr, orxLocalStorage::Automatic);
    compiler.variables.UseVariable(*hidden);
    current->hiddenVariable = hidden->offset;
    size = {};
    optionField = buttonField = nullptr;
    hasCaption = false;
    fieldNames.clear();
    return current;
}

orxSavedOperand* orxDialogDefinitions::DialogRecord() {
    orxOperand record{};
    record.type = dialogRecord;
    record.flags = orxOperandPassingForm;
    record.codeOffset = compiler.code.Offset();
    compiler.variables.PushLocalArgument(dialogRecord, current->hiddenVariable);
    return compiler.operands.MakeArgument(record);
}

int16_t orxDialogDefinitions::FunctionIndex(const char* function) {
    if (!function) return -1;
    orxSymbol* symbol = LookupSymbol(function, compiler.instance);
    if (!symbol || symbol->kind != orxSymbolKind::Procedure) {
        compiler.errors.RaiseError(Message::DialogFunctionUndefined, function);
        return -1;
    }
    orxProcDescriptor& procedure = *static_cast<orxProcedureSymbol*>(symbol)->overloads;
    if (orxCallKindOf(procedure) != orxCallKind::BasicProcedure) {
        compiler.errors.RaiseError(Message::DialogFunctionInOtherModule, function);
        return -1;
    }
    return int16_t(compiler.calls.ProcedureIndex(procedure, *symbol));
}

void orxDialogDefinitions::BeginDialogCode(orxDialogType* type, const orxDialogLine& frame,
                                           const char* function) {
    if (!type) return;
    auto place = [this](orxSavedOperand* given) {
        return given ? given : compiler.operands.MakeIntegerArgument(notGiven);
    };
    compiler.builtins.CallBuiltinById(
        orxBuiltinId::BeginDialog,
        {compiler.operands.MakeIntegerArgument(FunctionIndex(function)), place(frame.x), place(frame.y),
         frame.width, frame.height, DialogRecord()});
    if (frame.text) DialogControl({.kind = Kind::caption, .text = frame.text});
}

orxRecordMemberSymbol* orxDialogDefinitions::AddDialogField(const std::string& name, ORX_DATATYPE type) {
    if (current->members.Find(name) && name[0] != '_') {
        compiler.errors.RaiseErrorOnce(Message::FieldAlreadyExists, name);
        return nullptr;
    }
    uint16_t packed = compiler.declarations.TypeSize(type | ORX_DATATYPE_BYVAL, orxSizeKind::Packed);
    uint16_t aligned = compiler.declarations.TypeSize(type | ORX_DATATYPE_BYVAL, orxSizeKind::Aligned);
    uint16_t alignment = aligned == 2 ? 2 : aligned == 4 ? 4 : 8;
    uint16_t alignedOffset = uint16_t((size.aligned + alignment - 1) & ~(alignment - 1));
    auto field = std::make_unique<orxRecordMemberSymbol>(&compiler.instance, name);
    field->type = type;
    field->offset = {size.packed, alignedOffset};
    size = {uint16_t(size.packed + packed), uint16_t(alignedOffset + aligned)};
    return current->members.Insert(std::move(field));
}

void orxDialogDefinitions::AddFieldName(const orxDialogLine& control) {
    if (control.kind == Kind::caption) return;
    std::string name = control.field ? control.field : "_";  // an empty one would end the list
    if (control.kind == Kind::optionGroup || control.kind == Kind::buttonGroup)
        name = name[0] == '%' ? "%" : (control.kind == Kind::optionGroup ? "@" : "#") + name;
    bool isKnown = false;
    for (const char* known = fieldNames.c_str(); known < fieldNames.c_str() + fieldNames.size();
         known += std::string_view(known).size() + 1)
        isKnown |= compiler.SameName(known, name);
    if (isKnown && name[0] != '_') compiler.errors.RaiseErrorOnce(Message::FieldAlreadyExists, name);
    fieldNames.append(name).push_back(0);
}

bool orxDialogDefinitions::BeginGroup(uint32_t kind, const std::string& name) {
    if (kind == Kind::optionGroup) {
        optionField = AddDialogField(name, ORX_DATATYPE_INTEGER);
    } else if (kind == Kind::buttonGroup) {
        if (buttonField)
            compiler.errors.RaiseError(Message::SecondButtonGroup);
        else
            buttonField = AddDialogField(name, ORX_DATATYPE_INTEGER);
    } else {
        return false;
    }
    return true;
}

// Where the control keeps its value in the dialog's record, as an offset into the module's record offsets.
int16_t orxDialogDefinitions::ControlField(const orxDialogLine& control, const std::string& name) {
    const orxRecordMemberSymbol* field = nullptr;
    switch (control.kind & 0xffff) {
        case Kind::textBox:
        case Kind::comboBox:
            field = AddDialogField(
                name, control.kind & Kind::dropList ? ORX_DATATYPE_INTEGER : ORX_DATATYPE_STRING);
            break;
        case Kind::checkBox:
        case Kind::listBox: field = AddDialogField(name, ORX_DATATYPE_INTEGER); break;
        case Kind::optionButton:
            if (!optionField) compiler.errors.RaiseError(Message::OptionButtonBeforeGroup);
            field = optionField;
            break;
        case Kind::button: field = buttonField; break;
        default: break;
    }
    return field ? int16_t(compiler.module.AddRecordOffset(field->offset)) : notGiven;
}

void orxDialogDefinitions::DialogControl(const orxDialogLine& control) {
    if (!current) return;
    AddFieldName(control);
    const std::string name = control.field ? control.field : "";
    if (BeginGroup(control.kind, name)) return;
    if (control.kind == Kind::caption) {
        if (hasCaption) return compiler.errors.RaiseError(Message::SecondCaption);
        hasCaption = true;
    }
    bool isArray = control.text && (control.text->operand.type & ORX_DATATYPE_ARRAY);
    if (isArray && !TakesArray(control.kind))
        return compiler.errors.RaiseErrorOnce(Message::ArrayInExpression);
    if (isArray && orxTypeCodeOf(control.text->operand.type) != orxTypeCode::String)
        return compiler.errors.RaiseError(Message::ControlTextMustBeString);
    auto place = [this](orxSavedOperand* given) {
        return given ? given : compiler.operands.MakeIntegerArgument(notGiven);
    };
    orxSavedOperand* text = control.text;
    if (!text) {
        orxOperand empty;
        compiler.operands.MakeStringOperand(empty, {});
        text = compiler.operands.MakeArgument(empty);
    }
    int32_t style = int32_t(control.kind & 0xffff0000);
    compiler.builtins.CallBuiltinById(
        isArray ? orxBuiltinId::ControlArray : orxBuiltinId::Control,
        {compiler.operands.MakeIntegerArgument(ControlField(control, name)), text,
         control.value ? control.value : compiler.operands.MakeLongArgument(style), place(control.x),
         place(control.y), place(control.width), place(control.height),
         compiler.operands.MakeIntegerArgument(int16_t(control.kind & 0xffff)), DialogRecord()});
}

void orxDialogDefinitions::EndDialog() {
    if (!current) return;
    orxOperand names;
    compiler.operands.MakeStringOperand(names, fieldNames);
    compiler.builtins.CallBuiltinById(orxBuiltinId::EndDialog,
                                      {DialogRecord(), compiler.operands.MakeArgument(names)});
    current->size = size;
    current = nullptr;
}

void orxDialogDefinitions::ShowDialog(const char* name, orxOperand* result) {
    orxSymbol* symbol = LookupSymbol(name, compiler.instance);
    orxDialogType* type = nullptr;
    if (!symbol)
        compiler.errors.RaiseError(Message::UnknownVariable, name);
    else if (symbol->kind != orxSymbolKind::Variable || orxTypeCodeOf(symbol->type) != orxTypeCode::Dialog)
        compiler.errors.RaiseError(Message::NotADialog, name);
    else
        type = static_cast<orxDialogType*>(
            DescriptorFromTypeHandle(compiler.instance, orxTypeHandleOf(symbol->type)));
    if (!type) {
        if (result) compiler.operands.ErrorOperand(*result);
        return;
    }
    orxOperand variable{};
    variable.flags = orxOperandName | orxOperandArgument;
    variable.path = compiler.names.NewNamePart(name);
    if (compiler.names.ResolveName(variable, orxResolveValue)) return;
    orxSavedOperand* dialog = compiler.operands.MakeArgument(variable);
    orxDialogType* outer = std::exchange(current, type);
    orxSavedOperand* record = DialogRecord();
    current = outer;
    if (result)
        compiler.builtins.CallBuiltinById(orxBuiltinId::DialogFunction, {dialog, record}, *result);
    else
        compiler.builtins.CallBuiltinById(orxBuiltinId::Dialog, {dialog, record});
}
