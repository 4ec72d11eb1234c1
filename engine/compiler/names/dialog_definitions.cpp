/*
 * Compiles a dialog block into a record type and calls of run-time builtins. BeginDialogType comes
 * first: it registers the type, declares a hidden variable for the dialog and resets the state of
 * the block. BeginDialogCode emits the opening call, DialogControl adds fields and emits the calls
 * for controls, and EndDialog passes the field names and stores the record's size. `current` links
 * these steps, and while it is null DialogControl and EndDialog do nothing. ShowDialog works on a
 * variable of a finished type and borrows `current` for one step.
 */
#include "compiler/names/dialog_definitions.h"

#include "compiler/parser.h"
#include "core/codes/types.h"
#include "core/symbols/lookup.h"
#include "core/symbols/procedure_symbol.h"
#include "core/symbols/type_descriptor.h"

namespace {

// Passed for a position or field offset that is left out. As the lowest int16_t it leaves 0 and
// ordinary negative positions usable.
constexpr int16_t notGiven = -32768;
// Type of the hidden "_" and of the record argument. The variable given to ShowDialog has
// TypeCode::Dialog instead.
constexpr ORX_DATATYPE dialogRecord = ORX_DATATYPE(TypeCode::DialogDescriptor);

using Kind = DialogDefinitions::Kind;

// The style bits are masked off first, so comboBox | dropList, 0x20007, counts as 7 and takes an
// array too.
bool takesArray(uint32_t kind) {
    return (kind & 0xffff) == Kind::listBox || (kind & 0xffff) == Kind::comboBox;
}

}  // namespace

// The record type that a Begin Dialog block defines.
class DialogType : public TypeDescriptor {
public:
    DialogType(orxInstance* instance, std::string_view symbolName)
        : TypeDescriptor(instance, symbolName, false, TypeCode::Dialog) {}

    uint16_t hiddenVariable = 0;  // storage of the "_" that holds the dialog while it is built
};

// A String passes with or without the array bit, a fixed-length string or a Variant only as a
// single value. An array of Variants is therefore refused even for a list box.
static bool canBeText(ORX_DATATYPE type) {
    const TypeCode code = typeCodeOf(type);
    return code == TypeCode::String ||
           (!(type & ORX_DATATYPE_ARRAY) && (code == TypeCode::FixedString || code == TypeCode::Variant));
}

void DialogDefinitions::DialogControlError(uint32_t kind) {
    struct Row {
        uint32_t kind;
        int16_t error;
    };
    // Kinds are compared together with their style bits, so textBox | noEcho needs its own row. A
    // combination without a row, such as comboBox | staticCombo, gets the general message.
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

// A name that is taken gives an error and null, which BeginDialogCode accepts by doing nothing.
// The state of the block isn't touched then.
DialogType* DialogDefinitions::BeginDialogType(const char* name) {
    if (lookupType(name, compiler.instance)) {
        compiler.errors.RaiseError(Message::DialogTypeRedefinition, name);
        return nullptr;
    }
    auto type = std::make_unique<DialogType>(&compiler.instance, name);
    type->storage = StorageKind::Local;
    // The table takes over ownership; from here on the type is reached through `current`.
    current = compiler.instance.names->dialogTypes.Insert(std::move(type));
    // The shift binds tighter than the "|", so the type's handle lands above the low 16 bits:
    // handle 5 adds 0x50000 to dialogRecord.
    VariableSymbol* hidden = compiler.declarations.DeclareVariable(
        "_", 0, dialogRecord | ORX_DATATYPE(current->handle) << 16, nullptr, LocalStorage::Automatic);
    compiler.variables.UseVariable(*hidden);
    current->hiddenVariable = hidden->offset;
    // State of an earlier block would leak in otherwise. A leftover optionField, for instance,
    // would let an option button ahead of its group pass and use an offset from another record.
    size = {};
    optionField = buttonField = nullptr;
    hasCaption = false;
    fieldNames.clear();
    return current;
}

// Needs `current`, because the storage to push is that type's hiddenVariable.
SavedOperand* DialogDefinitions::DialogRecord() {
    Operand record{};
    record.type = dialogRecord;
    record.flags = operandPassingForm;
    // Read before the push is emitted, so that the operand's code begins with that push.
    record.codeOffset = compiler.code.Offset();
    compiler.variables.PushLocalArgument(dialogRecord, current->hiddenVariable);
    return compiler.operands.MakeArgument(record);
}

// Returns -1 for no function as well as for a refused one, so the opening call is still emitted
// after an error. The first overload decides whether the procedure is acceptable.
int16_t DialogDefinitions::FunctionIndex(const char* function) {
    if (!function) return -1;
    Symbol* symbol = lookupSymbol(function, compiler.instance);
    if (!symbol || symbol->kind != SymbolKind::Procedure) {
        compiler.errors.With(compiler.source.LaterProcedure(function))
            .RaiseError(Message::DialogFunctionUndefined, function);
        return -1;
    }
    ProcDescriptor& procedure = *static_cast<ProcedureSymbol*>(symbol)->overloads;
    if (callKindOf(procedure) != CallKind::BasicProcedure) {
        compiler.errors.RaiseError(Message::DialogFunctionInOtherModule, function);
        return -1;
    }
    return int16_t(compiler.calls.ProcedureIndex(procedure, *symbol));
}

void DialogDefinitions::BeginDialogCode(DialogType* type, const ControlLine& frame, const char* function) {
    if (!type) return;
    auto place = [this](SavedOperand* given) {
        return given ? given : compiler.operands.MakeIntegerArgument(notGiven);
    };
    // Elements of a braced list are evaluated from left to right, so FunctionIndex reports its
    // errors before DialogRecord emits code.
    compiler.builtins.CallBuiltinById(
        BuiltinId::BeginDialog, {compiler.operands.MakeIntegerArgument(FunctionIndex(function)),
                                 place(frame.x), place(frame.y), frame.width, frame.height, DialogRecord()});
    // A title in the frame line becomes a caption control. It sets hasCaption, so a later caption
    // line is refused as the second one.
    if (frame.text) DialogControl({.kind = Kind::caption, .text = frame.text});
}

RecordMemberSymbol* DialogDefinitions::AddDialogField(const std::string& name, ORX_DATATYPE type) {
    if (current->members.Find(name) && name[0] != '_') {
        compiler.errors.RaiseErrorOnce(Message::FieldAlreadyExists, name);
        return nullptr;
    }
    auto [packed, aligned] = sizeOfType(compiler.instance, type);
    // Sizes 2 and 4 align to themselves, all others to 8.
    uint16_t alignment = aligned == 2 ? 2 : aligned == 4 ? 4 : 8;
    // Rounds up to the next multiple of the alignment. With size.aligned at 2 and a field of 8
    // bytes, (2 + 7) & ~7 gives 8 and the record then ends at 16. The packed layout grows beside
    // it without padding.
    uint16_t alignedOffset = uint16_t((size.aligned + alignment - 1) & ~(alignment - 1));
    auto field = std::make_unique<RecordMemberSymbol>(&compiler.instance, name);
    field->type = type;
    field->offset = {size.packed, alignedOffset};
    size = {uint16_t(size.packed + packed), uint16_t(alignedOffset + aligned)};
    return current->members.Insert(std::move(field));
}

void DialogDefinitions::AddFieldName(const ControlLine& control) {
    if (control.kind == Kind::caption) return;
    std::string name = control.field ? control.field : "_";  // an empty name ends the list
    // An option group Size is listed as "@Size", a button group as "#Size". A group name that
    // begins with "%" shrinks to that one character.
    if (control.kind == Kind::optionGroup || control.kind == Kind::buttonGroup)
        name = name[0] == '%' ? "%" : (control.kind == Kind::optionGroup ? "@" : "#") + name;
    bool isKnown = false;
    // The names lie behind each other, each with its NUL, so its length plus 1 leads to the next.
    // For "a" and "bc" the steps are 0, 2 and 5, where 5 is the total size and ends the loop.
    for (const char* known = fieldNames.c_str(); known < fieldNames.c_str() + fieldNames.size();
         known += std::string_view(known).size() + 1)
        isKnown |= compiler.SameName(known, name);
    if (isKnown && name[0] != '_') compiler.errors.RaiseErrorOnce(Message::FieldAlreadyExists, name);
    // Added even after an error, so the list keeps one entry for each control that isn't a
    // caption, in source order.
    fieldNames.append(name).push_back(0);
}

// True tells DialogControl that the line was a group and needs no call. Each option group replaces
// optionField for the buttons behind it, while a second button group is refused and the first
// field stays.
bool DialogDefinitions::BeginGroup(uint32_t kind, const std::string& name) {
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
int16_t DialogDefinitions::ControlField(const ControlLine& control, const std::string& name) {
    const RecordMemberSymbol* field = nullptr;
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
            // The buttons of a group share its field, so none is added here.
            field = optionField;
            break;
        case Kind::button: field = buttonField; break;
        default: break;
    }
    // Kinds that keep no value, such as okButton, leave the field null and yield notGiven.
    return field ? int16_t(compiler.module.AddRecordOffset(field->offset)) : notGiven;
}

void DialogDefinitions::DialogControl(const ControlLine& control) {
    if (!current) return;
    AddFieldName(control);
    const std::string name = control.field ? control.field : "";
    if (BeginGroup(control.kind, name)) return;
    if (control.kind == Kind::caption) {
        if (hasCaption) return compiler.errors.RaiseError(Message::SecondCaption);
        hasCaption = true;
    }
    bool isArray = control.text && (control.text->operand.type & ORX_DATATYPE_ARRAY);
    if (isArray && !takesArray(control.kind))
        return compiler.errors.RaiseErrorOnce(Message::ArrayInExpression);
    if (control.text && !canBeText(control.text->operand.type))
        return compiler.errors.RaiseErrorOnce(Message::ControlTextMustBeString);
    auto place = [this](SavedOperand* given) {
        return given ? given : compiler.operands.MakeIntegerArgument(notGiven);
    };
    SavedOperand* text = control.text;
    // The builtin gets a text argument in every case, so a missing one becomes an empty string.
    if (!text) {
        Operand empty;
        compiler.operands.MakeStringOperand(empty, {});
        text = compiler.operands.MakeArgument(empty);
    }
    // The style and the control's own value share one argument: noEcho is passed as the long
    // 0x10000 only when the line gives no value.
    int32_t style = int32_t(control.kind & 0xffff0000);
    // ControlField is evaluated first and can still raise an error, as for an option button
    // without a group. The call is emitted all the same, with notGiven as the offset.
    compiler.builtins.CallBuiltinById(
        isArray ? BuiltinId::ControlArray : BuiltinId::Control,
        {compiler.operands.MakeIntegerArgument(ControlField(control, name)), text,
         control.value ? control.value : compiler.operands.MakeLongArgument(style), place(control.x),
         place(control.y), place(control.width), place(control.height),
         compiler.operands.MakeIntegerArgument(int16_t(control.kind & 0xffff)), DialogRecord()});
}

void DialogDefinitions::EndDialog() {
    if (!current) return;
    Operand names;
    compiler.operands.MakeStringOperand(names, fieldNames);
    compiler.builtins.CallBuiltinById(BuiltinId::EndDialog,
                                      {DialogRecord(), compiler.operands.MakeArgument(names)});
    // The size is final only after the last control. `current` has to stay set until here because
    // DialogRecord reads it.
    current->size = size;
    current = nullptr;
}

void DialogDefinitions::ShowDialog(const char* name, Operand* result) {
    Symbol* symbol = lookupSymbol(name, compiler.instance);
    DialogType* type = nullptr;
    if (!symbol)
        compiler.errors.RaiseError(Message::UnknownVariable, name);
    else if (symbol->kind != SymbolKind::Variable || typeCodeOf(symbol->type) != TypeCode::Dialog)
        compiler.errors.RaiseError(Message::NotADialog, name);
    else
        type =
            static_cast<DialogType*>(descriptorFromTypeHandle(compiler.instance, typeHandleOf(symbol->type)));
    if (!type) {
        if (result) compiler.operands.ErrorOperand(*result);
        return;
    }
    Operand variable{};
    variable.flags = operandName | operandArgument;
    variable.path = compiler.names.NewNamePart(name);
    if (compiler.names.ResolveName(variable, resolveValue)) return;
    SavedOperand* dialog = compiler.operands.MakeArgument(variable);
    // DialogRecord reads `current`, so the shown dialog's type is put there for that one call.
    // Restoring it afterwards lets a block that is still open go on.
    DialogType* outer = std::exchange(current, type);
    SavedOperand* record = DialogRecord();
    current = outer;
    if (result)
        compiler.builtins.CallBuiltinById(BuiltinId::DialogFunction, {dialog, record}, *result);
    else
        compiler.builtins.CallBuiltinById(BuiltinId::Dialog, {dialog, record});
}
