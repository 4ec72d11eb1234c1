#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/orx_windows.h"
#include "core/values/descriptor.h"

// A control of a dialog.
struct ControlRecord {
    static constexpr uint16_t noField = 0x8000;
    static constexpr uint16_t cancelId = 2;
    enum Option : uint32_t {
        hiddenInput = 0x10000,
        listOnly = 0x20000,
        listOpen = 0x40000,
        fromClipboard = 0x3,  // of a picture
        isRequired = 0x10,    // likewise
    };

    bool IsButton() const { return kind >= ORX_OK_BUTTON && kind <= ORX_PUSH_BUTTON; }
    bool IsList() const { return kind == ORX_LIST_BOX || kind == ORX_COMBO_BOX; }
    // Whether its value is the number of an item, not a text.
    bool HoldsChoice() const { return kind == ORX_LIST_BOX || (kind == ORX_COMBO_BOX && options & listOnly); }
    bool HoldsText() const { return kind == ORX_TEXT_BOX || (kind == ORX_COMBO_BOX && !HoldsChoice()); }
    bool HasField() const { return field != noField; }
    std::string_view Item(int index) const;  // empty when there is none

    uint16_t kind = 0;  // ORX_CONTROL_KIND
    int16_t x = 0, y = 0, width = 0, height = 0;
    uint32_t options = 0;
    uint16_t field = noField;  // the offset of its value in the dialog's variable
    std::string text = {};     // caption, file of a picture, or what a text box begins with
    std::string items = {};    // one after the other, each with its NUL
    uint16_t itemCount = 0;
    uint16_t id = 0;

    // While the dialog is open
    std::string knownText = {};  // at the last call of the function
    bool isChecked = false;      // the chosen option button of its group
};

// A dialog as defined between Begin Dialog and End Dialog, or by MsgBox and InputBox.
class DialogRecord final : public DescribedObject {
public:
    static constexpr int16_t noProcedure = -1;

    // Raises IllegalFunctionCall for a control outside of the dialog.
    void Add(ControlRecord control);
    void SetTitle(std::string_view text);
    // Raises PushButtonRequired when there is no button.
    void Complete(orxInstance& instance, std::string_view controlNames);

    bool HasFunction() const { return reportsToHost || procedure != noProcedure; }

    int16_t x = ORX_CENTRED, y = ORX_CENTRED, width = 0, height = 0;  // dialog units
    std::string title;
    std::vector<ControlRecord> controls;
    std::vector<std::string> names;  // of the lines; "@" and "#" begin those of groups, "_" is none
    bool hasButton = false;

    bool isOnScreen = false;      // placed on the screen, not on its owner
    bool hasPlainLabels = false;  // without mnemonics: "&" is a plain character
    int defaultButton = 0;        // while the buttons have no value

    // The dialog function
    int16_t procedure = noProcedure;
    ORX_MODULE module = ORX_NO_MODULE;
    bool reportsToHost = false;       // in place of the macro's function
    std::vector<ORX_DATATYPE> types;  // of its result and its parameters
};

// The record of a variable, or null.
DialogRecord* dialogRecordOf(const ORX_DESCR& dialog);

// The statements of a Begin Dialog block. A dialog function with other parameters raises
// ExternalProcedureNotFound or ExternalProcedureMismatch, and isn't called.
void beginDialogRecord(orxContext& context, int16_t procedure, int16_t x, int16_t y, int16_t width,
                       int16_t height, ORX_DESCR& dialog);
void endDialogRecord(orxContext& context, ORX_DESCR& dialog, std::string_view names);
