/*
 * Places texts, frames and rules on pages of a fixed size. AddText splits a text at its line ends,
 * AddLine wraps what is too wide, Place puts the result on the current line, and Advance moves
 * down and turns pages. The current line lies between lineTop and lineBottom on the last page.
 * While beginsLine is false, the next text joins that line, which is how a value gets beside its
 * label.
 */
#include "designeragent/print/print_list.h"

#include <algorithm>
#include <string_view>
#include <utility>

#include "reporting/universe/names.h"

namespace {

constexpr int leftMargin = 20;
constexpr int indentWidth = 160;
constexpr int lineGap = 10;

// Removes the last word of a line, which goes on in the next line. Empty: the line has only one word.
std::string takeLastWord(std::string& line) {
    std::size_t blank = line.rfind(' ');
    // Blanks before the only word don't count as a break, since cutting there would leave an empty
    // line.
    if (blank == line.npos || line.find_first_not_of(' ') > blank) return "";
    std::string word = line.substr(blank + 1);
    line.resize(blank);
    return word;
}

}  // namespace

void PrintList::AddText(const PrintText& text) {
    PrintFont font;
    if (text.style != PrintStyle::plain) font = {text.style, text.size};
    int left = leftMargin + text.indent * indentWidth;
    linesBelow = text.linesBelow;
    if (text.style == PrintStyle::title) linesBelow = std::max(linesBelow, 3);
    if (text.style == PrintStyle::bold) linesBelow = std::max(linesBelow, 1);
    std::size_t start = 0;
    for (std::size_t end; (end = text.text.find('\n', start)) != std::string::npos; start = end + 1) {
        bool hasReturn = end > start && text.text[end - 1] == '\r';
        // hasReturn is 1 for a line that ends in a carriage return, which is cut off.
        AddLine(text.text.substr(start, end - start - hasReturn), left, font);
        beginsLine = true;
    }
    AddLine(text.text.substr(start), left, font);
    beginsLine = text.endsLine;
    // Place uses up linesBelow when it begins a line. A text beside a label doesn't, so the rest
    // is cleared here.
    linesBelow = 0;
}

void PrintList::AddBlankLine() {
    AddLine("", 0, {});
    beginsLine = true;
}

void PrintList::AddLine(const std::string& line, int left, PrintFont font) {
    // A label at indent 4 starts at 660 and a value at indent 22 at 3540, so a label wider than
    // 2880 pushes its value to the next line.
    beginsLine = beginsLine || left < lineRight;  // a label that is too long for its value beside it
    lineRight = left + measure.WidthOf(line, font);
    if (lineRight <= pageWidth) return Place(line, left, font);
    std::string fitting;
    int right = left;
    for (std::string_view rest = line; !rest.empty();) {
        std::string character(reporting::firstCharacters(rest, 1));
        rest.remove_prefix(character.size());
        int width = measure.WidthOf(character, font);
        // A line takes at least one character, however narrow the page is, so the loop gets on.
        if (right + width > pageWidth && !fitting.empty()) {
            // A break inside a word moves its beginning to the next line: "red appl" leaves "red"
            // and goes on with "appl". A blank at the break is dropped.
            std::string word = character == " " ? "" : takeLastWord(fitting);
            Place(fitting, left, font);
            beginsLine = true;
            fitting = std::move(word);
            right = left + measure.WidthOf(fitting, font);
            if (character == " ") continue;
        }
        fitting += character;
        right += width;
    }
    Place(fitting, left, font);
}

void PrintList::Place(const std::string& text, int left, PrintFont font) {
    int height = measure.HeightOf(font) + lineGap;
    if (beginsLine) Advance(height, std::exchange(linesBelow, 0) * height);
    beginsLine = false;
    // A text in a larger font makes the line higher, so the texts already on it get the new bottom
    // too.
    if (lineTop + height > lineBottom) {
        lineBottom = lineTop + height;
        for (PrintItem& item : pages.back()) {
            if (item.kind == PrintItem::Kind::text && item.top == lineTop) item.bottom = lineBottom;
        }
    }
    if (!text.empty())
        pages.back().push_back({PrintItem::Kind::text, left, lineTop, pageWidth, lineBottom, text, font});
}

void PrintList::Advance(int height, int roomBelow) {
    // At the top of a page no new one is begun, as a line that is too high wouldn't fit there
    // either.
    if (lineBottom + height + roomBelow > pageHeight && lineBottom > 0) {
        // An open box is framed on the old page and goes on from the top of the new one.
        if (boxLeft >= 0) FrameBox();
        pages.emplace_back();
        lineBottom = boxTop = 0;
    }
    lineTop = lineBottom;
    lineBottom += height;
}

void PrintList::OpenBox(int indent) {
    constexpr int itsLinesAndTheNext = 6;
    Advance(measure.HeightOf({}) / 2, itsLinesAndTheNext * measure.HeightOf({}));
    boxLeft = indent * indentWidth;
    // Taken after Advance, which may have turned the page.
    boxTop = lineBottom;
}

void PrintList::CloseBox() {
    FrameBox();
    // Closed before moving on, so that a page turn doesn't frame the box again.
    boxLeft = -1;
    Advance(measure.HeightOf({}) / 2);
}

void PrintList::FrameBox() {
    pages.back().push_back({PrintItem::Kind::frame, boxLeft, boxTop, pageWidth - 2, lineBottom + 30, "", {}});
}

void PrintList::AddSeparator(int indent) {
    // Room for two more lines keeps the rule from ending a page.
    Advance(measure.HeightOf({}), 2 * measure.HeightOf({}));
    int middle = (lineTop + lineBottom) / 2, inset = indent * indentWidth;
    pages.back().push_back({PrintItem::Kind::rule, inset, middle, pageWidth - inset - 2, middle, "", {}});
}

void PrintList::KeepTogether(const std::function<void()>& add) {
    const std::size_t page = pages.size(), items = pages.back().size();
    const bool isAtTop = lineBottom == 0;
    add();
    // If it began at the top of a page, a second try would gain nothing.
    if (isAtTop || pages.size() == page) return;
    // Removes what the first try wrote, on new pages and on the old one, and repeats it on a fresh
    // page.
    pages.resize(page);
    pages.back().resize(items);
    pages.emplace_back();
    lineTop = lineBottom = 0;
    beginsLine = true;
    add();
}
