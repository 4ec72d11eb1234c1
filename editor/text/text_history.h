#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "editor/text/text_position.h"

// The marks and the tag of a line.
struct LineMarks {
    std::uint8_t marks = 0;
    std::uint32_t tag = 0;
};

// A part of a text, with the marks that its lines had. "\r\n" separates lines.
struct TextPart {
    std::string text = {};
    std::vector<LineMarks> marks = {};
};

// One text was replaced by another.
struct TextChange {
    TextPosition place;
    TextPart removed = {}, inserted = {};
    bool keptMarks = false;  // the number of lines is the same, and each keeps its marks
};

// The changes of a text, for undo and redo. Typed text is undone word by word.
class TextHistory {
public:
    void Add(TextChange change);
    void LastKeptMarks() { changes.back().keptMarks = true; }
    void Clear();
    void ClearMarks(std::uint8_t marks);  // and all tags

    bool CanGoBack() const { return doneCount > 0; }
    bool CanGoForward() const { return doneCount < changes.size(); }
    TextChange& GoBack();     // returns the change to undo
    TextChange& GoForward();  // returns the change to redo

    void MarkSaved();  // the text as it is now
    bool IsAsSaved() const { return savedCount == doneCount; }

private:
    bool Merge(const TextChange& change);

    std::vector<TextChange> changes;
    std::size_t doneCount = 0;  // later changes were undone
    std::optional<std::size_t> savedCount = 0;
    bool isMergeable = false;  // the last change may get more typed characters
};
