#include "core/errors/error_text.h"

#include <algorithm>
#include <cstring>

#include "core/errors/messages.h"
#include "core/instance/instance.h"

uint16_t orxCopyText(std::string_view text, char* buffer, std::size_t size) {
    if (size == 0 || !buffer) return 0;
    std::size_t length = std::min(text.size(), size - 1);
    std::memcpy(buffer, text.data(), length);
    buffer[length] = 0;
    return static_cast<uint16_t>(length);
}

static std::string errorText(orxInstance* instance, int16_t code) {
    if (instance) return instance->Text(code);
    const char* text = orxMessageText(code);
    return text ? text : "";
}

std::string FormatErrorText(orxInstance* instance, int16_t code, orxInserts inserts) {
    std::string text = errorText(instance, code);
    if (text.empty()) text = errorText(instance, 51);
    if (text.empty()) return orxFormatMessage("resource id: %d not found", {code});
    return orxFormatMessage(text, inserts, instance ? instance->nameLength : 40);
}

uint16_t OrxGetPlainErrorText(ORX_ERROR code, char* buffer, uint16_t size) {
    return orxCopyText(errorText(nullptr, code), buffer, size);
}

// The host's callback is the last to be asked, and its text doesn't count as found.
static uint16_t textFromCallback(orxInstance& instance, ORX_ERROR code, char* buffer, uint16_t size) {
    auto& callback = instance.callbacks.errorText;
    if (!callback || size == 0) return 0;
    if (callback.TakesContext()) {
        callback.WithContext()(&instance, code, buffer, size);
    } else {
        callback.Plain()(code, buffer, size);
    }
    return 0;
}

uint16_t OrxGetInstanceError(orxInstance* instance, ORX_ERROR* code, char* buffer, uint16_t size) {
    if (!instance) return *code == 0 ? 0 : OrxGetPlainErrorText(*code, buffer, size);
    if (*code == 0) *code = instance->LastError();
    if (*code == 0) return 0;
    if (*code == instance->LastError() && !instance->LastErrorText().empty()) {
        return orxCopyText(instance->LastErrorText(), buffer, size);
    }
    std::string text = errorText(instance, *code);
    uint16_t length = orxCopyText(text, buffer, size);
    return text.empty() ? textFromCallback(*instance, *code, buffer, size) : length;
}

uint16_t OrxGetErrorText(ORX_ERROR code, char* buffer, uint16_t size) {
    return OrxGetInstanceError(orxInstance::Current(), &code, buffer, size);
}
