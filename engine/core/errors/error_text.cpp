#include "core/errors/error_text.h"

#include <cstring>

#include "core/errors/messages.h"
#include "core/instance/instance.h"
#include "platform/spelled_names.h"

uint16_t copyText(std::string_view text, char* buffer, std::size_t size) {
    if (size == 0 || !buffer) return 0;
    const std::string beginning = platform::beginningInBytes(text, size - 1);
    std::memcpy(buffer, beginning.c_str(), beginning.size() + 1);
    return static_cast<uint16_t>(beginning.size());
}

static std::string errorText(orxInstance* instance, int16_t code) {
    if (instance) return instance->Text(code);
    const char* text = messageText(code);
    return text ? text : "";
}

std::string formatErrorText(orxInstance* instance, int16_t code, MessageInserts inserts) {
    std::string text = errorText(instance, code);
    if (text.empty()) text = errorText(instance, Message::InternalError);
    if (text.empty()) return formatMessage("resource id: %d not found", {code});
    return formatMessage(text, inserts, instance ? instance->nameLength : 40);
}

uint16_t OrxGetPlainErrorText(ORX_ERROR code, char* buffer, uint16_t size) {
    return copyText(errorText(nullptr, code), buffer, size);
}

static void askCallback(orxContext& context, ORX_ERROR code, char* buffer, uint16_t size) {
    auto callback = context.Instance()->callbacks.errorText;
    if (!callback || size == 0) return;
    try {
        if (callback.TakesContext()) {
            callback.WithContext()(&context, code, buffer, size);
        } else {
            callback.Plain()(code, buffer, size);
        }
    } catch (...) {  // which must not take the place of the error that was asked about
        buffer[0] = 0;
    }
}

std::string withoutNames(std::string text) {
    constexpr std::string_view name = "%.???s";
    for (std::size_t start; (start = text.find(name)) != text.npos;) {
        std::size_t end = start + name.size();
        if (start > 0 && text[start - 1] == '\'' && text.substr(end, 1) == "'") {
            start--;
            end++;
        }
        if (start > 0 && text[start - 1] == ' ') start--;
        text.erase(start, end - start);
    }
    return text;
}

std::string plainErrorText(orxContext& context, int16_t code) {
    std::string text = errorText(context.Instance(), code);
    if (!text.empty()) return withoutNames(text);
    char buffer[storedTextLimit + 1] = {};
    askCallback(context, code, buffer, storedTextLimit);
    return buffer;
}

uint16_t OrxGetInstanceError(orxInstance* instance, ORX_ERROR* code, char* buffer, uint16_t size) {
    orxInstance::ErrorText last = instance ? instance->LastError() : orxInstance::ErrorText{};
    if (*code == 0) *code = last.code;
    if (*code == 0) return copyText("", buffer, size);
    if (!instance) return OrxGetPlainErrorText(*code, buffer, size);
    if (*code == last.code && !last.text.empty()) return copyText(last.text, buffer, size);
    std::string text = errorText(instance, *code);
    uint16_t length = copyText(text, buffer, size);
    // The callback's text doesn't count as found.
    if (text.empty()) askCallback(*instance, *code, buffer, size);
    return length;
}

uint16_t OrxGetErrorText(ORX_ERROR code, char* buffer, uint16_t size) {
    return OrxGetInstanceError(orxInstance::Current(), &code, buffer, size);
}
