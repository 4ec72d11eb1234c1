#include "services/dialogs/input_box.h"

#include "core/instance/instance.h"
#include "core/threads/thread.h"
#include "services/dialogs/run_dialog.h"

static DialogRecord build(orxInstance& instance, const InputQuestion& question) {
    DialogRecord box;
    box.x = question.x;
    box.y = question.y == ORX_CENTRED ? int16_t{0} : question.y;  // x alone says that the box is centred
    box.width = 186;
    box.height = 103;
    box.isOnScreen = true;
    box.SetTitle(question.title);
    box.Add({.kind = ORX_LABEL,
             .x = 5,
             .y = 13,
             .width = 120,
             .height = 64,
             .text = std::string(question.prompt)});
    box.Add({.kind = ORX_TEXT_BOX,
             .x = 11,
             .y = 82,
             .width = 164,
             .height = 12,
             .options = question.isHidden ? ControlRecord::hiddenInput : 0u,
             .text = std::string(question.preset)});
    box.Add({.kind = ORX_OK_BUTTON, .x = 139, .y = 9, .width = 37, .height = 14});
    box.Add({.kind = ORX_CANCEL_BUTTON, .x = 139, .y = 33, .width = 37, .height = 14});
    box.Complete(instance, {});
    return box;
}

ORX_DESCR runInputBox(orxThread& thread, const InputQuestion& question) {
    auto result = runDialog(thread, [&] { return build(thread.instance, question); });
    if (!result || result->isCancelled) return {};
    return newStringDescr(thread, result->text);
}
