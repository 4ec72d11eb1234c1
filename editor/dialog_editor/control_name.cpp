#include "editor/dialog_editor/control_name.h"

#include <orx_windows.h>

#include "editor/dialog_editor/dialog_order.h"
#include "editor/dialog_editor/macro_text.h"
#include "platform/letter_case.h"

// "&Added each month:" becomes "addedEachMonth". Empty: that makes no name.
static std::string nameFrom(std::string_view caption) {
    constexpr std::size_t longest = 24;
    std::string name;
    bool beginsWord = false;
    for (char character : caption) {
        if (static_cast<unsigned char>(character) >= 0x80) return "";
        // Skipped without ending the word: "Don't ask" becomes "dontAsk".
        if (character == '&' || character == '\'') continue;
        if (belongsToWord(character))
            name += name.empty() ? platform::toLower(character)
                    : beginsWord ? platform::toUpper(character)
                                 : character;
        // Only the first letter of a word is changed, so "User ID" becomes "userID".
        beginsWord = !belongsToWord(character);
    }
    // A caption that is too long gives no name at all, instead of a shortened one.
    return isName(name) && name.size() <= longest && name != "end" ? name : "";
}

// In which line the text stands that tells what the control is for; 0: nowhere.
static std::size_t captionOf(const DialogBlock& block, std::size_t line) {
    const ControlKind& kind = *block.Lines()[line].Kind();
    // A check box carries its own caption. The other kinds that qualify depend on the control
    // before them: a group box for options, a label for lists and text boxes.
    if (kind.control == ORX_CHECK_BOX) return line;
    if (!kind.IsOptionGroup() && !kind.HasItems() && kind.control != ORX_TEXT_BOX) return 0;
    const std::size_t before = controlBeside(block, line, false);
    const uint16_t wanted = kind.IsOptionGroup() ? ORX_GROUP_BOX : ORX_LABEL;
    return before && block.Lines()[before].Kind()->control == wanted ? before : 0;
}

// Empty: no text tells what the control is for.
static std::string nameAfterText(const DialogBlock& block, std::size_t line) {
    const DialogLine& caption = block.Lines()[captionOf(block, line)];
    const std::string text = caption.id ? caption.Text().value_or("") : "";
    // A text that is still the standard one, such as "Text:" or "Check box", says nothing about
    // the purpose.
    const std::string name = text == caption.Kind()->text ? "" : nameFrom(text);
    return !name.empty() && block.HasName(name) ? block.UnusedName(name) : name;
}

std::string nameForControl(const DialogBlock& block, std::size_t line) {
    const std::string name = nameAfterText(block, line);
    // Takes the first word of the keyword, as a name can't hold a space: "TextBox NoEcho" gives
    // TextBox1, or the next free number.
    return name.empty() ? block.UnusedName(std::string(block.Lines()[line].Kind()->Word())) : name;
}

void renameAfterText(DialogBlock& block, std::size_t textLine) {
    // The text may belong to its own line, as with a check box, or to the control after it.
    // Comparing with captionOf makes sure that it really describes that control, and a name that
    // doesn't come from the kind is kept.
    for (std::size_t line : {textLine, controlBeside(block, textLine, true)}) {
        DialogLine& control = block.Lines()[line];
        if (!line || !block.IsNew(control) || !control.IsNamedByKind() || captionOf(block, line) != textLine)
            continue;
        if (const std::string name = nameAfterText(block, line); !name.empty()) control.SetName(name);
    }
}
