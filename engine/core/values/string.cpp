/*
 * Makes, extends, compares and frees the engine's counted strings. New blocks come from allocate,
 * which limits the length and creates the shared heap on first use; the length in front of the
 * characters is what the other functions go by, so a text may contain NULs. Failure shows as null
 * inside the engine, and the functions for hosts also report it to a macro that is running.
 */
#include "core/values/string.h"

#include <atomic>
#include <cstring>

#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/memory/cells.h"
#include "core/memory/heap.h"
#include "core/threads/thread.h"
#include "platform/letter_case.h"

namespace {

// A block holds the length, the characters and a NUL. The string is the address of the first character.
constexpr std::size_t lengthSize = sizeof(uint32_t);

std::atomic<orxHeap*> stringHeap = nullptr;

// The static local makes one heap even when several threads come here at once. The atomic pointer
// spares later calls this step and stays null until the first string is allocated.
orxHeap* makeStringHeap() {
    static orxHeap* const heap = orxHeap::Create(0, "BStr");
    stringHeap = heap;
    return heap;
}

// With zeros behind the characters that the caller writes.
ORX_BSTR allocate(std::size_t length, std::size_t written) {
    if (length > longestString) return nullptr;
    orxHeap* heap = stringHeap.load(std::memory_order_acquire);
    if (!heap) heap = makeStringHeap();
    void* block = heap ? heap->Alloc(lengthSize + length + 1, lengthSize + written) : nullptr;
    if (!block) return nullptr;
    writeAt<uint32_t>(block, static_cast<uint32_t>(length));
    return static_cast<char*>(block) + lengthSize;
}

}  // namespace

std::string_view textOf(const char* string) {
    return {string, OrxStringLen(string)};
}

ORX_BSTR makeString(std::string_view text) {
    ORX_BSTR string = allocate(text.size(), text.size());
    if (string) text.copy(string, text.size());
    return string;
}

static int16_t errorOfLostText(std::size_t length) {
    return length > longestString ? Message::OutOfStringSpace : Message::OutOfMemory;
}

ORX_BSTR requiredString(std::string_view text) {
    ORX_BSTR string = makeString(text);
    // An empty text may end as null without an error, since null reads as the empty text.
    if (!string && !text.empty()) throw orxError(errorOfLostText(text.size()));
    return string;
}

ORX_BSTR dupString(const char* string) {
    return string ? requiredString(textOf(string)) : nullptr;
}

ORX_BSTR concatStrings(const char* left, const char* right) {
    std::string_view start = textOf(left);
    std::string_view end = textOf(right);
    std::size_t length = start.size() + end.size();
    ORX_BSTR string = allocate(length, length);
    // The inner copy returns the number of characters it wrote, which is where the right text
    // begins: for "ab" and "cde" that is string + 2.
    if (string) end.copy(string + start.copy(string, start.size()), end.size());
    return string;
}

bool appendString(ORX_BSTR& string, std::string_view text) {
    std::size_t before = OrxStringLen(string), length = before + text.size();
    if (!string || length > longestString) return false;
    // When a string is appended to itself, Resize may move the characters that the view points to.
    // They are then read from the new block.
    bool isOwn = text.data() == string;
    auto* block = static_cast<char*>(orxHeap::Resize(string - lengthSize, lengthSize + length + 1));
    if (!block) return false;
    string = block + lengthSize;
    writeAt<uint32_t>(block, static_cast<uint32_t>(length));
    std::memcpy(string + before, isOwn ? string : text.data(), text.size());
    string[length] = '\0';
    return true;
}

int compareStringsText(std::string_view left, std::string_view right) {
    return platform::compareNoCase(left, right);
}

int compareStringsBinary(std::string_view left, std::string_view right) {
    // compare may return any positive or negative number; this reduces it to 1 or -1.
    int difference = left.compare(right);
    return (difference > 0) - (difference < 0);
}

// A macro that waits for the text must not go on without it.
static ORX_BSTR forHost(ORX_BSTR string, std::size_t length) {
    orxThread* thread = string ? nullptr : orxInstance::CurrentThread();
    if (thread && thread->state == ORX_THREAD_RUNNING) thread->SetError(errorOfLostText(length));
    return string;
}

ORX_BSTR OrxAllocString(const char* text) {
    return text ? forHost(makeString(text), std::strlen(text)) : nullptr;
}

ORX_BSTR OrxAllocStringLen(const char* text, uint32_t length) {
    // A null text asks for a string of that length filled with zeros, for the caller to write
    // into.
    return forHost(text ? makeString({text, length}) : allocate(length, 0), length);
}

void OrxRefuseText(std::size_t length) {
    orxThread* thread = orxInstance::CurrentThread();
    bool isForMacro = thread && thread->state == ORX_THREAD_RUNNING;
    if (isForMacro) thread->ClearError();  // this exception tells it
    std::string text = "The engine's texts have up to " + std::to_string(longestString) +
                       " characters, not " + std::to_string(length);
    // The longer explanation is for a host whose text exceeds the limit. A running macro, or a
    // lack of memory, gets the error code alone.
    throw orxError(errorOfLostText(length), isForMacro || length <= longestString ? "" : text);
}

void OrxFreeString(ORX_BSTR string) {
    // The block begins at the length, not at the address that callers hold.
    if (string) orxHeap::Free(string - lengthSize);
}

uint32_t OrxStringLen(const char* string) {
    // Only engine strings may come here, because the length is read from the four bytes in front
    // of the characters.
    return string ? readAt<uint32_t>(string - lengthSize) : 0;
}

orxHeap* OrxGetBstrHeap() {
    return stringHeap;
}
