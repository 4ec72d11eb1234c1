#pragma once

#include <cstddef>
#include <string_view>

// Text under construction. Short text needs no memory of its own; longer text grows by doubling. One that no
// String can hold raises OutOfStringSpace.
class TextBuffer {
public:
    static constexpr std::size_t longestText = 32767;

    TextBuffer() = default;
    ~TextBuffer();
    TextBuffer(const TextBuffer&) = delete;
    TextBuffer& operator=(const TextBuffer&) = delete;

    void Append(char character) {
        if (length == capacity) Grow(length + 1);
        characters[length++] = character;
    }
    void Append(std::string_view text);
    void AppendNumber(int number, int minimumDigits = 1);

    std::string_view Text() const { return {characters, length}; }

private:
    void Grow(std::size_t needed);

    char shortText[128];
    char* characters = shortText;
    std::size_t length = 0;
    std::size_t capacity = sizeof shortText;
};
