#pragma once

#include <cstdint>
#include <string>
#include <string_view>

class orxInstance;

// Text that macros read field by field: a file's from its position on, which is read ahead as far as needed,
// or a reply of the host. A comma or a line end ends a field; that is CR LF, in a file LF too. Otherwise CR
// and LF alone are ordinary text. The file's position moves on with EndField.
class InputText {
public:
    explicit InputText(std::string reply) : text(std::move(reply)), hasEnded(true) {}
    // Raises BadFileNameOrNumber when no file is open under the number, and InputPastEndOfFile when it isn't
    // open for Input.
    InputText(orxInstance& instance, int fileNumber);

    // Skips blanks and tabs. When nothing is left, a reply gives false and a file raises InputPastEndOfFile.
    bool BeginField();
    char First() const { return text[position]; }

    // Takes what stands before the next of these characters or CR LF, or all the rest, and stops there.
    std::string TakeUntil(std::string_view delimiters);
    // Takes what stands before the character, line ends too, and steps over it.
    std::string TakeThrough(char delimiter);
    std::string TakeLine();
    // Steps over a character, if it is there.
    bool Skip(char character);
    void SkipLineEnd();
    // Skips what stands between two fields: blanks, and one comma or CR LF.
    void SkipSeparator();

    void EndField();

    // So many bytes, whatever they are. Raises InputPastEndOfFile when there are fewer.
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
