#include "runtime/files/record_io.h"

#include "core/values/descriptor.h"
#include "core/values/string.h"
#include "core/values/text_buffer.h"
#include "core/values/variant.h"
#include "runtime/files/file_table.h"

// Bytes of a Variant's value in a file; 0 for what has none of a fixed size.
static uint16_t fixedSizeOf(uint16_t type) {
    switch (type) {
        case ORX_VT_INTEGER:
        case ORX_VT_BOOLEAN: return 2;
        case ORX_VT_LONG:
        case ORX_VT_SINGLE:
        case ORX_VT_ERROR: return 4;
        case ORX_VT_DOUBLE:
        case ORX_VT_CURRENCY:
        case ORX_VT_DATE: return 8;
        default: return 0;
    }
}

static bool hasLength(const orxScriptFile& file, uint16_t flags) {
    return file.mode == orxFileMode::Random || flags & orxWithLength;
}

// ---- Get #

void orxGetBytes(orxContext& context, uint16_t count, void* to, int16_t fileNumber) {
    orxOpenFile(*context.Instance(), fileNumber)->GetBytes(to, count);
}

// With its length, which can't be above the one given.
static std::string getText(orxScriptFile& file, uint16_t longest) {
    uint16_t length = 0;
    file.GetBytes(&length, sizeof length);
    if (length > longest) file.DropRecord(14);
    std::string text(length, '\0');
    file.GetBytes(text.data(), length);
    return text;
}

void orxGetString(orxContext& context, uint16_t flags, ORX_DESCR& string, int16_t fileNumber) {
    orxOpenFile file(*context.Instance(), fileNumber);
    if (hasLength(*file, flags))
        SetStringDescrCtx(context, string, getText(*file, orxTextBuffer::longestText));
    else
        file->GetBytes(string.data, string.length);
}

void orxGetVariant(orxContext& context, ORX_VARIANT& variant, int16_t fileNumber) {
    orxOpenFile file(*context.Instance(), fileNumber);
    ORX_VARIANT read{};
    file->GetBytes(&read.type, sizeof read.type);
    if (uint16_t size = fixedSizeOf(read.type)) {
        file->GetBytes(orxValueOf(read), size);
    } else if (read.type == ORX_VT_STRING) {
        std::string text = getText(*file, orxLongestString);
        read.asString = orxMakeString(text);
        if (!read.asString && !text.empty()) file->DropRecord(7);
    } else {
        file->DropRecord(51);
    }
    ClearVariant(context, variant);
    variant = read;
}

void orxGetTerm(orxContext& context, int16_t fileNumber) {
    orxOpenFile(*context.Instance(), fileNumber)->EndGet();
}

// ---- Put #

void orxPutBytes(orxContext& context, uint16_t count, const void* from, int16_t fileNumber) {
    orxOpenFile(*context.Instance(), fileNumber)->PutBytes(from, count);
}

static void putText(orxScriptFile& file, std::string_view text) {
    auto length = static_cast<uint16_t>(text.size());
    file.PutBytes(&length, sizeof length);
    file.PutBytes(text.data(), length);
}

void orxPutString(orxContext& context, uint16_t flags, const ORX_DESCR& string, int16_t fileNumber) {
    orxOpenFile file(*context.Instance(), fileNumber);
    if (hasLength(*file, flags))
        putText(*file, orxTextOf(string));
    else
        file->PutBytes(string.data, string.length);
}

void orxPutVariant(orxContext& context, const ORX_VARIANT& variant, int16_t fileNumber) {
    orxOpenFile file(*context.Instance(), fileNumber);
    uint16_t size = fixedSizeOf(variant.type);
    if (size == 0 && variant.type != ORX_VT_STRING) file->DropRecord(51);
    file->PutBytes(&variant.type, sizeof variant.type);
    if (size)
        file->PutBytes(orxValueOf(variant), size);
    else
        putText(*file, orxTextOf(variant.asString));
}

void orxPutTerm(orxContext& context, int16_t fileNumber) {
    orxOpenFile(*context.Instance(), fileNumber)->EndPut();
}
