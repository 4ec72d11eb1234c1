/*
 * Collects text in a built-in array and moves it to the heap once that is full. The Append
 * functions ask Grow for room before they write, so the length never exceeds the capacity.
 */
#include "core/values/text_buffer.h"

#include <algorithm>
#include <cstring>

#include "core/errors/error.h"
#include "core/values/number_text.h"

TextBuffer::~TextBuffer() {
    if (characters != shortText) delete[] characters;
}

void TextBuffer::Append(std::string_view text) {
    if (text.empty()) return;
    if (capacity - length < text.size()) Grow(length + text.size());
    std::memcpy(characters + length, text.data(), text.size());
    length += text.size();
}

void TextBuffer::AppendNumber(int number, int minimumDigits) {
    NumberText text;
    text.AppendNumber(number, minimumDigits);
    Append(text);
}

void TextBuffer::Grow(std::size_t needed) {
    if (needed > longestText) throw orxError(Message::OutOfStringSpace);
    // Capacities go 128, 256 and so on to 16384, then 32767 instead of 32768. The old block is
    // freed only after the copy, so a failed allocation leaves the buffer unchanged.
    std::size_t newCapacity = std::min(std::max(needed, capacity * 2), longestText);
    char* larger = new char[newCapacity];
    std::memcpy(larger, characters, length);
    if (characters != shortText) delete[] characters;
    characters = larger;
    capacity = newCapacity;
}
