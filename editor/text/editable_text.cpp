#include "editor/text/editable_text.h"

#include <utility>

#include "platform/letter_case.h"

namespace {

bool isLineEnd(std::string_view text) {
    return text == "\r\n" || text == "\r" || text == "\n";
}

std::size_t leadingBlanks(std::string_view line) {
    return std::min(line.find_first_not_of(' '), line.size());
}

char inCase(char character, TypedCase typedCase) {
    switch (typedCase) {
        case TypedCase::upper: return platform::toUpper(character);
        case TypedCase::lower: return platform::toLower(character);
        case TypedCase::asTyped: break;
    }
    return character;
}

// Lines that are written anew keep their marks and tags, as long as they stay as many.
class KeptMarks {
public:
    KeptMarks(TextLines& changedLines, TextRange range)
        : lines(changedLines), count(changedLines.Count()), first(range.start.line) {
        for (std::size_t line = first; line <= range.end.line; line++)
            kept.emplace_back(lines[line].marks, lines[line].tag);
    }

    void PutBack() {
        if (lines.Count() != count) return;
        for (std::size_t i = 0; i < kept.size(); i++) {
            lines.SetMarks(first + i, kept[i].first);
            lines.SetTag(first + i, kept[i].second);
        }
    }

private:
    TextLines& lines;
    std::size_t count;
    std::size_t first;
    std::vector<std::pair<std::uint8_t, std::uint32_t>> kept;
};

}  // namespace

void EditableText::MoveCaret(TextPosition position, bool extendsSelection) {
    caret = lines.Limited(position);
    if (!extendsSelection) anchor = caret;
}

void EditableText::Select(TextRange range) {
    anchor = lines.Limited(range.start);
    caret = lines.Limited(range.end);
}

bool EditableText::Replace(std::string_view text) {
    bool hasChanged = ReplaceQuietly(text);
    if (hasChanged) Changed();
    return hasChanged;
}

bool EditableText::ReplaceQuietly(std::string_view text) {
    bool hadSelection = !Selection().IsEmpty();
    if (hadSelection) Delete(Selection());
    bool hasInserted = !text.empty() && Insert(text);
    return hadSelection || hasInserted;
}

bool EditableText::DeleteSelection() {
    if (rules.isReadOnly || Selection().IsEmpty()) return false;
    Delete(Selection());
    Changed();
    return true;
}

bool EditableText::DeleteForward() {
    if (rules.isReadOnly) return false;
    if (Selection().IsEmpty()) {
        bool isAtLineEnd = caret.column == lines[caret.line].text.size();
        if (isAtLineEnd && caret.line + 1 == lines.Count()) return false;
        anchor = isAtLineEnd ? TextPosition{caret.line + 1, 0} : TextPosition{caret.line, caret.column + 1};
    }
    return DeleteSelection();
}

bool EditableText::DeleteBackward() {
    if (rules.isReadOnly) return false;
    if (Selection().IsEmpty()) {
        if (caret == TextPosition{}) return false;
        anchor = caret.column > 0 ? TextPosition{caret.line, caret.column - 1}
                                  : TextPosition{caret.line - 1, lines[caret.line - 1].text.size()};
    }
    return DeleteSelection();
}

bool EditableText::Undo() {
    if (!CanUndo()) return false;
    isUndoing = true;
    std::string restored = std::exchange(deleted, {});
    TextPosition restoredAt = deletedAt;

    KeptMarks marks(lines, inserted);
    if (!inserted.IsEmpty()) {
        deleted = lines.TextIn(inserted);
        deletedAt = inserted.start;
        Delete(inserted);
    }
    inserted = {};
    if (!restored.empty()) {
        MoveCaret(restoredAt);
        Insert(restored);
        inserted = {restoredAt, caret};
        Select(inserted);
    }
    marks.PutBack();
    isUndoing = false;
    lastWasUndo = true;
    Changed();
    return true;
}

void EditableText::ForgetUndo() {
    deleted.clear();
    inserted = {};
    lastWasUndo = false;
}

bool EditableText::Find(const TextSearch& search) {
    TextRange selection = Selection();
    auto found = findText(lines, search.isBackwards ? selection.start : selection.end, search);
    if (!found) return false;
    Select(*found);
    if (search.isBackwards) std::swap(anchor, caret);
    return true;
}

bool EditableText::ReplaceAll(const TextSearch& search, std::string_view replacement) {
    std::vector<TextRange> found = findAllTexts(lines, caret, search);
    if (found.empty()) return false;
    TextRange changed{found.front().start, found.back().end};
    std::string text;
    TextPosition copied = changed.start;
    for (const TextRange& match : found) {
        text.append(lines.TextIn({copied, match.start})).append(replacement);
        copied = match.end;
    }
    KeptMarks marks(lines, changed);
    Select(changed);
    ReplaceQuietly(text);
    marks.PutBack();

    TextRange last{changed.start, caret};
    if (search.isBackwards) {
        last.end = {last.start.line, last.start.column + replacement.size()};
    } else {
        last.start = {caret.line, caret.column - std::min(caret.column, replacement.size())};
    }
    Select(last);
    Changed();
    return true;
}

void EditableText::Load(std::string_view text) {
    lines = TextLines();
    MoveCaret({});
    isUndoing = true;  // nothing to remember, no indenting
    Insert(text);
    isUndoing = false;
    MoveCaret({});
    ForgetUndo();
}

bool EditableText::Insert(std::string_view text) {
    std::string fitting = LimitedToRoom(text);
    if (fitting.empty()) return false;
    std::vector<std::string> pieces = LinesToInsert(fitting);
    if (!isUndoing) RememberInsertion();
    MoveCaret(lines.Insert(caret, std::move(pieces)));
    if (std::size_t length = lines[caret.line].text.size(); rules.longestLine && length > rules.longestLine)
        lines.Remove({{caret.line, rules.longestLine}, {caret.line, length}});
    MoveCaret(caret);
    if (!isUndoing) inserted.end = caret;
    return true;
}

void EditableText::Delete(TextRange range) {
    if (!isUndoing) RememberDeletion(range);
    lines.Remove(range);
    MoveCaret(range.start);
}

// A single character that doesn't fit is refused; of a longer text the beginning is taken.
std::string EditableText::LimitedToRoom(std::string_view text) const {
    std::size_t used = lines.Length() + 1;
    if (!rules.longestText || used + text.size() <= rules.longestText) return std::string(text);
    if (text.size() == 1 || used >= rules.longestText) return {};
    return std::string(text.substr(0, rules.longestText - used));
}

std::vector<std::string> EditableText::LinesToInsert(std::string_view text) const {
    std::vector<std::string> pieces(1);
    std::size_t start = caret.column;  // of the piece within its line
    for (std::size_t i = 0; i < text.size(); i++) {
        if (text[i] == '\r' || text[i] == '\n') {
            if (!rules.hasSeveralLines) break;
            if (text[i] == '\r' && i + 1 < text.size() && text[i + 1] == '\n') i++;
            pieces.emplace_back();
            start = 0;
            continue;
        }
        std::string& piece = pieces.back();
        std::size_t column = start + piece.size();
        if (text[i] == '\t') {
            piece.append(rules.tabWidth - column % rules.tabWidth, ' ');
        } else if (!rules.longestLine || column < rules.longestLine) {
            piece += inCase(text[i], rules.typedCase);
        }
    }
    if (rules.indentsNewLines && !isUndoing && rules.hasSeveralLines && isLineEnd(text)) {
        std::string_view head = std::string_view(lines[caret.line].text).substr(0, caret.column);
        pieces.back().assign(leadingBlanks(head), ' ');
    }
    return pieces;
}

void EditableText::RememberInsertion() {
    if (std::exchange(lastWasUndo, false)) ForgetUndo();
    if (inserted.IsEmpty()) {
        if (deletedAt != caret) deleted.clear();
        inserted = {caret, caret};
    } else if (caret != inserted.end) {
        deleted.clear();
        inserted = {caret, caret};
    }
}

// Deletions that touch each other are undone together.
void EditableText::RememberDeletion(TextRange range) {
    if (std::exchange(lastWasUndo, false) || !inserted.IsEmpty()) ForgetUndo();
    std::string text = lines.TextIn(range);
    if (!deleted.empty() && deletedAt == range.end) {
        deleted.insert(0, text);
    } else if (!deleted.empty() && deletedAt == range.start) {
        deleted += text;
    } else {
        deleted = std::move(text);
    }
    deletedAt = range.start;
}

void EditableText::Changed() {
    if (onChange) onChange();
}
