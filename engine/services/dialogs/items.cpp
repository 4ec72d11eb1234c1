#include "services/dialogs/items.h"

#include "core/errors/error.h"
#include "core/values/array.h"

static std::string_view upToNul(std::string_view text) {
    return text.substr(0, text.find('\0'));
}

void setItems(ControlRecord& control, std::string_view text) {
    control.items = upToNul(text);
    control.itemCount = 1;
    for (char& character : control.items) {
        if (character != '\t' && character != '\n' && character != '\r') continue;
        character = '\0';
        control.itemCount++;
    }
    control.items.push_back('\0');
}

void setItems(ControlRecord& control, const ORX_DESCR& array, int16_t tooManyDimensions) {
    control.items.clear();
    control.itemCount = 0;
    ORX_ARRAY_BLOCK* block = arrayBlock(array);
    if (!block || block->dimensions == 0) return;
    if (block->dimensions > 1) throw orxError(tooManyDimensions);
    const auto* elements = reinterpret_cast<const ORX_DESCR*>(block->Elements());
    for (int i = 0; i < array.length; i++) {
        std::string_view item = upToNul(textOf(elements[i]));
        control.items.append(item).push_back('\0');
        control.itemCount++;
    }
}
