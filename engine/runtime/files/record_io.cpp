/*
 * Moves single values between a macro's variables and an open file. Each function looks up and
 * locks the file for its one value, then passes the bytes to ScriptFile, which gathers them into a
 * record or transfers them directly, depending on the mode. getTerm and putTerm come after the
 * last value of a statement.
 */
#include "runtime/files/record_io.h"

#include "core/values/descriptor.h"
#include "core/values/string.h"
#include "core/values/text_buffer.h"
#include "core/values/variant.h"
#include "runtime/files/file_table.h"

// Bytes of a Variant's value in a file; 0 for what has none of a fixed size.
static uint16_t fixedSizeOf(uint16_t type) {
    // Strings give 0 as well, so callers must test for ORX_VT_STRING before they take 0 as a type
    // that can't be stored.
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

static bool hasLength(const ScriptFile& file, uint16_t flags) {
    return file.mode == FileMode::Random || flags & withLength;
}

// ---- Get #

void getBytes(orxContext& context, uint16_t count, void* to, int16_t fileNumber) {
    OpenFile(*context.Instance(), fileNumber)->GetBytes(to, count);
}

// With its length, which can't be above the one given.
static std::string getText(ScriptFile& file, uint16_t longest) {
    uint16_t length = 0;
    file.GetBytes(&length, sizeof length);
    // DropRecord raises, so a length that is too large never gets as far as the allocation. Past
    // the end of a file GetBytes delivers zeros, which makes the length 0 and the text empty.
    if (length > longest) file.DropRecord(14);
    std::string text(length, '\0');
    file.GetBytes(text.data(), length);
    return text;
}

void getString(orxContext& context, uint16_t flags, ORX_DESCR& string, int16_t fileNumber) {
    OpenFile file(*context.Instance(), fileNumber);
    if (hasLength(*file, flags))
        setStringDescrCtx(context, string, getText(*file, TextBuffer::longestText));
    else
        file->GetBytes(string.data, string.length);
}

void getVariant(orxContext& context, ORX_VARIANT& variant, int16_t fileNumber) {
    OpenFile file(*context.Instance(), fileNumber);
    // Everything is read into a local Variant first, so an error on the way leaves the macro's
    // variable as it was.
    ORX_VARIANT read{};
    file->GetBytes(&read.type, sizeof read.type);
    if (uint16_t size = fixedSizeOf(read.type)) {
        file->GetBytes(valueOf(read), size);
    } else if (read.type == ORX_VT_STRING) {
        std::string text = getText(*file, longestString);
        read.asString = makeString(text);
        // A null string is accepted for an empty text only; otherwise it means that the allocation
        // failed.
        if (!read.asString && !text.empty()) file->DropRecord(7);
    } else {
        file->DropRecord(51, "Internal error: no Variant was written there");
    }
    clearVariant(context, variant);
    // The variable takes over the new string, so read must not be cleared.
    variant = read;
}

void getTerm(orxContext& context, int16_t fileNumber) {
    OpenFile(*context.Instance(), fileNumber)->EndGet();
}

// ---- Put #

void putBytes(orxContext& context, uint16_t count, const void* from, int16_t fileNumber) {
    OpenFile(*context.Instance(), fileNumber)->PutBytes(from, count);
}

static void putText(ScriptFile& file, std::string_view text) {
    // The length takes two bytes, so a text can have at most 65535 characters. "abc" fills 5
    // bytes.
    auto length = static_cast<uint16_t>(text.size());
    file.PutBytes(&length, sizeof length);
    file.PutBytes(text.data(), length);
}

void putString(orxContext& context, uint16_t flags, const ORX_DESCR& string, int16_t fileNumber) {
    OpenFile file(*context.Instance(), fileNumber);
    if (hasLength(*file, flags))
        putText(*file, textOf(string));
    else
        file->PutBytes(string.data, string.length);
}

void putVariant(orxContext& context, const ORX_VARIANT& variant, int16_t fileNumber) {
    OpenFile file(*context.Instance(), fileNumber);
    uint16_t size = fixedSizeOf(variant.type);
    // Checked before the type is written, so that a Variant without a storable value leaves no
    // bytes behind. An Integer takes 2 + 2 bytes, and the String "abc" 2 + 2 + 3.
    if (size == 0 && variant.type != ORX_VT_STRING)
        file->DropRecord(51, "Internal error: the Variant has no value that Put can write");
    file->PutBytes(&variant.type, sizeof variant.type);
    if (size)
        file->PutBytes(valueOf(variant), size);
    else
        putText(*file, textOf(variant.asString));
}

void putTerm(orxContext& context, int16_t fileNumber) {
    OpenFile(*context.Instance(), fileNumber)->EndPut();
}
