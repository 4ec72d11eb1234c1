/*
 * Holds a text as separate lines and keeps two derived things in step with them: how many lines
 * have each shown length, and the offsets at which lines start. Edits replace the text of a line
 * through SetText, which updates both, while lines that are added or erased are counted by Insert
 * and Remove themselves. The offsets are cut off behind an edited line and computed again when a
 * position or offset is asked for.
 */
#include "editor/text/text_lines.h"

#include <iterator>
#include <utility>

#include "editor/text/text_columns.h"

namespace {
constexpr std::size_t lineEndLength = 2;
}

// The one empty line is counted with length 0, so LongestLine finds an entry from the beginning.
TextLines::TextLines() : lines(1), lengths{{0, 1}} {}

TextPosition TextLines::Clamped(TextPosition position) const {
    // A line beyond the text gives the very end, whatever the column.
    if (position.line >= lines.size()) return End();
    return {position.line, std::min(position.column, lines[position.line].text.size())};
}

std::string TextLines::TextIn(TextRange range, std::string_view lineEnd) const {
    // After this both ends lie in the text, so the accesses below are valid.
    range = {Clamped(range.start), Clamped(range.end)};
    const std::string& first = lines[range.start.line].text;
    if (range.start.line == range.end.line)
        return first.substr(range.start.column, range.end.column - range.start.column);

    std::string text = first.substr(range.start.column);
    for (std::size_t line = range.start.line + 1; line < range.end.line; line++)
        text.append(lineEnd).append(lines[line].text);
    return text.append(lineEnd).append(lines[range.end.line].text, 0, range.end.column);
}

std::vector<std::string> TextLines::Texts() const {
    std::vector<std::string> texts;
    for (const TextLine& line : lines) texts.push_back(line.text);
    return texts;
}

std::size_t TextLines::OffsetOf(TextPosition position) const {
    return StartsUpTo(position.line)[position.line] + position.column;
}

TextPosition TextLines::PositionAt(std::size_t offset) const {
    const std::vector<std::size_t>& all = StartsUpTo(lines.size() - 1);
    // The line is the one before the first start that is greater. With "ab" and "c" the starts are
    // 0 and 4: offset 4 gives the second line, while 3 lies within the line end and is clamped to
    // column 2 of the first.
    std::size_t line = static_cast<std::size_t>(std::ranges::upper_bound(all, offset) - all.begin()) - 1;
    return Clamped({line, offset - all[line]});
}

// The position must lie in the text, and there must be at least one piece. Inserting "x" and "y"
// at column 2 of "abcd" gives "abx" and "ycd", and the end is column 1 of the second line.
TextPosition TextLines::Insert(TextPosition position, std::vector<std::string> pieces) {
    TextLine& first = lines[position.line];
    // Copied now, because the first line is cut at the position later.
    std::string tail = first.text.substr(position.column);
    if (pieces.size() == 1) {
        SetText(position.line, first.text.substr(0, position.column) + pieces.front() + tail);
        return {position.line, position.column + pieces.front().size()};
    }

    TextPosition end{position.line + pieces.size() - 1, pieces.back().size()};
    std::vector<TextLine> added(pieces.size() - 1);
    for (std::size_t i = 0; i < added.size(); i++) added[i].text = std::move(pieces[i + 1]);
    added.back().text += tail;
    // A marked line moves down when a line is inserted before it.
    if (position.column == 0 && !tail.empty()) {
        // The old text of the line now stands in the last added one, so its marks and tag go there
        // and the first line is left without.
        added.back().marks = std::exchange(first.marks, std::uint8_t{0});
        added.back().tag = std::exchange(first.tag, 0);
    }
    // These lines don't pass through SetText, so their lengths are counted here, before the texts
    // are moved out.
    for (const TextLine& line : added) CountLength(line.text, 1);

    SetText(position.line, first.text.substr(0, position.column) + pieces.front());
    // Comes last, as it may move the lines in memory and make the reference to the first one
    // invalid.
    lines.insert(lines.begin() + static_cast<std::ptrdiff_t>(position.line) + 1,
                 std::make_move_iterator(added.begin()), std::make_move_iterator(added.end()));
    return end;
}

// Both ends must lie in the text. What precedes the start and what follows the end are joined in
// the first line.
void TextLines::Remove(TextRange range) {
    TextLine& first = lines[range.start.line];
    const TextLine& last = lines[range.end.line];
    std::string tail = last.text.substr(range.end.column);
    // The joined line takes the marks of the last one if nothing remains of the first or something
    // remains of the last. Otherwise it keeps its own.
    if (range.start.line != range.end.line && (range.start.column == 0 || !tail.empty())) {
        first.marks = last.marks;
        first.tag = last.tag;
    }
    // The lengths are taken from the texts, so this has to precede the erasing. SetText counts the
    // first line.
    for (std::size_t line = range.start.line + 1; line <= range.end.line; line++)
        CountLength(lines[line].text, -1);
    auto begin = lines.begin() + static_cast<std::ptrdiff_t>(range.start.line);
    SetText(range.start.line, first.text.substr(0, range.start.column) + tail);
    lines.erase(begin + 1, begin + 1 + static_cast<std::ptrdiff_t>(range.end.line - range.start.line));
}

void TextLines::ClearMarks(std::uint8_t marks) {
    for (TextLine& line : lines) {
        line.marks &= static_cast<std::uint8_t>(~marks);
        line.tag = 0;
    }
}

std::optional<std::size_t> TextLines::FindTag(std::uint32_t tag) const {
    // Tag 0 would find the first line without a tag.
    auto found = std::ranges::find(lines, tag, &TextLine::tag);
    if (found == lines.end()) return std::nullopt;
    return static_cast<std::size_t>(found - lines.begin());
}

void TextLines::SetText(std::size_t line, std::string text) {
    CountLength(text, 1);
    // The old text must still be in place here, since its length tells which entry to lower.
    CountLength(lines[line].text, -1);
    lines[line].text = std::move(text);
    ForgetStartsBehind(line);
}

void TextLines::CountLength(const std::string& text, int change) {
    const std::size_t length = shownColumn(text, text.size());
    if (change > 0) {
        // Entries that fall to 0 are erased, so the largest key is always the length of an
        // existing line.
        lengths[length]++;
    } else if (auto found = lengths.find(length); --found->second == 0) {
        lengths.erase(found);
    }
}

void TextLines::ForgetStartsBehind(std::size_t line) {
    // The start of the edited line itself depends only on the lines before it and stays valid.
    if (starts.size() > line + 1) starts.resize(line + 1);
}

const std::vector<std::size_t>& TextLines::StartsUpTo(std::size_t line) const {
    if (starts.empty()) starts.push_back(0);
    // The line must exist. Each start is the one before plus that line's characters and its line
    // end, so only starts not yet known are computed.
    while (starts.size() <= line)
        starts.push_back(starts.back() + lines[starts.size() - 1].text.size() + lineEndLength);
    return starts;
}

EqualLines::EqualLines(const TextLines& one, const TextLines& other) {
    const std::size_t fewer = std::min(one.Count(), other.Count());
    while (atStart < fewer && one[atStart].text == other[atStart].text) atStart++;
    // Counts from the end of either text, so texts of different lengths can be compared; the loop
    // below stops before lines already counted at the start. "a", "a" against "a" gives 1 and 0.
    auto fromEnd = [this](const TextLines& lines) -> const std::string& {
        return lines[lines.Count() - 1 - atEnd].text;
    };
    while (atEnd < fewer - atStart && fromEnd(one) == fromEnd(other)) atEnd++;
}
