#pragma once

#include <cstddef>
#include <memory>
#include <string_view>
#include <vector>

#include "editor/text/known_lines.h"
#include "editor/text/text_lines.h"

using FormerText = std::shared_ptr<const TextLines>;

constexpr std::size_t someLetters = 5;  // nobody misses as few
constexpr std::size_t aFewLines = 40;   // letters, that somebody has just begun with

// Of a text that became another one, without its beginning and end where these are equal.
std::size_t lettersTaken(std::string_view text, std::string_view later);

// What a text was before more than some letters of it went, whether at once or bit by bit, by whatever
// change, undo or redo. The fullest text stays until a fuller one has all of its lines.
//
// Before most of a text went, it is kept as it was. Corrections leave one text, which collects their former
// lines: else a day of them would leave hundreds.
class FormerTexts {
public:
    // Before each change, with the text as it still is. What undo and redo bring back isn't new: it was
    // watched when it went.
    void Watch(const TextLines& text, std::size_t lettersTaken, std::size_t newLetters);
    // Before undo, or what comes in its place, takes away what was only just pasted. Nobody wrote it here, so
    // it isn't missed.
    void WatchWrongPaste(const TextLines& text, std::size_t lettersTaken);

    // Those that are likely to have most come first. Their lines may be back since.
    std::vector<FormerText> All() const;
    std::vector<FormerText> BeforeMostWent() const;        // at once or bit by bit, not by corrections
    std::size_t LettersTaken() const { return allTaken; }  // so far
    std::size_t LettersTyped() const { return typed; }     // not pasted, nor taken since

private:
    struct FormerVersion {
        FormerText text;
        bool hasLostMost;  // afterwards
    };

    std::vector<FormerVersion> Versions() const;
    void Follow(const TextLines& text);
    void Keep(const FormerVersion& version);
    void ForgetOldest();
    bool HasLostMost() const;  // the fullest one

    std::vector<FormerVersion> kept;
    KnownLines keptLines;
    FormerText fullest;          // since the last one that was kept
    std::size_t takenSince = 0;  // letters, since that one
    std::size_t allTaken = 0;
    std::size_t typed = 0;
    bool hasGrown = true;  // since letters were last taken
};
