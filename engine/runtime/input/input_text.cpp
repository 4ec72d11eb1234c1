/*
 * Holds a reply or a growing part of a file in text and moves position through it. IsAtEnd calls
 * ReadMore when position reaches the end of the text, so the steps can go on across blocks without
 * caring about them. start is the file offset of the first character in text, which makes start +
 * position the current place in the file; EndField stores it there.
 */
#include "runtime/input/input_text.h"

#include <algorithm>

#include "core/errors/error.h"
#include "runtime/files/file_table.h"

static constexpr std::string_view blanks = " \t";
static constexpr std::string_view lineEnd = "\r\n";
// The most file text that ReadMore keeps at once; TakeBytes doesn't use this limit.
static constexpr std::size_t longestText = 65535;

InputText::InputText(orxInstance& fileInstance, int number) : instance(&fileInstance), fileNumber(number) {
    OpenFile file(fileInstance, number);
    if (file->mode != FileMode::Input) throw orxError(Message::InputPastEndOfFile);
    start = file->position;
}

// False: the text has ended.
bool InputText::ReadMore() {
    constexpr std::size_t firstBlock = 128;
    if (hasEnded) return false;
    std::size_t before = text.size();
    // Each block doubles the text: 128 bytes, then 256 and 512 in all, up to 65535. There wanted
    // becomes 0 and the next call raises.
    std::size_t wanted = std::min(std::max(before, firstBlock), longestText - before);
    if (wanted == 0) throw orxError(Message::InputBufferTooLarge);
    text.resize(before + wanted);
    std::size_t count = ReadAt(before, wanted);
    hasEnded = count == 0;
    text.resize(before + count);
    std::size_t mark = text.find(endOfText, before);
    // An end mark ends the text only if nothing but marks follows in the file. Otherwise it is
    // data, and the search goes on behind its run of marks.
    while (mark < text.size()) {
        hasEnded = OpenFile(*instance, fileNumber)->HasOnlyEndMarksAt(start + static_cast<int64_t>(mark));
        if (hasEnded) text.resize(mark);
        mark = text.find(endOfText, text.find_first_not_of(endOfText, mark));
    }
    // Compares sizes instead of using count, because a block may have been cut back to nothing by
    // its marks.
    return text.size() > before;
}

// From a pipe or terminal, it reads what has arrived.
std::size_t InputText::ReadAt(std::size_t place, std::size_t count) {
    int64_t offset = start + static_cast<int64_t>(place);
    // This OpenFile lives only as long as the if statement, so it isn't held while waitForInput
    // waits. The file is looked up again afterwards.
    if (OpenFile file(*instance, fileNumber); !file->file.IsStream())
        return file->ReadAt(offset, text.data() + place, count);
    waitForInput(*instance, fileNumber, offset);
    return OpenFile(*instance, fileNumber)->ReadAt(offset, text.data() + place, count);
}

// ---- Steps

void InputText::SkipBlanks() {
    while (!IsAtEnd() && blanks.find(text[position]) != blanks.npos) position++;
}

bool InputText::Skip(char character) {
    if (IsAtEnd() || text[position] != character) return false;
    position++;
    return true;
}

// The length of the line end that comes next; 0 for none.
std::size_t InputText::LineEndLength() {
    if (IsAtEnd()) return 0;
    // A single LF ends a line in files only. A CR without LF is an ordinary character in files and
    // replies alike.
    if (fileNumber && text[position] == lineEnd[1]) return 1;
    if (text[position] != lineEnd[0]) return 0;
    // CR and LF may be in different blocks.
    bool hasBoth = (position + 1 < text.size() || ReadMore()) && text[position + 1] == lineEnd[1];
    return hasBoth ? lineEnd.size() : 0;
}

void InputText::SkipLineEnd() {
    position += LineEndLength();
}

void InputText::SkipSeparator() {
    SkipBlanks();
    if (!Skip(',')) SkipLineEnd();
}

// ---- Fields

bool InputText::BeginField() {
    SkipBlanks();
    if (!IsAtEnd()) return true;
    if (fileNumber) throw orxError(Message::InputPastEndOfFile);
    return false;
}

std::string InputText::TakeUntil(std::string_view delimiters) {
    // The index stays valid while more is read, since ReadMore changes nothing before the old end
    // of the text.
    std::size_t begin = position;
    while (!IsAtEnd() && delimiters.find(text[position]) == delimiters.npos && !LineEndLength()) position++;
    return text.substr(begin, position - begin);
}

// Moves to the next line end. False: the line is too long to be kept in memory.
bool InputText::SkipLine() {
    std::size_t begin = position;
    bool isWhole = true;
    while (!IsAtEnd()) {
        position = std::min(text.find(lineEnd[1], position), text.size());
        if (position < text.size()) {
            bool hasBoth = position > begin && text[position - 1] == lineEnd[0];
            // Steps back to the CR, so that SkipLineEnd passes both characters and the line has
            // neither.
            if (hasBoth) position--;
            if (hasBoth || fileNumber) return isWhole;
            // A single LF in a reply is part of the line.
            position++;
        } else if (position == longestText && fileNumber) {
            // Dropping the text gives ReadMore room again, and moving start by the same length
            // keeps start + position right. The beginning of the line is lost, hence isWhole.
            start += static_cast<int64_t>(position);
            text.clear();
            begin = position = 0;
            isWhole = false;
        }
    }
    return isWhole;
}

std::string InputText::TakeThrough(char delimiter) {
    std::size_t begin = position;
    while (!IsAtEnd() && text[position] != delimiter) position++;
    std::string taken = text.substr(begin, position - begin);
    Skip(delimiter);
    return taken;
}

std::string InputText::TakeLine() {
    if (IsAtEnd()) throw orxError(Message::InputPastEndOfFile);
    std::size_t begin = position;
    const bool isWhole = SkipLine();
    std::string line = isWhole ? text.substr(begin, position - begin) : "";
    SkipLineEnd();
    // Raised only after the line and its end are passed, so that a following EndField puts the
    // file at the next line.
    if (!isWhole) throw orxError(Message::InputBufferTooLarge);
    return line;
}

void InputText::EndField() {
    if (fileNumber) OpenFile(*instance, fileNumber)->position = start + static_cast<int64_t>(position);
}

std::string InputText::TakeBytes(std::size_t count) {
    // Needs a fresh InputText, because position must count from 0. Reading directly into text
    // leaves end marks in the result.
    text.resize(count);
    for (std::size_t got = 1; position < count && got > 0; position += got)
        got = ReadAt(position, count - position);
    // Comes before the error: with 3 bytes left and 5 wanted, the position still moves by 3.
    EndField();
    if (position < count) throw orxError(Message::InputPastEndOfFile);
    return text;
}
