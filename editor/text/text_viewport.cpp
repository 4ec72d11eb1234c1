/*
 * Works out which lines and columns a window shows and where the caret goes. Resize sets the size
 * in rows and columns, and ScrollTo is the one place that sets the first line and column, within
 * the limits of the text. The methods that bring something into view choose a new start and leave
 * the limits to ScrollTo. Caret moves across lines keep the shown column, while the other moves
 * don't touch the viewport.
 */
#include "editor/text/text_viewport.h"

#include "editor/text/text_columns.h"
#include "editor/text/text_words.h"

namespace {

// Subtracts without wrapping below 0, as the values are unsigned.
std::size_t minus(std::size_t value, std::size_t less) {
    return value > less ? value - less : 0;
}

// A caret outside of the window moves into it before it goes up or down.
TextPosition broughtBack(const TextViewport& viewport, TextPosition caret) {
    std::size_t lastLine = viewport.firstLine + viewport.rows - 1;
    if (caret.line < viewport.firstLine) return {viewport.firstLine, 0};
    if (caret.line > lastLine) return {lastLine, 0};
    return caret;
}

TextPosition movedAcrossLines(const TextLines& lines, TextViewport& viewport, TextPosition caret,
                              CaretMove move) {
    caret = broughtBack(viewport, caret);
    // Taken from the old line as a shown column, so the caret stays at the same place on the
    // screen when the lines have different tabs. In a shorter line it lands at the end.
    const std::size_t column = shownColumn(lines[caret.line].text, caret.column);
    // A row that is cut off doesn't count for a page, so its line is shown in full after paging
    // down. A page is at least one line, or the caret would stay where it is.
    std::size_t page = viewport.rows - (viewport.hasPartialRow && viewport.rows > 1 ? 1 : 0);
    switch (move) {
        case CaretMove::up: caret.line = minus(caret.line, 1); break;
        case CaretMove::down: caret.line++; break;
        case CaretMove::pageUp:
            // Window and caret move by the same number of lines, so the caret keeps its row unless
            // an end of the text is reached.
            viewport.ScrollTo(lines, minus(viewport.firstLine, page), viewport.firstColumn);
            caret.line = minus(caret.line, page);
            break;
        // Only pageDown comes here, since movedCaret passes on just the four moves across lines.
        default:
            viewport.ScrollTo(lines, viewport.firstLine + page, viewport.firstColumn);
            caret.line += page;
    }
    caret.line = std::min(caret.line, lines.Count() - 1);
    return {caret.line, characterAt(lines[caret.line].text, column)};
}

}  // namespace

void TextViewport::Resize(double width, int height, double characterWidth, int lineHeight) {
    // Rounded up: a height of 105 with lines of 20 gives 6 rows, the last of them partial. The
    // line height must not be 0.
    rows = static_cast<std::size_t>(std::max(1, (height + lineHeight - 1) / lineHeight));
    // Rounded down by the conversion, so 12.6 characters give 12 columns.
    columns = static_cast<std::size_t>(std::max(1.0, width / characterWidth));
    hasPartialRow = height % lineHeight != 0;
}

std::size_t TextViewport::LargestFirstLine(const TextLines& lines) const {
    // Leaves a row free behind the text: 100 lines in 20 rows allow a first line of 81.
    return lines.Count() >= rows ? lines.Count() - rows + 1 : 0;
}

std::size_t TextViewport::LargestFirstColumn(const TextLines& lines) const {
    // The extra column makes room for a caret behind the longest line. A length of 120 in 80
    // columns allows 41.
    return minus(lines.LongestLine() + 1, columns);
}

void TextViewport::ScrollTo(const TextLines& lines, std::size_t line, std::size_t column) {
    firstLine = std::min(line, LargestFirstLine(lines));
    firstColumn = std::min(column, LargestFirstColumn(lines));
}

bool TextViewport::Shows(const TextLines& lines, TextPosition caret) const {
    const std::size_t column = shownColumn(lines[caret.line].text, caret.column);
    // The left edge is tested first, so the subtraction can't wrap. A caret right at the right
    // edge still counts as shown.
    return ShowsLine(caret.line) && column >= firstColumn && column - firstColumn <= columns;
}

void TextViewport::BringLineIntoView(const TextLines& lines, std::size_t line) {
    // One row stays free at the bottom.
    const std::size_t lastRow = minus(rows, 2);
    ScrollTo(lines, std::clamp(firstLine, minus(line, lastRow), line), firstColumn);
}

void TextViewport::BringSurroundingsIntoView(const TextLines& lines, std::size_t line) {
    constexpr std::size_t most = 3;
    const std::size_t around = std::min(most, rows / 4);
    // The line itself comes last, so it wins if the window is too low for all three. Lines beyond
    // the text do no harm, as ScrollTo limits the result.
    for (const std::size_t shown : {minus(line, around), line + around, line})
        BringLineIntoView(lines, shown);
}

void TextViewport::BringIntoView(const TextLines& lines, TextPosition caret) {
    BringLineIntoView(lines, caret.line);
    const std::size_t shown = shownColumn(lines[caret.line].text, caret.column);
    std::size_t column = firstColumn;
    // In 80 columns this is 79. A caret at 50 left of the view scrolls to 0, one at 200 to 161,
    // which leaves 39 columns before it.
    std::size_t lastColumn = columns - 1;
    // Scrolls far enough to show text before the caret, from the start of the line if possible.
    if (shown <= column) column = shown <= lastColumn ? 0 : shown - lastColumn / 2;
    // To the right it scrolls just until the caret is in the last column: 100 gives 21.
    if (shown > column + lastColumn) column = shown - lastColumn;
    ScrollTo(lines, firstLine, column);
}

// The caret must lie in the text. Left, right and the word moves stop at the ends of the line and
// don't go on in the next one.
TextPosition movedCaret(const TextLines& lines, TextViewport& viewport, TextPosition caret, CaretMove move) {
    const std::string& line = lines[caret.line].text;
    switch (move) {
        case CaretMove::up:
        case CaretMove::down:
        case CaretMove::pageUp:
        case CaretMove::pageDown: return movedAcrossLines(lines, viewport, caret, move);
        case CaretMove::lineStart: return {caret.line, 0};
        case CaretMove::lineEnd: return {caret.line, line.size()};
        case CaretMove::textStart: return {};
        case CaretMove::textEnd: return lines.End();
        case CaretMove::left: return {caret.line, minus(caret.column, 1)};
        case CaretMove::right: return {caret.line, std::min(caret.column + 1, line.size())};
        case CaretMove::previousWord: return {caret.line, columnOfPreviousWord(line, caret.column)};
        case CaretMove::nextWord: return {caret.line, columnOfNextWord(line, caret.column)};
    }
    return caret;
}
