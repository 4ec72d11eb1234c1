#include "editor/text/editable_text.h"

#include <algorithm>
#include <utility>

#include "editor/text/text_columns.h"
#include "platform/letter_case.h"

namespace {

bool isLineEnd(std::string_view text) {
    return text == "\r\n" || text == "\r" || text == "\n";
}

char inCase(char character, TypedCase typedCase) {
    switch (typedCase) {
        case TypedCase::upper: return platform::toUpper(character);
        case TypedCase::lower: return platform::toLower(character);
        case TypedCase::asTyped: break;
    }
    return character;
}

std::vector<std::string> linesOf(std::string_view text) {
    std::vector<std::string> pieces;
    while (true) {
        std::size_t end = text.find("\r\n");
        pieces.emplace_back(text.substr(0, end));
        if (end == text.npos) return pieces;
        text.remove_prefix(end + 2);
    }
}

TextPosition endOf(TextPosition place, const std::string& text) {
    const std::vector<std::string> pieces = linesOf(text);
    if (pieces.size() == 1) return {place.line, place.column + text.size()};
    return {place.line + pieces.size() - 1, pieces.back().size()};
}

}  // namespace

void EditableText::MoveCaret(TextPosition position, bool extendsSelection) {
    caret = lines.Clamped(position);
    if (!extendsSelection) anchor = caret;
}

void EditableText::Select(TextRange range) {
    anchor = lines.Clamped(range.start);
    caret = lines.Clamped(range.end);
}

bool EditableText::Replace(std::string_view text) {
    bool hasChanged = ReplaceQuietly(text);
    if (hasChanged) Changed();
    return hasChanged;
}

bool EditableText::ReplaceQuietly(std::string_view text) {
    const TextRange range = Selection();
    TextChange change{.place = range.start, .removed = {lines.TextIn(range), MarksIn(range)}};
    if (!range.IsEmpty()) lines.Remove(range);
    MoveCaret(range.start);
    if (const std::string fitting = LimitedToRoom(text); !fitting.empty()) {
        MoveCaret(lines.Insert(caret, LinesToInsert(fitting)));
        if (std::size_t length = lines[caret.line].text.size();
            rules.longestLine && length > rules.longestLine)
            lines.Remove({{caret.line, rules.longestLine}, {caret.line, length}});
        MoveCaret(caret);
    }
    change.inserted.text = lines.TextIn({range.start, caret});
    if (change.removed.text.empty() && change.inserted.text.empty()) return false;
    history.Add(std::move(change));
    return true;
}

// Replaces whole lines. If their number stays the same, they keep their marks and tags.
void EditableText::RewriteLines(TextRange range, std::string_view text) {
    const std::size_t count = lines.Count();
    const std::vector<LineMarks> marks = MarksIn(range);
    Select(range);
    ReplaceQuietly(text);
    if (lines.Count() != count) return;
    PutMarks(range.start.line, marks);
    history.LastKeptMarks();
}

bool EditableText::DeleteSelection() {
    return !rules.isReadOnly && !Selection().IsEmpty() && Replace("");
}

bool EditableText::DeleteForward() {
    if (rules.isReadOnly) return false;
    if (!Selection().IsEmpty()) return DeleteSelection();
    bool isAtLineEnd = caret.column == lines[caret.line].text.size();
    if (isAtLineEnd && caret.line + 1 == lines.Count()) return false;
    return DeleteTo(isAtLineEnd ? TextPosition{caret.line + 1, 0}
                                : TextPosition{caret.line, caret.column + 1});
}

bool EditableText::DeleteBackward() {
    if (rules.isReadOnly) return false;
    if (!Selection().IsEmpty()) return DeleteSelection();
    if (caret == TextPosition{}) return false;
    return DeleteTo(caret.column > 0 ? TextPosition{caret.line, caret.column - 1}
                                     : TextPosition{caret.line - 1, lines[caret.line - 1].text.size()});
}

// Deletes the text between the caret and another position.
bool EditableText::DeleteTo(TextPosition other) {
    anchor = other;
    ReplaceQuietly("");
    Changed();
    return true;
}

std::string EditableText::ShiftedText(TextRange whole, bool isBack) const {
    const std::string tab = rules.indentsByTabs ? "\t" : std::string(tabWidth, ' ');
    std::string text;
    for (std::size_t line = whole.start.line; line <= whole.end.line; line++) {
        const std::string& old = lines[line].text;
        const std::size_t blanks = characterAt(indentOf(old), tabWidth);
        if (line > whole.start.line) text += "\r\n";
        if (isBack)
            text += old.substr(blanks);
        else if (!old.empty())
            text += tab + old;
    }
    return text;
}

bool EditableText::Indent() {
    if (rules.isReadOnly) return false;
    const TextPosition start = Selection().start;
    const std::size_t column = shownColumn(lines[start.line].text, start.column);
    return Replace(rules.indentsByTabs ? "\t" : std::string(tabWidth - column % tabWidth, ' '));
}

bool EditableText::ShiftLines(bool isBack) {
    if (rules.isReadOnly) return false;
    const TextRange selection = Selection();
    std::size_t last = selection.end.line;
    if (selection.end.column == 0 && last > selection.start.line) last--;
    const TextRange whole{{selection.start.line, 0}, {last, lines[last].text.size()}};
    const std::string text = ShiftedText(whole, isBack);
    const bool isChanged = text != lines.TextIn(whole);
    if (isChanged) RewriteLines(whole, text);
    if (selection.IsEmpty()) {  // and stays so: the next character would replace the lines
        const std::size_t shorter = whole.end.column - lines[last].text.size();
        MoveCaret({last, selection.end.column - std::min(selection.end.column, shorter)});
    } else {
        Select({whole.start, lines.Clamped({last + 1, 0})});
    }
    if (isChanged) Changed();
    return isChanged;
}

bool EditableText::Undo() {
    if (!CanUndo()) return false;
    MoveCaret(Exchange(history.GoBack(), true));
    Changed();
    return true;
}

bool EditableText::Redo() {
    if (!CanRedo()) return false;
    MoveCaret(Exchange(history.GoForward(), false));
    Changed();
    return true;
}

// Replaces one text of the change by the other, with the marks that its lines had. A line that remains in
// part keeps its present marks. It is the first or the last line of either text, as TextLines::Insert and
// TextLines::Remove decide.
TextPosition EditableText::Exchange(TextChange& change, bool isUndo) {
    TextPart& present = isUndo ? change.inserted : change.removed;
    const TextPart& wanted = isUndo ? change.removed : change.inserted;
    const TextRange range{change.place, endOf(change.place, present.text)};
    present.marks = MarksIn(range);
    std::vector<LineMarks> marks = change.keptMarks ? present.marks : wanted.marks;
    if (!change.keptMarks) {
        const bool isFromStart = range.start.column == 0;
        const bool hasTail = range.end.column < lines[range.end.line].text.size();
        const bool isLastOfRemoved = isFromStart || hasTail, isLastOfInserted = isFromStart && hasTail;
        const bool wasLast = isUndo ? isLastOfInserted : isLastOfRemoved;
        const bool isLast = isUndo ? isLastOfRemoved : isLastOfInserted;
        const LineMarks kept = wasLast ? present.marks.back() : present.marks.front();
        if (isLast)
            marks.back() = kept;
        else
            marks.front() = kept;
    }
    lines.Remove(range);
    const TextPosition end = lines.Insert(change.place, linesOf(wanted.text));
    PutMarks(change.place.line, marks);
    return end;
}

std::vector<LineMarks> EditableText::MarksIn(TextRange range) const {
    std::vector<LineMarks> marks;
    for (std::size_t line = range.start.line; line <= range.end.line; line++)
        marks.push_back({lines[line].marks, lines[line].tag});
    return marks;
}

void EditableText::PutMarks(std::size_t firstLine, const std::vector<LineMarks>& marks) {
    for (std::size_t i = 0; i < marks.size(); i++) {
        lines.SetMarks(firstLine + i, marks[i].marks);
        lines.SetTag(firstLine + i, marks[i].tag);
    }
}

void EditableText::ClearMarks(std::uint8_t marks) {
    lines.ClearMarks(marks);
    history.ClearMarks(marks);
}

bool EditableText::Find(const TextSearch& search) {
    TextRange selection = Selection();
    auto found = findText(lines, search.isBackwards ? selection.start : selection.end, search);
    if (!found) return false;
    Select(*found);
    if (search.isBackwards) std::swap(anchor, caret);
    return true;
}

std::size_t EditableText::ReplaceAll(const TextSearch& search, std::string_view replacement) {
    std::vector<TextRange> found = findAllTexts(lines, caret, search);
    if (found.empty()) return 0;
    TextRange changed{found.front().start, found.back().end};
    std::string text;
    TextPosition copied = changed.start;
    for (const TextRange& match : found) {
        text.append(lines.TextIn({copied, match.start})).append(replacement);
        copied = match.end;
    }
    RewriteLines(changed, text);

    TextRange last{changed.start, caret};
    if (search.isBackwards) {
        last.end = {last.start.line, last.start.column + replacement.size()};
    } else {
        last.start = {caret.line, caret.column - std::min(caret.column, replacement.size())};
    }
    Select(last);
    Changed();
    return found.size();
}

void EditableText::Load(std::string_view text) {
    lines = TextLines();
    MoveCaret({});
    if (const std::string fitting = LimitedToRoom(text); !fitting.empty())
        lines.Insert({}, LinesToInsert(fitting));
    ForgetUndo();
}

void EditableText::ChangeTo(std::string_view text) {
    EditableText other;
    other.rules = rules;
    other.Load(text);
    const std::size_t formerCount = lines.Count(), count = other.lines.Count();
    EqualLines equal(lines, other.lines);
    if (equal.atStart == formerCount && formerCount == count) return;
    const bool goesOn = equal.atStart == std::min(formerCount, count);
    if (equal.atEnd == 0 && goesOn) equal.atStart--;  // text is inserted behind the last equal line
    const TextPosition formerCaret = caret;
    const auto between = [&](const TextLines& all) {
        const TextPosition end = equal.atEnd > 0 ? TextPosition{all.Count() - equal.atEnd, 0} : all.End();
        return TextRange{{equal.atStart, 0}, end};
    };
    Select(between(lines));
    ReplaceQuietly(other.lines.TextIn(between(other.lines)));
    const bool isBehind = formerCaret.line >= formerCount - equal.atEnd;
    MoveCaret({formerCaret.line + (isBehind ? count - formerCount : 0), formerCaret.column});
    Changed();
}

// Cuts a text that is too long. A single character that doesn't fit is refused.
std::string EditableText::LimitedToRoom(std::string_view text) const {
    if (!rules.longestText) return std::string(text);
    const std::size_t used = lines.Length() + 1;
    if (used + text.size() <= rules.longestText) return std::string(text);
    if (text.size() == 1 || used >= rules.longestText) return {};
    return std::string(text.substr(0, rules.longestText - used));
}

std::vector<std::string> EditableText::LinesToInsert(std::string_view text) const {
    std::vector<std::string> pieces(1);
    const std::string_view head = std::string_view(lines[caret.line].text).substr(0, caret.column);
    std::size_t start = caret.column;  // of the piece within its line
    for (std::size_t i = 0; i < text.size(); i++) {
        if (text[i] == '\r' || text[i] == '\n') {
            if (!rules.hasSeveralLines) break;
            if (text[i] == '\r' && i + 1 < text.size() && text[i + 1] == '\n') i++;
            pieces.emplace_back();
            start = 0;
        } else if (!rules.longestLine || start + pieces.back().size() < rules.longestLine) {
            pieces.back() += inCase(text[i], rules.typedCase);
        }
    }
    if (rules.indentsNewLines && rules.hasSeveralLines && isLineEnd(text)) pieces.back() = indentOf(head);
    return pieces;
}

void EditableText::Changed() {
    if (onChange) onChange();
}
