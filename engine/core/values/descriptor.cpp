/*
 * Gives script strings their text on the context's heap and takes it back. A text gets one byte
 * more than its length for the NUL, and an empty text has no block at all. Replacing a text builds
 * the new one before the old one is freed, unless it fits into the present block, so the source
 * may lie inside the string itself.
 */
#include "core/values/descriptor.h"

#include <cstring>

#include "core/errors/error.h"
#include "core/instance/context.h"
#include "core/memory/heap.h"
#include "core/values/text_buffer.h"

namespace {

// Whose characters the caller writes.
ORX_DESCR newText(orxContext& context, std::size_t length) {
    // Checked before the cast below, which would keep just the low 16 bits of a larger length.
    if (length > TextBuffer::longestText) throw orxError(Message::OutOfStringSpace);
    auto* characters = static_cast<char*>(context.Heap().Alloc(length + 1, length));
    if (!characters) throw orxError(Message::OutOfMemory);
    return {0, static_cast<uint16_t>(length), characters};
}

// Whether the text fits without leaving most of a large block unused.
bool fitsInPlace(const ORX_DESCR& string, std::size_t length) {
    if (string.flags || !string.data) return false;
    std::size_t usable = orxHeap::SizeOf(string.data);
    // The strict comparison leaves a byte for the NUL. A text of 10 characters takes a block with
    // 11 to 84 usable bytes; one of 100 is given up for a new block.
    return length < usable && usable <= 64 + 2 * length;
}

}  // namespace

ORX_DESCR newStringDescr(orxContext& context, std::string_view text) {
    if (text.empty()) return {};
    ORX_DESCR string = newText(context, text.size());
    text.copy(string.data, text.size());
    return string;
}

void setStringDescrCtx(orxContext& context, ORX_DESCR& string, std::string_view text) {
    if (!text.empty() && fitsInPlace(string, text.size())) {
        // The text may be a part of this same string, so the two ranges can overlap.
        std::memmove(string.data, text.data(), text.size());
        string.data[text.size()] = '\0';
        string.length = static_cast<uint16_t>(text.size());
        return;
    }
    // Keeps the old block until the copy exists, since the text may lie in it. If the allocation
    // throws, the string is unchanged.
    ORX_DESCR old = string;
    string = newStringDescr(context, text);
    freeStringDescr(old);
}

void concatDescr(orxContext& context, ORX_DESCR& string, std::string_view left, std::string_view right) {
    ORX_DESCR joined{};
    if (!left.empty() || !right.empty()) {
        joined = newText(context, left.size() + right.size());
        left.copy(joined.data, left.size());
        right.copy(joined.data + left.size(), right.size());
    }
    freeStringDescr(string);
    string = joined;
}

void appendDescr(orxContext& context, ORX_DESCR& string, std::string_view text) {
    if (text.empty()) return;
    std::size_t before = string.length, length = before + text.size();
    char* place = string.data;
    std::size_t usable = string.flags ? 0 : orxHeap::SizeOf(place);
    // Text that is too long goes to concatDescr as well, where newText throws the error.
    if (usable == 0 || length > TextBuffer::longestText)
        return concatDescr(context, string, textOf(string), text);
    // Recorded before Resize, which may move the block: text that begins at the string's own start
    // is then read from the new place.
    bool isOwn = text.data() == place;
    if (length >= usable) place = static_cast<char*>(orxHeap::Resize(place, length + 1));
    if (!place) throw orxError(Message::OutOfMemory);
    std::memcpy(place + before, isOwn ? place : text.data(), text.size());
    place[length] = '\0';
    string.data = place;
    string.length = static_cast<uint16_t>(length);
}

void freeStringDescr(ORX_DESCR& string) {
    if (string.flags == 0) {
        orxHeap::Free(string.data);
    } else if (string.flags == descriptorFlag::engineString) {
        OrxFreeString(string.data);
    }
    string = {};
}

ORX_DESCR* OrxFreeDescr(ORX_DESCR* descr) {
    // freeStringDescr has no case for this flag and would just clear the descriptor, so the object
    // must be deleted first.
    if (descr->flags == descriptorFlag::dialog) {
        delete reinterpret_cast<DescribedObject*>(descr->data.Get());
    }
    freeStringDescr(*descr);
    return descr;
}
