#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <vector>

#include "editor/text/text_position.h"

// What an owner has put on a line.
struct LineMarks {
    std::uint8_t marks = 0;
    std::uint32_t tag = 0;
};

// A text was taken away at a place, and another one put there. Between lines stands "\r\n".
struct TextChange {
    TextPosition place;
    std::string removed = {}, inserted = {};
    bool wasSelected = false;           // what was taken away
    std::vector<LineMarks> lines = {};  // before the change; none: each kept its own
};

// The changes of a text, to go back and forward in steps as a person thinks of them: what is typed counts by
// words.
class TextHistory {
public:
    void Add(TextChange change);
    void LastWasTyped() { changes.back().wasSelected = false; }
    void LastKeptMarks() { changes.back().lines.clear(); }
    void Clear();

    const TextChange* LastDone() const { return doneCount > 0 ? &changes[doneCount - 1] : nullptr; }
    const TextChange* NextUndone() const {
        return doneCount < changes.size() ? &changes[doneCount] : nullptr;
    }
    void GoBack() { isMergeable = false, doneCount--; }
    void GoForward() { isMergeable = false, doneCount++; }

private:
    bool Merge(const TextChange& change);

    std::vector<TextChange> changes;
    std::size_t doneCount = 0;  // those behind it were undone
    bool isMergeable = false;   // the last one was made just now
};
