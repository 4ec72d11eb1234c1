#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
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
    bool isPasted = false;   // in one piece, and neither changed nor saved since
};

// The changes of a text, to go back and forward in steps as a person thinks of them: what is typed counts by
// words.
class TextHistory {
public:
    void Add(TextChange change);
    void LastKeptMarks() { changes.back().keptMarks = true; }
    void LastWasPasted() { changes.back().isPasted = !isMergeable; }  // a letter may belong to a typed word
    bool WasJustPasted(const std::string& text) const;
    void Clear();
    void ClearMarks(std::uint8_t marks);  // and all tags

    bool CanGoBack() const { return doneCount > 0; }
    bool CanGoForward() const { return doneCount < changes.size(); }
    TextChange& GoBack();     // to before this change
    TextChange& GoForward();  // to behind it
    std::span<const TextChange> Undone() const { return std::span(changes).subspan(doneCount); }

    std::size_t LettersRemoved() const;  // by all changes, also those that were undone

    void MarkSaved();  // the text as it is now
    void ForgetSaved() { savedCount.reset(); }
    bool IsAsSaved() const { return savedCount == doneCount; }

    void MarkFollowed() { followedCount = doneCount; }  // the last change was made by somebody else
    void ForgetFollowed() { followedCount = 0; }
    bool HasFollowed() const { return doneCount >= followedCount; }  // it wasn't undone

private:
    bool Merge(const TextChange& change);

    std::vector<TextChange> changes;
    std::size_t doneCount = 0;  // those behind it were undone
    std::optional<std::size_t> savedCount = 0;
    std::size_t followedCount = 0;
    bool isMergeable = false;  // the last one was typed just now
};
