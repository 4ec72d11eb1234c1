/*
 * Keeps the changes in one list: those before the done count can be undone, those from it on can
 * be redone. A new change cuts off the latter and may then be merged into the last one. The saved
 * state is kept as a done count too, so undoing or redoing back to it makes the text count as
 * saved again.
 */
#include "editor/text/text_history.h"

#include <utility>

namespace {

bool hasLineEnd(const std::string& text) {
    return text.find('\n') != text.npos;
}

TextPosition endOf(TextPosition place, const std::string& text) {
    return {place.line, place.column + text.size()};  // of a text within a line
}

// Whether a typed character belongs to the same step. A word after a blank begins a new one.
bool goesOn(const std::string& typed, const std::string& next) {
    // After "one" a blank still joins the step, but the "t" of "one two" starts another.
    return next.size() == 1 && (next == " " || typed.empty() || typed.back() != ' ');
}

}  // namespace

void TextHistory::Add(TextChange change) {
    changes.resize(doneCount);
    // The saved state lay among the undone changes just dropped, so no undo or redo leads to it
    // any more.
    if (savedCount > doneCount) savedCount.reset();
    // Read before the change is moved away. Deletions count as well, since they insert nothing.
    const bool isTyped = change.inserted.text.size() <= 1;
    if (!(isMergeable && !changes.empty() && Merge(change))) changes.push_back(std::move(change));
    doneCount = changes.size();
    isMergeable = isTyped;
}

// Merges characters that are typed or deleted beside each other.
bool TextHistory::Merge(const TextChange& change) {
    TextChange& last = changes.back();
    const std::string &removed = change.removed.text, &inserted = change.inserted.text;
    std::string &lastRemoved = last.removed.text, &lastInserted = last.inserted.text;
    // Positions are compared within one line below, so a line end on either side forbids merging.
    if (hasLineEnd(lastInserted) || hasLineEnd(lastRemoved + removed) || hasLineEnd(inserted)) return false;
    if (removed.empty() && !lastInserted.empty() && change.place == endOf(last.place, lastInserted) &&
        goesOn(lastInserted, inserted)) {
        lastInserted += inserted;
        return true;
    }
    const bool areDeletions = lastInserted.empty() && inserted.empty() && removed.size() == 1;
    // Deleting forwards leaves the place as it is, and each character follows the ones removed
    // before.
    if (areDeletions && change.place == last.place) {
        lastRemoved += removed;
        return true;
    }
    // Deleting backwards from column 5 to 4 puts the character in front and moves the place to 4,
    // where undo has to insert the whole.
    if (areDeletions && endOf(change.place, removed) == last.place) {
        lastRemoved.insert(0, removed);
        last.place = change.place;
        return true;
    }
    return false;
}

void TextHistory::Clear() {
    changes.clear();
    doneCount = 0;
    isMergeable = false;
    savedCount.reset();
}

void TextHistory::ClearMarks(std::uint8_t marks) {
    // Both sides of undone changes are cleared too, since a redo may still use them.
    for (TextChange& change : changes)
        for (TextPart* part : {&change.removed, &change.inserted})
            for (LineMarks& line : part->marks) line = {static_cast<std::uint8_t>(line.marks & ~marks), 0};
}

void TextHistory::MarkSaved() {
    // Merging into the last change would alter the text without altering the count, and it would
    // still pass as saved.
    isMergeable = false;  // later changes are separate steps
    savedCount = doneCount;
}

TextChange& TextHistory::GoBack() {
    isMergeable = false;
    // Call only if CanGoBack; a count of 0 would wrap around. The change stays in the list for
    // GoForward.
    return changes[--doneCount];
}

TextChange& TextHistory::GoForward() {
    isMergeable = false;
    return changes[doneCount++];
}
