#include "services/dialogs/message_box.h"

#include <algorithm>
#include <array>

#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/threads/thread.h"
#include "platform/spelled_names.h"
#include "services/dialogs/run_dialog.h"
#include "services/dialogs/text_size.h"

namespace {

using enum MessageAnswer;

constexpr std::array<std::array<MessageAnswer, 3>, 6> buttonSets{
    {{OK}, {OK, Cancel}, {Abort, Retry, Ignore}, {Yes, No, Cancel}, {Yes, No}, {Retry, Cancel}}};

constexpr int mostIcons = 4;
constexpr int gap = 12;    // between two buttons, in dialog units
constexpr int margin = 8;  // around the text and the buttons

const std::array<MessageAnswer, 3>& buttonsOf(uint16_t type) {
    uint16_t set = type & 0xf;
    if (set >= buttonSets.size()) throw orxError(Message::IllegalFunctionCall);
    return buttonSets[set];
}

std::string captionOf(orxInstance& instance, MessageAnswer answer) {
    return instance.Text(Message::OkButton + int32_t(answer) - int32_t(OK));
}

uint16_t kindOf(MessageAnswer answer) {
    if (answer == OK) return ORX_OK_BUTTON;
    return answer == Cancel ? ORX_CANCEL_BUTTON : ORX_PUSH_BUTTON;
}

std::string titleOf(orxInstance& instance, std::string_view given) {
    constexpr std::size_t longest = 79;
    std::string title = given.empty() ? instance.Text(Message::MessageBoxTitle) : std::string(given);
    return platform::beginningOfName(title, longest);
}

DialogRecord build(orxInstance& instance, std::string_view prompt, uint16_t type, std::string_view title) {
    constexpr std::size_t longest = 1024;
    constexpr uint16_t secondIsDefault = 0x100, thirdIsDefault = 0x200;
    const auto& buttons = buttonsOf(type);
    int count = int(std::ranges::count_if(buttons, [](MessageAnswer answer) { return int(answer) != 0; }));
    int icon = type >> 4 & 7;
    if (icon > mostIcons) throw orxError(Message::IllegalFunctionCall);

    prompt = prompt.substr(0, prompt.find('\0'));
    std::string message = withWordsBroken(instance, platform::beginningOfName(prompt, longest));
    TextSize size = measureText(instance, message);
    int buttonRow = count * instance.buttonWidth + gap * (count - 1);

    DialogRecord box;
    box.SetTitle(titleOf(instance, title));
    int width = buttonRow + 2 * margin + (icon ? 40 : 0);
    if (width < size.width + 2 * margin + (icon ? 22 : 0)) width = size.width + 2 * margin + (icon ? 40 : 0);
    constexpr int besideTitle = 48;  // for its icon and buttons
    // An estimate, as the window manager has a font of its own for titles.
    int titleWidth = std::max(4 * int(platform::readableName(box.title).size()),
                              int(measureText(instance, box.title).width) * 5 / 4);
    box.width = int16_t(std::max(width, titleWidth + besideTitle));
    box.height = int16_t(instance.buttonHeight + size.height + 3 * margin);
    box.hasPlainLabels = true;
    if (type & thirdIsDefault) box.defaultButton = 2;
    if (type & secondIsDefault) box.defaultButton = 1;

    if (icon)
        box.Add(
            {.kind = ORX_ICON, .x = 4, .y = margin, .width = 16, .height = 12, .options = uint32_t(icon)});
    box.Add({.kind = ORX_LABEL,
             .x = int16_t(margin + (icon ? 18 : 0)),
             .y = margin,
             .width = int16_t(box.width - 2 * margin - (icon ? 22 : 0)),
             .height = int16_t(size.height),
             .text = message});
    for (int i = 0; i < count; i++)
        box.Add({.kind = kindOf(buttons[std::size_t(i)]),
                 .x = int16_t((box.width - buttonRow) / 2 + i * (instance.buttonWidth + gap)),
                 .y = int16_t(size.height + 2 * margin),
                 .width = int16_t(instance.buttonWidth),
                 .height = int16_t(instance.buttonHeight),
                 .text = captionOf(instance, buttons[std::size_t(i)])});
    box.Complete(instance, {});
    return box;
}

}  // namespace

int16_t showMessageBox(orxThread& thread, std::string_view prompt, uint16_t type, std::string_view title) {
    auto result = runDialog(thread, [&] { return build(thread.instance, prompt, type, title); });
    if (!result) return 0;
    if (result->isCancelled) return int16_t(Cancel);
    if (result->value <= 0) return int16_t(OK);
    return int16_t(buttonsOf(type)[std::size_t(result->value - 1)]);  // push buttons come first
}
