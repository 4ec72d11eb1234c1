#include "reporting/documents/exports/html_columns.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <functional>
#include <iterator>

#include "reporting/documents/exports/cell_css.h"
#include "reporting/documents/exports/page_columns.h"

namespace reporting {

namespace {

std::string inMillimetres(double points) {
    constexpr double perMillimetre = 72 / 25.4;
    return std::to_string(std::lround(points / perMillimetre)) + "mm";
}

std::string withFraction(double number) {
    char text[32];
    return {text, std::to_chars(text, std::end(text), number, std::chars_format::fixed, 1).ptr};
}

// Of usual letters, in points. Widths are measured on paper.
constexpr int sizeOnPaper = 9, sizeOnScreen = 12;
constexpr double letterSize = sizeOnPaper, cellMargins = 1.4;

std::string sizeRule(int size) {
    return "--letters: " + std::to_string(size) + "; ";
}

ColumnNeed needOf(const ExportTable& table, std::size_t column, const ObjectFormat& format) {
    constexpr double estimate = 1.05;  // letters on screens are a little wider
    ColumnNeed need = estimatedNeed(table, column, letterSize * estimate, format);
    need.AddMargins(cellMargins * letterSize);
    return need;
}

std::vector<ColumnNeed> needsOnPaper(const ExportTable& table) {
    std::vector<ColumnNeed> needs;
    for (std::size_t column = 0; column < table.columns.size(); ++column)
        needs.push_back(needOf(table, column, table.columns[column]->format));
    return needs;
}

// Where usual letters are larger, those of formats differ less from them.
std::vector<ColumnNeed> needsOnScreen(const ExportTable& table, std::vector<ColumnNeed> needs) {
    for (std::size_t column = 0; column < needs.size(); ++column) {
        ObjectFormat format = table.columns[column]->format;
        if (!format.fontSize) continue;
        format.fontSize = static_cast<std::int16_t>(std::ceil(*format.fontSize * letterSize / sizeOnScreen));
        needs[column] = needOf(table, column, format);
    }
    return needs;
}

// Long words break, or the table leaves the page.
std::string breakRule(const std::string& section, std::size_t column) {
    return section + " :where(:nth-child(" + std::to_string(column + 1) +
           "):is(th, td)) { overflow-wrap: anywhere; }\n";
}

std::string widthRule(const std::string& section, std::size_t column, const std::string& width) {
    return section + " :where(th:nth-child(" + std::to_string(column + 1) + ")) { " + width + "; }\n";
}

double wholeTexts(const ColumnNeed& need) {
    return need.widestText + need.margins;
}

// In letters' heights.
constexpr double narrowText = 16, widestText = 24;

bool isOfWords(const ColumnNeed& need) {
    return need.whole <= need.least;
}

// Most texts stay on one line if they aren't long, and words of others. Addresses of mails and pages would
// break at their hyphens.
double roomForMost(const ColumnNeed& need) {
    constexpr double most = 0.95, widestPhrase = 2 * narrowText, widestWord = 40;
    if (need.texts.empty()) return 0;
    std::vector<double> widths;
    for (const TextSize& text : need.texts) widths.push_back(text.Width());
    const auto usual = widths.begin() + std::ptrdiff_t(most * double(widths.size() - 1));
    std::ranges::nth_element(widths, usual);
    const double room = (*usual + need.margins) / letterSize;
    if (isOfWords(need)) return std::min(room, widestWord);
    if (room <= widestPhrase) return room;
    const double longestWord = need.least / letterSize;
    return longestWord <= widestText ? longestWord : 0;
}

// So that a usual text takes a few lines.
double roomOnScreen(const ColumnNeed& need) {
    constexpr double lines = 5, linesOfName = 2.5, shortName = 8;
    const double wholeName = need.name <= shortName * letterSize ? need.name : need.name / linesOfName,
                 name = std::max(wholeName + need.margins, need.least) / letterSize,
                 room = std::clamp(need.UsualText() / letterSize / lines, narrowText, widestText);
    return std::max(
        {std::min(wholeTexts(need) / letterSize, room), std::min(name, narrowText), roomForMost(need)});
}

// In lines as wide as a narrow column of texts.
struct TextLength {
    double usual, longest;
};

bool isLongerThan(const TextLength& length, const ColumnNeed& need) {
    constexpr double room = narrowText * letterSize;
    return need.UsualText() > length.usual * room || wholeTexts(need) > length.longest * room;
}

// Its texts would make rows high that are blank in other columns.
bool standsBelow(const ExportTable& table, std::size_t column, const ColumnNeed& need) {
    constexpr int mostLineEnds = 1;
    if (table.columns[column]->Type() != ValueType::text) return false;
    return isLongerThan({.usual = 4.5, .longest = 9}, need) ||
           std::ranges::any_of(table.rows, [&](std::size_t row) {
               return std::ranges::count(table.ShownText(column, row), '\n') > mostLineEnds;
           });
}

double linesOf(const TextSize& text, double width) {
    constexpr double rounding = 0.01;
    double lines = 0;
    for (double line : text.lines) lines += std::max(std::ceil(line / width - rounding), 1.0);
    return lines;
}

// The columns of a table on a screen, with their widths in letters' heights.
class ScreenColumns {
public:
    ScreenColumns(const ExportTable& ofTable, const std::vector<ColumnNeed>& needs,
                  const std::string& ofSection)
        : table(ofTable), section(ofSection) {
        for (std::size_t column = 0; column < needs.size(); column++) Add(column, needs[column]);
        FindTextsOfSomeLines(needs);
    }

    std::string Style() const;

private:
    static constexpr double margin = 0.6, narrowMargin = 0.4;  // on each side of a cell
    static constexpr double small = 0.8, smallest = 0.75;      // letters, by the usual ones
    static constexpr std::size_t naming = 3;                   // the first columns tell what the row is about

    struct Column {
        std::size_t number;
        double room, least, whole;  // with most texts on one line, on a few, and with all on one
        double ofWords;  // the room, or more so that no word breaks
        bool isLong, isText;
    };
    using Columns = std::vector<Column>;

    void Add(std::size_t number, const ColumnNeed& need) {
        constexpr double twoLines = 0.6, mostLines = 4;
        const double room = roomOnScreen(need), word = need.least / letterSize;
        const double fewLines = std::max(twoLines * room, need.UsualText() / letterSize / mostLines);
        const double least = isOfWords(need) ? room : std::min(std::max(word, fewLines), room);
        columns.push_back({.number = number,
                           .room = room,
                           .least = std::ceil(10 * (least - 2 * (margin - narrowMargin))) / 10,
                           .whole = std::max(wholeTexts(need) / letterSize, room),
                           .ofWords = std::max(word, room),
                           .isLong = standsBelow(table, number, need),
                           .isText = table.columns[number]->Type() == ValueType::text});
    }

    void FindTextsOfSomeLines(const std::vector<ColumnNeed>& needs);

    static double WidthOf(const Columns& some, double Column::*width) {
        double sum = 0;
        for (const Column& column : some) sum += column.*width;
        return sum;
    }

    // With the margins of the page, and the bar that moves it.
    static double WindowFor(double tableWidth) {
        constexpr double bar = 1, margins = 4, ofTelephone = 0.06;
        return std::min(tableWidth + bar + margins, (tableWidth + bar) / (1 - ofTelephone));
    }

    static std::string Narrower(double window, const std::string& rules) {
        return "@media screen and (max-width: " + withFraction(window) + "em) {\n" + rules + "}\n";
    }

    // Letters get smaller where the window is a little too narrow for them.
    std::string Letters(const Columns& beside) const {
        constexpr double rounding = 0.3;  // by programs, which mustn't put the last column into the next line
        return section + " { --width: " + withFraction(WidthOf(beside, &Column::room)) +
               "; --least: " + withFraction(WidthOf(beside, &Column::least) + rounding) + "; }\n";
    }

    bool HasSeveralLongTexts() const { return std::ranges::count_if(columns, &Column::isLong) > 1; }
    static Columns TakeNext(Columns& beside);
    std::string Beside(double Column::*width) const;
    std::string LongWords() const;
    std::string Margins(double width) const;
    std::string RowsInSight() const;
    std::string WithRoomBelow() const;
    std::string Below(const Column& column) const;

    const ExportTable& table;
    const std::string section;
    Columns columns;
};

// They stand below their rows, too, if these get lower: not where many columns share the lines.
void ScreenColumns::FindTextsOfSomeLines(const std::vector<ColumnNeed>& needs) {
    constexpr double lineBelow = 60 * letterSize;
    std::vector<Column*> some;
    for (Column& column : columns)
        if (column.isText && !column.isLong && column.number >= naming &&
            isLongerThan({.usual = 2, .longest = 3}, needs[column.number]))
            some.push_back(&column);
    if (some.empty()) return;
    double beside = 0, below = 0;
    for (std::size_t row = 0; row < needs.front().texts.size(); row++) {
        double highest = 1, highestOther = 1, textsBelow = 0;
        for (const Column& column : columns) {
            if (column.isLong) continue;
            const ColumnNeed& need = needs[column.number];
            const double lines = linesOf(need.texts[row], column.room * letterSize - need.margins);
            highest = std::max(highest, lines);
            if (std::ranges::find(some, &column) == some.end())
                highestOther = std::max(highestOther, lines);
            else if (need.texts[row].Width() > 0)
                textsBelow += need.texts[row].Width() + need.name + need.margins;
        }
        beside += highest;
        below += highestOther + std::ceil(textsBelow / lineBelow);
    }
    if (below < beside)
        for (Column* column : some) column->isLong = true;
}

std::string ScreenColumns::Beside(double Column::*width) const {
    std::string rules;
    for (const Column& column : columns)
        rules +=
            widthRule(section, column.number, "min-width: min(" + withFraction(column.*width) + "em, 92vw)");
    return rules;
}

std::string ScreenColumns::LongWords() const {
    std::string rules;
    for (const Column& column : columns)
        if (column.ofWords > column.room) rules += breakRule(section, column.number);
    return rules;
}

// A report's own style gives way to them: wider ones would break words and dates.
std::string ScreenColumns::Margins(double width) const {
    return section + " :is(th, td) { padding-inline: " + withFraction(width) + "em !important; }\n";
}

// Programs lay out thousands of rows only as they come into sight: all at once, they take long.
std::string ScreenColumns::RowsInSight() const {
    constexpr std::size_t many = 2000;
    if (table.rows.size() < many) return "";
    return section + " tbody tr { content-visibility: auto; contain-intrinsic-height: auto 5em; }\n";
}

// Each row has lines of its own. In the first one, columns are as wide as in other rows. Several long texts
// stand side by side in the last ones.
std::string ScreenColumns::WithRoomBelow() const {
    std::string rules =
        section + " { --largest: 0.8rem; }\n" + section + " :is(table, thead, tbody) { display: block; }\n" +
        section + " tr { display: flex; flex-wrap: wrap; border-bottom: 1px solid #bbb; }\n" + section +
        " tr::before { content: \"\"; order: 1; flex: 0 0 100%; }\n" + section +
        (HasSeveralLongTexts() ? " tr::after { content: \"\"; order: 3; flex: 0 0 100%; }\n" + section : "") +
        " thead tr { background: #eee; }\n" + section +
        " th { display: grid; align-content: end; }\n:where(" + section +
        ") :is(th, td) { border: none; overflow-wrap: anywhere; }\n" + Margins(narrowMargin) + RowsInSight();
    for (const Column& column : columns)
        rules += section + " :nth-child(" + std::to_string(column.number + 1) +
                 "):is(th, td) { flex: " + std::to_string(std::lround(10 * (column.room - column.least))) +
                 " 1 calc(" + withFraction(column.least) +
                 " * var(--letter)); min-width: 0; max-width: calc(" + withFraction(column.whole) +
                 " * var(--letter)); }\n";
    return rules;
}

// Behind the name of its column. Long texts are the last, as the others share lines. What isn't shown keeps
// its place in the table: browsers copy no cell without one, and later values would get other names.
std::string ScreenColumns::Below(const Column& column) const {
    constexpr const char* outOfSight =
        " { position: absolute; width: 1px; height: 1px; padding: 0; overflow: hidden; clip-path: inset(50%); "
        "}\n";
    const std::string child = ":nth-child(" + std::to_string(column.number + 1) + ')',
                      cell = section + " td" + child,
                      widest = HasSeveralLongTexts() ? "max(30em, 49%)" : "60em";
    const std::string& name = table.columns[column.number]->Name();
    return section + " th" + child + ", " + cell + ":empty" + outOfSight + cell +
           " { order: " + (column.isLong ? "4" : "2") + "; flex: 0 1 auto; max-width: min(100%, " + widest +
           "); text-align: start; white-space: pre-wrap; overflow-wrap: anywhere; }\n" + cell +
           "::before { content: " + cssText(name + (name.ends_with('?') ? " " : ": ")) +
           "; opacity: 0.65; }\n";
}

// The next ones that stand below: long texts, then one by one the widest others. Numbers and dates are compared
// down the page, and the first columns tell what the row is about: of these, the last is missed least.
ScreenColumns::Columns ScreenColumns::TakeNext(Columns& beside) {
    auto firstTaken = std::ranges::stable_partition(beside, std::not_fn(&Column::isLong)).begin();
    if (firstTaken == beside.end()) {
        auto widthOfText = [](const Column& column) {
            return column.isText && column.number >= naming ? column.room : 0;
        };
        const auto widest = std::ranges::max_element(beside, {}, widthOfText);
        firstTaken = beside.end() - 1;
        if (widthOfText(*widest) > 0) std::rotate(widest, widest + 1, beside.end());
    }
    Columns taken(firstTaken, beside.end());
    beside.erase(firstTaken, beside.end());
    return taken;
}

// Where the columns don't fit beside each other, letters get smaller, then some texts a second line. At last
// as many columns as it takes stand below the others.
std::string ScreenColumns::Style() const {
    constexpr double narrowestWindow = 20;
    Columns beside = columns;
    std::string style = "@media screen {\n" + section + " { " + sizeRule(sizeOnScreen) + "}\n" +
                        Letters(beside) + Beside(&Column::room) + "}\n";
    const double width = WidthOf(columns, &Column::room);
    double window = WindowFor(width);
    style += Narrower(WindowFor(WidthOf(columns, &Column::ofWords)), LongWords()) +
             Narrower(window, Margins(margin));
    if (std::ranges::none_of(columns, &Column::isLong)) {
        style += Narrower(WindowFor(width * small), Margins(narrowMargin) + Beside(&Column::least));
        window = WindowFor(WidthOf(beside, &Column::least) * smallest);
    }
    if (columns.size() > 1 && window > narrowestWindow) style += Narrower(window, WithRoomBelow());
    while (beside.size() > 1 && window > narrowestWindow) {
        std::string rules;
        for (const Column& column : TakeNext(beside)) rules += Below(column);
        style += Narrower(window, Letters(beside) + rules);
        window = std::min(window, WindowFor(WidthOf(beside, &Column::least) * smallest));
    }
    return style;
}

// On paper all columns stand beside each other: on a page that lies, with smaller letters, and at last on a
// larger page, which printers make smaller.
std::string paperStyle(const std::vector<ColumnNeed>& needs, const std::string& name) {
    constexpr double shortSide = 595, longSide = 842, margin = 34;
    const PageColumns page =
        columnsOnPages(needs, {.upright = shortSide - 2 * margin, .lying = longSide - 2 * margin});
    const double width = page.isUpright ? shortSide : longSide,
                 height = page.isUpright ? longSide : shortSide;
    const std::string section = '#' + name;
    std::string rules = section + " { " + sizeRule(sizeOnPaper) + "page: " + name + "; }\n" + section +
                        " table { font-size: " + withFraction(letterSize * page.zoom) + "pt; }\n";
    for (std::size_t column = 0; column < needs.size(); column++) {
        rules += widthRule(section, column, "width: " + withFraction(page.widths[column] * page.zoom) + "pt");
        if (!page.areWordsWhole[column]) rules += breakRule(section, column);
    }
    return "@page " + name + " { size: " + inMillimetres(width * page.sheet) + ' ' +
           inMillimetres(height * page.sheet) + "; margin: " + inMillimetres(margin * page.sheet) +
           "; }\n@media print {\n" + rules + "}\n";
}

}  // namespace

std::string htmlColumnStyle(const ExportTable& table, const std::string& name) {
    const std::vector<ColumnNeed> needs = needsOnPaper(table);
    return ScreenColumns(table, needsOnScreen(table, needs), '#' + name).Style() + paperStyle(needs, name);
}

}  // namespace reporting
