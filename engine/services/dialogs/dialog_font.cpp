#include "services/dialogs/dialog_font.h"

#include "core/errors/messages.h"
#include "core/instance/instance.h"

static constexpr int32_t nameText = 223, sizeText = 224;

orxDialogFont::orxDialogFont(orxInstance& instance)
    : name(instance.Text(nameText)),
      points(int16_t(instance.dialogFontSize)),
      isSystemFont(name.empty() ||
                   (name == orxMessageText(nameText) && std::to_string(points) == orxMessageText(sizeText))) {
}

ORX_ERROR OrxGetDialogFont(orxInstance* instance, int16_t* points, char* name, int16_t size) {
    constexpr ORX_ERROR tooSmall = -1090;
    std::string text = instance->Text(nameText);
    if (size <= int16_t(text.size())) return tooSmall;
    *points = int16_t(instance->dialogFontSize);
    std::memcpy(name, text.c_str(), text.size() + 1);
    return 0;
}
