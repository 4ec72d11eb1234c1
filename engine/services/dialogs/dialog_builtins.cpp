#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/threads/thread.h"
#include "core/values/variant.h"
#include "interp/interpreter.h"
#include "interp/modules/module.h"
#include "interp/verifier/data_map.h"
#include "runtime/builtins/adapter.h"
#include "runtime/builtins/arguments.h"
#include "runtime/text/text_argument.h"
#include "services/dialogs/input_box.h"
#include "services/dialogs/items.h"
#include "services/dialogs/message_box.h"
#include "services/dialogs/run_dialog.h"
#include "services/dialogs/word_units.h"

// MsgBox, InputBox, PasswordBox, and the statements of dialogs.

namespace {

std::string_view shownText(const TextArgument& argument) {
    if (argument.IsNull()) throw orxError(Message::TypeMismatch);
    return argument.Text();
}

// ---- Boxes

int16_t msgBox(orxContext& context, const ORX_VARIANT& prompt, const ORX_VARIANT& buttons,
               const ORX_VARIANT& title) {
    TextArgument message(context, prompt), caption(context, title);
    int16_t type = integerArgument(context, buttons);
    return showMessageBox(*context.Thread(), shownText(message), uint16_t(type), shownText(caption));
}

int16_t msgBoxPrompt(orxContext& context, const ORX_VARIANT& prompt) {
    return showMessageBox(*context.Thread(), shownText(TextArgument(context, prompt)), 0, {});
}

template <bool isHidden>
ORX_DESCR ask(orxContext& context, const ORX_VARIANT& prompt, const ORX_VARIANT& title,
              const ORX_VARIANT& preset, const ORX_VARIANT& x, const ORX_VARIANT& y) {
    TextArgument question(context, prompt), caption(context, title), answer(context, preset);
    auto place = [&](const ORX_VARIANT& argument) {
        return isOmitted(argument) ? ORX_CENTRED : integerArgument(context, argument);
    };
    return runInputBox(*context.Thread(), {shownText(question), shownText(caption), shownText(answer),
                                           place(x), place(y), isHidden});
}

template <bool isHidden>
ORX_VARIANT askForVariant(orxContext& context, const ORX_VARIANT& prompt, const ORX_VARIANT& title,
                          const ORX_VARIANT& preset, const ORX_VARIANT& x, const ORX_VARIANT& y) {
    ORX_DESCR answer = ask<isHidden>(context, prompt, title, preset, x, y);
    if (context.Thread()->suspendState & orxThread::Suspended) return {};
    std::string text(textOf(answer));
    OrxFreeDescr(&answer);
    return stringVariant(text);
}

// ---- Begin Dialog ... End Dialog

KnownCell placeOf(const DataMap& data, const Activation& running, const void* variable) {
    auto offsetFrom = [&](const uint8_t* start) { return static_cast<const uint8_t*>(variable) - start; };
    int64_t inFrame = offsetFrom(running.frame);
    if (inFrame >= 0 && inFrame < running.code->localBytes)
        return data.Resolve({KnownCell::FrameAddress, 0, int32_t(inFrame)});
    int64_t inModule = running.moduleData ? offsetFrom(running.moduleData) : -1;
    bool isThere = inModule >= 0 && inModule < running.code->module.dataSize;
    return isThere ? data.InModule(uint32_t(inModule)) : KnownCell{};
}

// A module names the fields for the values of the controls by their offsets. Raises BadModuleFormat for a
// damaged one, whose variable has no such fields.
void checkDialogVariable(orxThread& thread, const DialogRecord& dialog, const void* variable) {
    const Activation& running = *thread.interpreter->activation;
    DataMap data(*running.code);
    const KnownCell place = placeOf(data, running, variable);
    for (const ControlRecord& control : dialog.controls) {
        if (!control.HasField()) continue;
        KnownCell field = place;
        field.offset += control.field;
        field = data.Member(field);
        ORX_DATATYPE wanted = control.HoldsText() ? ORX_DATATYPE_STRING : ORX_DATATYPE_INTEGER;
        bool fits = field.kind == KnownCell::Place && field.offset == 0 &&
                    typeCodeOf(field.type) == typeCodeOf(wanted);
        if (!fits)
            throw orxError(Message::BadModuleFormat, "A dialog's variable lacks the values of its controls");
    }
}

void beginDialog(orxContext& context, int16_t procedure, int16_t x, int16_t y, int16_t width, int16_t height,
                 ORX_DESCR& dialog) {
    beginDialogRecord(context, procedure, x, y, width, height, dialog);
}

uint16_t fieldAt(orxContext& context, int16_t field) {
    auto number = uint16_t(field);
    if (number == ControlRecord::noField) return number;
    return context.Thread()->interpreter->activation->code->module.RecordOffset(number);
}

// `text` is a String or an array of Strings.
template <bool isArray>
void control(orxContext& context, int16_t field, const ORX_DESCR& text, int32_t options, int16_t x, int16_t y,
             int16_t width, int16_t height, int16_t kind, ORX_DESCR& dialog) {
    constexpr int16_t caption = 11;
    DialogRecord* record = dialogRecordOf(dialog);
    if (!record) return;
    if (kind == caption) return record->SetTitle(textOf(text));
    bool isKnown = (kind >= ORX_LABEL && kind <= ORX_PUSH_BUTTON) || kind == ORX_PICTURE;
    if (!isKnown) throw orxError(Message::BadModuleFormat, "A dialog has a control that no compiler knows");

    orxInstance& instance = *context.Instance();
    WordUnits units(instance);
    ControlRecord control{.kind = uint16_t(kind),
                          .x = units.X(x),
                          .y = units.Y(y),
                          .width = units.X(width),
                          .height = units.Y(height),
                          .options = uint32_t(options),
                          .field = fieldAt(context, field)};
    if constexpr (isArray)
        setItems(control, text, Message::TypeMismatch);
    else if (control.IsList())
        setItems(control, textOf(text));
    else if (kind != ORX_TEXT_BOX && kind != ORX_OK_BUTTON && kind != ORX_CANCEL_BUTTON)
        control.text = textOf(text);
    record->Add(std::move(control));
}

void endDialog(orxContext& context, ORX_DESCR& dialog, const ORX_DESCR& names) {
    endDialogRecord(context, dialog, textOf(names));
}

// ---- Dialog

std::optional<DialogResult> show(orxContext& context, void* variable, const ORX_DESCR& dialog) {
    const DialogRecord* record = dialogRecordOf(dialog);
    if (!record) throw orxError(Message::IllegalFunctionCall);
    checkDialogVariable(*context.Thread(), *record, variable);
    return runDialog(
        *context.Thread(), [record] { return *record; }, variable);
}

int16_t dialogFunction(orxContext& context, void* variable, ORX_DESCR& dialog) {
    auto result = show(context, variable, dialog);
    return result ? result->value : int16_t{0};
}

void dialog(orxContext& context, void* variable, ORX_DESCR& dialog) {
    auto result = show(context, variable, dialog);
    if (result && result->isCancelled) throw orxError(Message::CommandFailed);
}

const BuiltinHandlers handlers{
    builtinHandler<BuiltinId::MsgBox, msgBox>,
    builtinHandler<BuiltinId::MsgBoxPrompt, msgBoxPrompt>,
    builtinHandler<BuiltinId::InputBox, ask<false>>,
    builtinHandler<BuiltinId::InputBoxVariant, askForVariant<false>>,
    builtinHandler<BuiltinId::PasswordBox, ask<true>>,
    builtinHandler<BuiltinId::PasswordBoxVariant, askForVariant<true>>,
    builtinHandler<BuiltinId::BeginDialog, beginDialog>,
    builtinHandler<BuiltinId::Control, control<false>>,
    builtinHandler<BuiltinId::ControlArray, control<true>>,
    builtinHandler<BuiltinId::EndDialog, endDialog>,
    builtinHandler<BuiltinId::Dialog, dialog>,
    builtinHandler<BuiltinId::DialogFunction, dialogFunction>,
};

}  // namespace
