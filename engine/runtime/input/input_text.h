#pragma once

#include <cstdint>
#include <string>
#include <string_view>

class orxInstance;

// Text that macros read field by field: from a file, beginning at its position, or from a reply of the host.
// A field ends at a comma or a line end: CR LF, and in a file also LF. EndField moves the file's position.
class InputText {
public:
    explicit InputText(std::string reply) : text(std::move(reply)), hasEnded(true) {}
    // Raises BadFileNameOrNumber when no file is open under the number, and InputPastEndOfFile when it isn't
    // open for Input.
    InputText(orxInstance& instance, int fileNumber);

    // Skips blanks and tabs. At the end, a reply returns false and a file raises InputPastEndOfFile.
    bool BeginField();
    char First() const { return text[position]; }

    // Takes the text up to the next of these characters, a CR LF or the end.
    std::string TakeUntil(std::string_view delimiters);
    // Takes the text up to the character, which may have line ends, and skips the character.
    std::string TakeThrough(char delimiter);
    std::string TakeLine();
    // Skips the character if it comes next.
    bool Skip(char character);
    void SkipLineEnd();
    // Skips blanks and one comma or CR LF.
    void SkipSeparator();

    void EndField();

    // Takes so many bytes. Raises InputPastEndOfFile when there are fewer.
    std::string TakeBytes(std::size_t count);

private:
    bool ReadMore();
    std::size_t ReadAt(std::size_t place, std::size_t count);
    bool IsAtEnd() { return position == text.size() && !ReadMore(); }
    std::size_t LineEndLength();
    void SkipBlanks();
    bool SkipLine();

    orxInstance* instance = nullptr;
    int fileNumber = 0;  // 0: a reply
    int64_t start = 0;   // of the text in the file
    std::string text;
    std::size_t position = 0;
    bool hasEnded = false;  // there is no more to read
};
