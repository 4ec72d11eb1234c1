#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "editor/text/text_position.h"

// What an owner has put on a line.
struct LineMarks {
    std::uint8_t marks = 0;
    std::uint32_t tag = 0;
};

// A part of a text, and what its lines had when it was there last. Between lines stands "\r\n".
struct TextPart {
    std::string text = {};
    std::vector<LineMarks> marks = {};
};

// A text was taken away at a place, and another one put there.
struct TextChange {
    TextPosition place;
    TextPart removed = {}, inserted = {};
    bool keptMarks = false;  // each line has its own, as there are as many as before
};

// The changes of a text, to go back and forward in steps as a person thinks of them: what is typed counts by
// words.
class TextHistory {
public:
    void Add(TextChange change);
    void LastKeptMarks() { changes.back().keptMarks = true; }
    void Clear();
    void ClearMarks(std::uint8_t marks);  // and all tags

    bool CanGoBack() const { return doneCount > 0; }
    bool CanGoForward() const { return doneCount < changes.size(); }
    TextChange& GoBack();     // to before this change
    TextChange& GoForward();  // to behind it

    void MarkSaved();  // the text as it is now
    bool IsAsSaved() const { return savedCount == doneCount; }

private:
    bool Merge(const TextChange& change);

    std::vector<TextChange> changes;
    std::size_t doneCount = 0;  // those behind it were undone
    std::optional<std::size_t> savedCount = 0;
    bool isMergeable = false;  // the last one was typed just now
};
