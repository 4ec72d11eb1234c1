#include "core/errors/error_text.h"
#include "core/orx.h"
#include "platform/text.h"

static uint32_t give(const std::string& text, char* buffer, uint32_t size) {
    copyText(text, buffer, size);
    return static_cast<uint32_t>(text.size());
}

uint32_t OrxTextFromUtf8(const char* text, char* buffer, uint32_t size) {
    return give(platform::fromUtf8(text), buffer, size);
}

uint32_t OrxTextToUtf8(const char* text, char* buffer, uint32_t size) {
    return give(platform::toUtf8(text), buffer, size);
}
