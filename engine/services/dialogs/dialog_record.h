#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/orx_windows.h"
#include "core/values/descriptor.h"

// A line of a dialog that shows something.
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
    // Its value is the number of an item, not a text.
    bool HoldsChoice() const { return kind == ORX_LIST_BOX || (kind == ORX_COMBO_BOX && options & listOnly); }
    bool HoldsText() const { return kind == ORX_TEXT_BOX || (kind == ORX_COMBO_BOX && !HoldsChoice()); }
    bool HasField() const { return field != noField; }
    std::string_view Item(int index) const;  // empty when there is none

    uint16_t kind = 0;  // ORX_CONTROL_KIND
    int16_t x = 0, y = 0, width = 0, height = 0;
    uint32_t options = 0;
    uint16_t field = noField;  // where the dialog's variable has its value
    std::string text = {};     // caption, file of a picture, or what a text box begins with
    std::string items = {};    // one after the other, each with its NUL
    uint16_t itemCount = 0;
    uint16_t id = 0;

    // While the dialog is open
    std::string knownText = {};  // the last one that its function heard of
    bool isChecked = false;      // the chosen option button of its group
};

// A dialog as the macro describes it between Begin Dialog and End Dialog, or as MsgBox and InputBox do.
class DialogRecord final : public DescribedObject {
public:
    static constexpr int16_t noProcedure = -1;

    // Raises IllegalFunctionCall for a control that lies outside the dialog.
    void Add(ControlRecord control);
    void SetTitle(std::string_view text);
    // Raises PushButtonRequired when there is no button.
    void Complete(orxInstance& instance, std::string_view controlNames);

    bool HasFunction() const { return reportsToHost || procedure != noProcedure; }

    int16_t x = ORX_CENTRED, y = ORX_CENTRED, width = 0, height = 0;  // dialog units
    std::string title;
    std::vector<ControlRecord> controls;
    std::vector<std::string> names;  // of the lines; "@" and "#" begin those of groups, "_" stands for none
    bool hasButton = false;

    bool isOnScreen = false;      // placed on the screen, not on its owner
    bool hasPlainLabels = false;  // "&" stands for itself
    int defaultButton = 0;        // while the buttons have no value

    // The dialog function
    int16_t procedure = noProcedure;
    ORX_MODULE module = ORX_NO_MODULE;
    bool reportsToHost = false;       // in place of the macro's function
    std::vector<ORX_DATATYPE> types;  // of its result and its parameters
};

// The record that a variable has; null for none.
DialogRecord* dialogRecordOf(const ORX_DESCR& dialog);

// The statements that a Begin Dialog block becomes. A dialog function of another form raises
// ExternalProcedureNotFound or ExternalProcedureMismatch and is left out.
void beginDialogRecord(orxContext& context, int16_t procedure, int16_t x, int16_t y, int16_t width,
                       int16_t height, ORX_DESCR& dialog);
void endDialogRecord(orxContext& context, ORX_DESCR& dialog, std::string_view names);
