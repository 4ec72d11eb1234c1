#include "editor/text/text_history.h"

#include <utility>

namespace {

bool hasLineEnd(const std::string& text) {
    return text.find('\n') != text.npos;
}

TextPosition endOf(TextPosition place, const std::string& text) {
    return {place.line, place.column + text.size()};  // of a text within a line
}

// A word that begins behind a blank is a step of its own.
bool goesOn(const std::string& typed, const std::string& next) {
    return next.size() == 1 && (next == " " || typed.empty() || typed.back() != ' ');
}

}  // namespace

void TextHistory::Add(TextChange change) {
    changes.resize(doneCount);
    if (!(isMergeable && !changes.empty() && Merge(change))) changes.push_back(std::move(change));
    doneCount = changes.size();
    isMergeable = true;
}

// Letters that were typed, or taken away, beside each other.
bool TextHistory::Merge(const TextChange& change) {
    TextChange& last = changes.back();
    if (hasLineEnd(last.inserted) || hasLineEnd(last.removed + change.removed) || hasLineEnd(change.inserted))
        return false;
    if (change.removed.empty() && !last.inserted.empty() &&
        change.place == endOf(last.place, last.inserted) && goesOn(last.inserted, change.inserted)) {
        last.inserted += change.inserted;
        return true;
    }
    const bool areDeletions = last.inserted.empty() && change.inserted.empty() && change.removed.size() == 1;
    if (areDeletions && change.place == last.place) {
        last.removed += change.removed;
        return true;
    }
    if (areDeletions && endOf(change.place, change.removed) == last.place) {
        last.removed.insert(0, change.removed);
        last.place = change.place;
        return true;
    }
    return false;
}

void TextHistory::Clear() {
    changes.clear();
    doneCount = 0;
    isMergeable = false;
}
