#include "services/dialogs/dialog_font.h"

#include "core/errors/messages.h"
#include "core/instance/instance.h"

DialogFont::DialogFont(orxInstance& instance)
    : name(instance.Text(Message::DialogFontName)),
      points(int16_t(instance.dialogFontSize)),
      isSystemFont(name.empty() || (name == messageText(Message::DialogFontName) &&
                                    std::to_string(points) == messageText(Message::DialogFontSize))) {}

ORX_ERROR OrxGetDialogFont(orxInstance* instance, int16_t* points, char* name, int16_t size) {
    std::string text = instance->Text(Message::DialogFontName);
    if (size <= int16_t(text.size())) return Message::BufferTooSmall;
    *points = int16_t(instance->dialogFontSize);
    std::memcpy(name, text.c_str(), text.size() + 1);
    return 0;
}
