#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/threads/thread.h"
#include "core/values/variant.h"
#include "interp/interpreter.h"
#include "interp/modules/module.h"
#include "runtime/builtins/adapter.h"
#include "runtime/builtins/arguments.h"
#include "services/dialogs/input_box.h"
#include "services/dialogs/items.h"
#include "services/dialogs/message_box.h"
#include "services/dialogs/run_dialog.h"
#include "services/dialogs/variable_check.h"
#include "services/dialogs/word_units.h"

// MsgBox, InputBox, PasswordBox, and the statements of dialogs.

namespace {

// The text of an argument, for as long as this object lives.
class TextArgument {
public:
    TextArgument(orxContext& context, const ORX_VARIANT& argument) : text(context) {
        orxCoerceArgument(context, text.variant, argument, ORX_VT_STRING);
    }
    std::string_view Get() const { return orxTextOf(text.variant.asString.Get()); }

private:
    orxScopedVariant text;
};

// ---- Boxes

int16_t MsgBox(orxContext& context, const ORX_VARIANT& prompt, const ORX_VARIANT& buttons,
               const ORX_VARIANT& title) {
    TextArgument message(context, prompt), caption(context, title);
    int16_t type = orxIntegerArgument(context, buttons);
    return orxMsgBox(*context.Thread(), message.Get(), uint16_t(type), caption.Get());
}

int16_t MsgBoxPrompt(orxContext& context, const ORX_VARIANT& prompt) {
    return orxMsgBox(*context.Thread(), TextArgument(context, prompt).Get(), 0, {});
}

template <bool isHidden>
ORX_DESCR Ask(orxContext& context, const ORX_VARIANT& prompt, const ORX_VARIANT& title,
              const ORX_VARIANT& preset, const ORX_VARIANT& x, const ORX_VARIANT& y) {
    TextArgument question(context, prompt), caption(context, title), answer(context, preset);
    auto place = [&](const ORX_VARIANT& argument) {
        return orxIsMissing(argument) ? ORX_CENTRED : orxIntegerArgument(context, argument);
    };
    return orxRunInputBox(*context.Thread(),
                          {question.Get(), caption.Get(), answer.Get(), place(x), place(y), isHidden});
}

template <bool isHidden>
ORX_VARIANT AskForVariant(orxContext& context, const ORX_VARIANT& prompt, const ORX_VARIANT& title,
                          const ORX_VARIANT& preset, const ORX_VARIANT& x, const ORX_VARIANT& y) {
    ORX_DESCR answer = Ask<isHidden>(context, prompt, title, preset, x, y);
    if (context.Thread()->suspendState & orxThread::Suspended) return {};
    std::string text(orxTextOf(answer));
    OrxFreeDescr(&answer);
    return orxStringVariant(text);
}

// ---- Begin Dialog ... End Dialog

void BeginDialog(orxContext& context, int16_t procedure, int16_t x, int16_t y, int16_t width, int16_t height,
                 ORX_DESCR& dialog) {
    orxBeginDialog(context, procedure, x, y, width, height, dialog);
}

uint16_t fieldAt(orxContext& context, int16_t field) {
    auto number = uint16_t(field);
    if (number == orxDialogControl::noField) return number;
    return context.Thread()->interpreter->activation->code->module.RecordOffset(number);
}

// The text is a String or an array of Strings.
template <bool isArray>
void Control(orxContext& context, int16_t field, const ORX_DESCR& text, int32_t options, int16_t x, int16_t y,
             int16_t width, int16_t height, int16_t kind, ORX_DESCR& dialog) {
    constexpr int16_t caption = 11;
    orxDialogRecord* record = orxDialogRecordOf(dialog);
    if (!record) return;
    if (kind == caption) return record->SetTitle(orxTextOf(text));
    bool isKnown = (kind >= ORX_LABEL && kind <= ORX_PUSH_BUTTON) || kind == ORX_PICTURE;
    if (!isKnown) throw orxError(Message::BadModuleFormat, "A dialog has a control that no compiler knows");

    orxInstance& instance = *context.Instance();
    orxWordUnits units(instance);
    orxDialogControl control{.kind = uint16_t(kind),
                             .x = units.X(x),
                             .y = units.Y(y),
                             .width = units.X(width),
                             .height = units.Y(height),
                             .options = uint32_t(options),
                             .field = fieldAt(context, field)};
    if constexpr (isArray)
        orxSetItems(control, text, Message::TypeMismatch);
    else if (control.IsList())
        orxSetItems(control, orxTextOf(text));
    else if (kind != ORX_TEXT_BOX && kind != ORX_OK_BUTTON && kind != ORX_CANCEL_BUTTON)
        control.text = orxTextOf(text);
    record->Add(std::move(control));
}

void EndDialog(orxContext& context, ORX_DESCR& dialog, const ORX_DESCR& names) {
    orxEndDialog(context, dialog, orxTextOf(names));
}

// ---- Dialog

std::optional<orxDialogResult> Show(orxContext& context, void* variable, const ORX_DESCR& dialog) {
    const orxDialogRecord* record = orxDialogRecordOf(dialog);
    if (!record) throw orxError(Message::IllegalFunctionCall);
    orxCheckDialogVariable(*context.Thread(), *record, variable);
    return orxRunDialog(
        *context.Thread(), [record] { return *record; }, variable);
}

int16_t DialogFunction(orxContext& context, void* variable, ORX_DESCR& dialog) {
    auto result = Show(context, variable, dialog);
    return result ? result->value : int16_t{0};
}

void Dialog(orxContext& context, void* variable, ORX_DESCR& dialog) {
    auto result = Show(context, variable, dialog);
    if (result && result->isCancelled) throw orxError(Message::CommandFailed);
}

const orxBuiltinHandlers handlers{
    orxHandler<orxBuiltinId::MsgBox, MsgBox>,
    orxHandler<orxBuiltinId::MsgBoxPrompt, MsgBoxPrompt>,
    orxHandler<orxBuiltinId::InputBox, Ask<false>>,
    orxHandler<orxBuiltinId::InputBoxVariant, AskForVariant<false>>,
    orxHandler<orxBuiltinId::PasswordBox, Ask<true>>,
    orxHandler<orxBuiltinId::PasswordBoxVariant, AskForVariant<true>>,
    orxHandler<orxBuiltinId::BeginDialog, BeginDialog>,
    orxHandler<orxBuiltinId::Control, Control<false>>,
    orxHandler<orxBuiltinId::ControlArray, Control<true>>,
    orxHandler<orxBuiltinId::EndDialog, EndDialog>,
    orxHandler<orxBuiltinId::Dialog, Dialog>,
    orxHandler<orxBuiltinId::DialogFunction, DialogFunction>,
};

}  // namespace
