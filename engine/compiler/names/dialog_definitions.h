#pragma once

#include <string>

#include "compiler/compiler_part.h"
#include "compiler/names/name_part.h"
#include "core/symbols/record_member_symbol.h"

class DialogType;

// A control line of a dialog; what it leaves out is null. The high half of the kind is its style.
struct ControlLine {
    uint32_t kind;
    SavedOperand *x = nullptr, *y = nullptr, *width = nullptr, *height = nullptr;
    SavedOperand* text = nullptr;
    SavedOperand* value = nullptr;
    const char* field = nullptr;
};

// Begin Dialog ... End Dialog: a record type, and the code that builds the dialog at run time.
class DialogDefinitions : public CompilerPart {
public:
    enum Kind : uint32_t {
        text = 1,
        textBox = 2,
        optionButton = 3,
        checkBox = 4,
        groupBox = 5,
        listBox = 6,
        comboBox = 7,
        okButton = 8,
        cancelButton = 9,
        button = 10,
        caption = 11,
        optionGroup = 12,
        buttonGroup = 13,
        picture = 15,
        noEcho = 0x10000,
        dropList = 0x20000,
        staticCombo = 0x40000,
    };

    using CompilerPart::CompilerPart;

    DialogType* BeginDialogType(const char* name);
    void BeginDialogCode(DialogType* type, const ControlLine& frame, const char* function);
    void DialogControl(const ControlLine& control);
    void DialogControlError(uint32_t kind);
    void EndDialog();
    void ClearDialogType() { current = nullptr; }
    void ShowDialog(const char* name, Operand* result);  // the statement without a result

private:
    void AddFieldName(const ControlLine& control);
    RecordMemberSymbol* AddDialogField(const std::string& name, ORX_DATATYPE type);
    bool BeginGroup(uint32_t kind, const std::string& name);
    int16_t ControlField(const ControlLine& control, const std::string& name);
    SavedOperand* DialogRecord();
    int16_t FunctionIndex(const char* function);

    DialogType* current = nullptr;
    OffsetPair size{};
    const RecordMemberSymbol* optionField = nullptr;
    const RecordMemberSymbol* buttonField = nullptr;
    bool hasCaption = false;
    std::string fieldNames;  // each with its NUL
};
