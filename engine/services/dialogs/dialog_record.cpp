#include "services/dialogs/dialog_record.h"

#include <algorithm>

#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/threads/thread.h"
#include "platform/spelled_names.h"
#include "services/dialogs/word_units.h"

static constexpr std::size_t longestText = 1024;

std::string_view ControlRecord::Item(int index) const {
    if (index < 0 || index >= itemCount) return {};
    const char* item = items.c_str();
    while (index-- > 0) item += std::string_view(item).size() + 1;
    return item;
}

// ---- The record

// The list of a combo box may be outside of the dialog, unless it is always open.
static bool liesInside(const DialogRecord& dialog, const ControlRecord& control) {
    if (control.width < 1 || control.height < 1) return false;
    bool isWide = control.x + control.width > dialog.width;
    bool isHigh = control.y + control.height > dialog.height;
    bool dropsDown = control.kind == ORX_COMBO_BOX && !(control.options & ControlRecord::listOpen);
    return !isWide && (!isHigh || (dropsDown && control.y < dialog.height));
}

void DialogRecord::Add(ControlRecord control) {
    if (!liesInside(*this, control))
        throw orxError(Message::IllegalFunctionCall,
                       "Illegal function call: a control lies outside the dialog");
    control.text = platform::beginningOfName(control.text, longestText);
    control.id =
        control.kind == ORX_CANCEL_BUTTON ? ControlRecord::cancelId : uint16_t(10 + controls.size() + 1);
    controls.push_back(std::move(control));
}

void DialogRecord::SetTitle(std::string_view text) {
    title = platform::beginningOfName(text, longestText);
}

void DialogRecord::Complete(orxInstance& instance, std::string_view controlNames) {
    if (title.empty()) title = instance.Text(Message::DialogTitle);

    uint16_t pushButtonField = ControlRecord::noField;
    for (const ControlRecord& control : controls) {
        hasButton |= control.IsButton();
        if (control.kind == ORX_PUSH_BUTTON) pushButtonField = control.field;
    }
    for (ControlRecord& control : controls)
        if (control.kind == ORX_OK_BUTTON || control.kind == ORX_CANCEL_BUTTON)
            control.field = pushButtonField;

    names.clear();
    while (!controlNames.empty() && controlNames[0]) {
        names.emplace_back(controlNames.substr(0, controlNames.find('\0')));
        controlNames.remove_prefix(std::min(names.back().size() + 1, controlNames.size()));
    }
    if (!hasButton) throw orxError(Message::PushButtonRequired);
}

// ---- In a macro's variable

DialogRecord* dialogRecordOf(const ORX_DESCR& dialog) {
    bool isRecord = dialog.flags == descriptorFlag::dialog && dialog.data;
    return isRecord ? reinterpret_cast<DialogRecord*>(dialog.data.Get()) : nullptr;
}

static void checkFunction(orxInstance& instance, DialogRecord& record) {
    constexpr std::size_t typeCount = 4, mostTypes = 33;
    record.types.resize(mostTypes);
    int16_t parameters = OrxGetProcPrototype(&instance, record.module, uint16_t(record.procedure),
                                             record.types.data(), mostTypes);
    if (parameters < 0) throw orxError(Message::ExternalProcedureNotFound);
    static constexpr ORX_DATATYPE wanted[typeCount] = {ORX_DATATYPE_INTEGER, ORX_DATATYPE_STRING,
                                                       ORX_DATATYPE_INTEGER, ORX_DATATYPE_LONG};
    record.types.resize(std::size_t(parameters) + 1);
    bool fits = std::ranges::equal(record.types, wanted, [](ORX_DATATYPE type, ORX_DATATYPE plain) {
        return type == plain || type == ORX_DATATYPE_VARIANT;
    });
    if (!fits)
        throw errorBecause(
            Message::ExternalProcedureMismatch,
            "the dialog's function takes (control As String, action As Integer, value As Long) "
            "and gives an Integer");
}

void beginDialogRecord(orxContext& context, int16_t procedure, int16_t x, int16_t y, int16_t width,
                       int16_t height, ORX_DESCR& dialog) {
    orxInstance& instance = *context.Instance();
    auto* record = new (context.Heap()) DialogRecord;
    OrxFreeDescr(&dialog);
    dialog = {descriptorFlag::dialog, 0, reinterpret_cast<char*>(record)};

    if (width == ORX_CENTRED) {  // two numbers alone are the size
        std::swap(x, width);
        std::swap(y, height);
    }
    WordUnits units(instance);
    record->x = units.X(x);
    record->y = units.Y(y);
    record->width = units.X(width);
    record->height = units.Y(height);
    constexpr int largest = 2500;  // dialog units, larger than any screen
    if (record->width > largest || record->height > largest)
        throw orxError(Message::IllegalFunctionCall,
                       "Illegal function call: the dialog is larger than any screen");

    context.GetModule(record->module);
    record->procedure = procedure;
    record->reportsToHost = instance.callbacks.dialogFunction;
    if (record->reportsToHost || procedure == DialogRecord::noProcedure) return;
    try {
        checkFunction(instance, *record);
    } catch (...) {
        record->procedure = DialogRecord::noProcedure;
        throw;
    }
}

void endDialogRecord(orxContext& context, ORX_DESCR& dialog, std::string_view names) {
    if (DialogRecord* record = dialogRecordOf(dialog)) record->Complete(*context.Instance(), names);
}
