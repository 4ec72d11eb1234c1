#include "editor/text/former_texts.h"

#include <algorithm>
#include <functional>
#include <string>
#include <utility>

#include "editor/text/line_matching.h"

std::size_t lettersTaken(std::string_view text, std::string_view later) {
    const auto start = std::ranges::mismatch(text, later);
    text.remove_prefix(std::size_t(start.in1 - text.begin()));
    later.remove_prefix(std::size_t(start.in2 - later.begin()));
    const auto end = std::mismatch(text.rbegin(), text.rend(), later.rbegin(), later.rend());
    return std::size_t(text.rend() - end.first);
}

void FormerTexts::Watch(const TextLines& text, std::size_t lettersTaken, std::size_t newLetters) {
    if (lettersTaken > 0) {
        if (hasGrown || !fullest) Follow(text);
        hasGrown = false;
    }
    hasGrown |= newLetters > 0;
    typed -= std::min(typed, lettersTaken);
    if (newLetters <= someLetters) typed += newLetters;
    takenSince += lettersTaken;
    allTaken += lettersTaken;
}

void FormerTexts::WatchWrongPaste(const TextLines& text, std::size_t lettersTaken) {
    if (lettersTaken <= someLetters) return;
    allTaken += lettersTaken;
    Keep({std::make_shared<TextLines>(text), false});
}

// The text has what was written since the fullest one, which may have what went meanwhile.
void FormerTexts::Follow(const TextLines& text) {
    const bool hasLostMuch = fullest && takenSince > someLetters;
    if (fullest && !hasLostMuch && text.Length() <= fullest->Length()) return;
    if (hasLostMuch) {
        // A text that most went of is kept whole, though corrected ones may have its lines.
        const std::size_t lost =
            HasLostMost() ? KnownLines().LettersLost(*fullest, text) : keptLines.LettersLost(*fullest, text);
        if (lost > someLetters) Keep({fullest, HasLostMost()});
    }
    fullest = std::make_shared<TextLines>(text);
    takenSince = 0;
}

// The later text, with the lines that only the earlier one has above those that came in their place.
static FormerText withLinesOf(const TextLines& earlier, const TextLines& later) {
    const LineMatching matching(earlier.Texts(), later.Texts());
    KnownLines known;
    known.Add(later);
    std::vector<std::string> lines;
    std::size_t copied = 0;
    auto copyUpTo = [&](std::size_t end) {
        while (copied < end) lines.push_back(later[copied++].text);
    };
    for (std::size_t i = 0; i < earlier.Count(); i++) {
        const std::size_t place = matching.PlaceOf(i);
        if (later[place].text == earlier[i].text) copyUpTo(place + 1);
        if (!known.Have(earlier[i].text)) lines.push_back(earlier[i].text);
    }
    copyUpTo(later.Count());
    auto both = std::make_shared<TextLines>();
    both->Insert({}, std::move(lines));
    return both;
}

void FormerTexts::Keep(const FormerVersion& version) {
    constexpr std::size_t mostCollected = 1 << 18;  // letters
    keptLines.Add(*version.text);
    const bool isCollected = !kept.empty() && !kept.back().hasLostMost && !version.hasLostMost &&
                             kept.back().text->Length() < version.text->Length() + mostCollected;
    if (isCollected) {
        kept.back().text = withLinesOf(*kept.back().text, *version.text);
    } else {
        kept.push_back(version);
    }
    ForgetOldest();
}

void FormerTexts::ForgetOldest() {
    constexpr std::size_t mostLetters = 1 << 24;  // those of a day's work would fill the memory
    std::size_t letters = 0;
    auto isTooMuch = [&](const FormerVersion& former) {
        return (letters += former.text->Length()) > mostLetters;
    };
    const auto oldest = std::find_if(kept.rbegin() + 1, kept.rend(), isTooMuch).base();
    if (oldest == kept.begin()) return;
    kept.erase(kept.begin(), oldest);
    keptLines = {};
    for (const FormerVersion& former : kept) keptLines.Add(*former.text);
}

// Else it was corrected, as are the few lines that somebody has just begun with.
bool FormerTexts::HasLostMost() const {
    return takenSince > std::max(fullest->Length() / 4, aFewLines);
}

std::vector<FormerTexts::FormerVersion> FormerTexts::Versions() const {
    std::vector<FormerVersion> versions = kept;
    if (takenSince > someLetters) versions.push_back({fullest, HasLostMost()});
    std::ranges::stable_sort(versions, std::greater(), [](const FormerVersion& version) {
        return std::pair(version.hasLostMost, version.text->Length());
    });
    return versions;
}

std::vector<FormerText> FormerTexts::All() const {
    std::vector<FormerText> texts;
    for (const FormerVersion& version : Versions()) texts.push_back(version.text);
    return texts;
}

std::vector<FormerText> FormerTexts::BeforeMostWent() const {
    std::vector<FormerText> texts;
    for (const FormerVersion& version : Versions())
        if (version.hasLostMost) texts.push_back(version.text);
    return texts;
}
