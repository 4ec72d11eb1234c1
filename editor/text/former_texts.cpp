#include "editor/text/former_texts.h"

#include <algorithm>
#include <functional>

void FormerTexts::Watch(const TextLines& text, std::size_t lettersTaken, bool addsNewLetters) {
    if (lettersTaken > 0) {
        if (hasGrown || !fullest) Follow(text);
        hasGrown = false;
    }
    hasGrown |= addsNewLetters;
    takenSince += lettersTaken;
    allTaken += lettersTaken;
}

// The text has what was written since the fullest one, which may have what went meanwhile.
void FormerTexts::Follow(const TextLines& text) {
    const bool hasLostMuch = fullest && takenSince > someLetters;
    if (fullest && !hasLostMuch && text.Length() <= fullest->Length()) return;
    if (hasLostMuch && keptLines.LettersLost(*fullest, text) > someLetters) Keep(fullest);
    fullest = std::make_shared<TextLines>(text);
    takenSince = 0;
}

void FormerTexts::Keep(const FormerText& text) {
    constexpr std::size_t mostLetters = 1 << 24;  // those of a day's work would fill the memory
    kept.push_back(text);
    keptLines.Add(*text);
    std::size_t letters = 0;
    auto isTooMuch = [&](const FormerText& former) { return (letters += former->Length()) > mostLetters; };
    const auto oldest = std::find_if(kept.rbegin() + 1, kept.rend(), isTooMuch).base();
    if (oldest == kept.begin()) return;
    kept.erase(kept.begin(), oldest);
    keptLines = {};
    for (const FormerText& former : kept) keptLines.Add(*former);
}

std::vector<FormerText> FormerTexts::All() const {
    std::vector<FormerText> texts = kept;
    if (takenSince > someLetters) texts.push_back(fullest);
    std::ranges::stable_sort(texts, std::greater(), [](const FormerText& text) { return text->Length(); });
    return texts;
}
