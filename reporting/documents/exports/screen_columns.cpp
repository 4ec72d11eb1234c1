#include "reporting/documents/exports/screen_columns.h"

#include <cmath>
#include <cstddef>
#include <functional>
#include <numeric>
#include <optional>
#include <ranges>
#include <utility>

#include "reporting/documents/exports/upright_names.h"

namespace reporting {

namespace {

constexpr double letter = usualLetter;

std::vector<ColumnNeed> needsOf(const std::vector<ScreenColumn>& columns) {
    std::vector<ColumnNeed> needs;
    for (const ScreenColumn& column : columns) needs.push_back(column.need);
    return needs;
}

// Nearly all names have room for themselves in two lines, and longer texts for a few words in each.
std::vector<ColumnNeed> withoutSqueezedTexts(std::vector<ColumnNeed> needs) {
    constexpr double fewWords = 11 * letter, lineOfTwo = 0.58, nearlyAll = 0.95;
    for (ColumnNeed& need : needs) {
        std::vector<double> texts;
        for (const TextSize& text : need.texts) texts.push_back(text.Width());
        std::ranges::sort(texts);
        const double usual = texts.empty() ? 0 : texts[std::size_t(nearlyAll * double(texts.size() - 1))];
        need.narrowest = std::max(need.narrowest, std::min(lineOfTwo * usual, fewWords) + need.margins);
    }
    return needs;
}

// All of a series look the same, long and short ones.
std::vector<ScreenColumn> withUprightNames(std::vector<ScreenColumn> columns) {
    UprightNeighbours neighbours = uprightNeighboursOnPaper;
    neighbours.shortestSeries = 1;
    const std::vector<ColumnNeed> needs = needsOf(columns);
    const std::vector<bool> areUpright = columnsOfUprightNames(needs, letter, neighbours);
    const double line = lineOfUprightNames(needs, areUpright, letter);
    for (std::size_t column = 0; column < columns.size(); column++) {
        if (!areUpright[column]) continue;
        columns[column].need = withUprightName(columns[column].need, letter, line);
        columns[column].uprightLine = line;
    }
    return columns;
}

// Words end before the line does, in narrow columns long before.
double linesOf(const TextSize& text, double width) {
    constexpr double narrow = 9 * letter, used = 0.93, usedOfNarrow = 0.75;
    double lines = 0;
    for (double line : text.lines) {
        const bool hasManyWords = line > 2 * width;
        const double room = (width < narrow && hasManyWords ? usedOfNarrow : used) * width;
        lines += line <= width ? 1 : std::max(std::ceil(line / room), 2.0);
    }
    return lines;
}

// Each column makes them smaller, whether it stands beside the others then or not.
double lettersFor(const ColumnWidths& widths, double room, double smallestZoom) {
    constexpr double price = 0.05, step = 0.05;
    double zoom = 1;
    while (zoom > smallestZoom && widths.TableFor(price / std::pow(zoom, 3)) > room / zoom)
        zoom = std::max(zoom - step, smallestZoom);
    return zoom;
}

// Tries which columns stand beside each other best.
class Trial {
public:
    Trial(const std::vector<ScreenColumn>& ofColumns, const ColumnWidths& ofThem, double ofRoom,
          double smallestZoom)
        : columns(ofColumns), widths(ofThem), room(ofRoom), zoom(lettersFor(ofThem, ofRoom, smallestZoom)) {
        for (std::size_t column = 0; column < columns.size(); column++) {
            beside.push_back(column);
            lengths.push_back(LengthOf(column));
        }
    }

    ScreenColumns Best();

private:
    std::optional<ScreenColumns> LayoutNow() const;  // nothing: they don't fit
    std::vector<double> GapsNow() const;
    double LinesOfRow(const std::vector<double>& widthOf, double ofRoom) const;
    double LengthOf(std::size_t column) const;
    std::size_t NextBelow() const;
    void LeaveWithSeries(std::size_t column);

    const std::vector<ScreenColumn>& columns;
    ColumnWidths widths;
    const double room, zoom;
    std::vector<std::size_t> beside;
    std::vector<double> lengths;  // of all columns
};

// Each starts a line where it doesn't fit behind the one before.
class LinesBelow {
public:
    explicit LinesBelow(double ofRoom) : room(ofRoom) {}

    void Add(double width, std::size_t lineEnds) {
        constexpr double margins = 0.1;
        if (used + width > room || lineEnds > 0) {
            height += std::ceil(width / room) + double(lineEnds) + margins;
            used = 0;
        }
        used += width;
    }
    double Height() const { return height; }

private:
    const double room;
    double used = room, height = 0;
};

double Trial::LinesOfRow(const std::vector<double>& widthOf, double ofRoom) const {
    constexpr std::size_t most = 60;
    constexpr double padding = 0.5;
    const std::size_t rows = columns.front().need.texts.size(), step = rows / most + 1;
    double lines = 0, count = 0;
    LinesBelow places(ofRoom);
    for (std::size_t column = 0; column < columns.size(); column++)
        if (widthOf[column] == 0 && columns[column].hasPlaceBelow)
            places.Add(columns[column].WidthOfPlaceBelow(), 0);
    for (std::size_t row = 0; row < rows; row += step, count++) {
        double highest = 1;
        LinesBelow below = places;
        for (std::size_t column = 0; column < columns.size(); column++) {
            const ColumnNeed& need = columns[column].need;
            const TextSize& text = need.texts[row];
            if (widthOf[column] > 0)
                highest = std::max(highest, linesOf(text, widthOf[column] - need.margins));
            else if (text.Width() > 0 && !columns[column].hasPlaceBelow)
                below.Add(need.name + need.margins + text.Width(), text.lines.size() - 1);
        }
        lines += highest + below.Height() + padding;
    }
    return lines / std::max(count, 1.0);
}

// Without lines between them, a number and a text that begins right behind it read as one.
std::vector<double> Trial::GapsNow() const {
    constexpr double gap = 0.8 * letter;
    std::vector<double> gaps(columns.size());
    if (beside.size() == columns.size()) return gaps;
    for (std::size_t i = 1; i < beside.size(); i++)
        if (columns[beside[i - 1]].endsAtRight && !columns[beside[i]].endsAtRight) gaps[beside[i]] = gap;
    return gaps;
}

std::optional<ScreenColumns> Trial::LayoutNow() const {
    const std::vector<double> gaps = GapsNow();
    const double forColumns = room / zoom - std::accumulate(gaps.begin(), gaps.end(), 0.0);
    if (widths.NarrowestTable() > forColumns) return {};
    ScreenColumns layout{.widths = widths.For(forColumns), .gaps = gaps, .zoom = zoom};
    layout.lines = LinesOfRow(layout.widths, room / zoom);
    std::ranges::transform(layout.widths, gaps, layout.widths.begin(), std::plus());
    return layout;
}

// Of a text, or of numbers and dates that hardly any row has. The first columns tell what the row is about,
// unless they are long themselves.
double Trial::LengthOf(std::size_t column) const {
    constexpr std::size_t naming = 3;
    constexpr double longName = 50 * letter, shortText = 6 * letter, hardlyAny = 0.25;
    const double length = std::max(columns[column].need.UsualText(), shortText);
    const bool isCompared = !columns[column].isText && columns[column].ShareOfValues() > hardlyAny;
    return isCompared || (column < naming && length < longName) ? 0 : length;
}

// Of texts that are about as long, the last: series such as days have no gaps then.
std::size_t Trial::NextBelow() const {
    constexpr double alike = 0.6;
    double longest = 0;
    for (std::size_t column : beside) longest = std::max(longest, lengths[column]);
    return *std::ranges::find_if(beside | std::views::reverse,
                                 [&](std::size_t column) { return lengths[column] >= alike * longest; });
}

// Unless hardly any column would stay.
void Trial::LeaveWithSeries(std::size_t column) {
    constexpr std::size_t fewest = 2;
    std::size_t first = column, end = column + 1;
    while (columns[first].continuesSeries) first--;
    while (end < columns.size() && columns[end].continuesSeries) end++;
    if (beside.size() < end - first + fewest) first = column, end = column + 1;
    for (; first < end; first++) {
        std::erase(beside, first);
        widths.Leave(first);
    }
}

// How low rows must get, or the table stays as it is: low ones are easier to read beside each other than high
// ones, in which most columns are blank below the first line.
double worthOfLeaving(double linesOfRow) {
    constexpr double low = 1.5, high = 3, forLowRows = 0.7, forHighRows = 0.9;
    const double share = std::clamp((linesOfRow - low) / (high - low), 0.0, 1.0);
    return std::lerp(forLowRows, forHighRows, share);
}

ScreenColumns Trial::Best() {
    // Each one more must be worth it, though less where others stand below the rows already.
    constexpr double forFirst = 0.92, forOthers = 0.97;
    std::optional<ScreenColumns> best = LayoutNow();
    double worth = best ? worthOfLeaving(best->lines) : 1;
    while (beside.size() > 1) {
        LeaveWithSeries(NextBelow());
        const std::optional<ScreenColumns> layout = LayoutNow();
        if (layout && (!best || layout->lines < worth * best->lines)) {
            best = layout;
            worth = 1;
        }
        worth *= best && best->HasRoomBelow() ? forOthers : forFirst;
    }
    return best.value();
}

// Numbers and dates are compared down the page below the rows, too, unless many are missing. Neighbours such
// as months keep their order, as they all have places or none.
std::vector<ScreenColumn> withPlacesBelow(std::vector<ScreenColumn> columns) {
    constexpr double most = 0.8, likeNeighbour = 0.65;
    auto setPlace = [](ScreenColumn& column, double least) {
        column.hasPlaceBelow |= !column.isText && column.ShareOfValues() >= least;
    };
    for (ScreenColumn& column : columns) setPlace(column, most);
    for (std::size_t column = 1; column < columns.size(); column++)
        if (columns[column - 1].hasPlaceBelow) setPlace(columns[column], likeNeighbour);
    for (std::size_t column = columns.size(); column-- > 1;)
        if (columns[column].hasPlaceBelow) setPlace(columns[column - 1], likeNeighbour);
    return columns;
}

}  // namespace

double ScreenColumn::ShareOfValues() const {
    const auto missing = std::ranges::count(need.texts, 0.0, &TextSize::Width);
    return 1 - double(missing) / double(std::max<std::size_t>(need.texts.size(), 1));
}

double ScreenColumn::WidthOfPlaceBelow() const {
    constexpr double gap = letter;
    return need.name + need.widestText + need.margins + gap;
}

ScreenTable::Variant::Variant(std::vector<ScreenColumn> ofColumns)
    : columns(std::move(ofColumns)), widths(withoutSqueezedTexts(needsOf(columns)), 18 * letter) {}

ScreenTable::ScreenTable(std::vector<ScreenColumn> ofColumns)
    : usual(withPlacesBelow(std::move(ofColumns))), upright(withUprightNames(usual.columns)) {}

double ScreenTable::Width() const {
    double width = 0;
    for (const ScreenColumn& column : usual.columns) width += column.need.whole;
    return width;
}

double ScreenTable::UprightLine() const {
    return std::ranges::max(upright.columns, {}, &ScreenColumn::uprightLine).uprightLine;
}

// Names stand upright where that makes rows much lower or letters larger, or leaves more columns in the
// table.
ScreenColumns ScreenTable::ColumnsFor(double room, double smallestZoom) const {
    constexpr double muchLower = 0.85;
    ScreenColumns lying = Trial(usual.columns, usual.widths, room, smallestZoom).Best();
    if (std::ranges::none_of(upright.columns, &ScreenColumn::HasUprightName)) return lying;
    ScreenColumns standing = Trial(usual.columns, upright.widths, room, smallestZoom).Best();
    const double worth = standing.CountBelow() < lying.CountBelow() ? 1 : muchLower;
    if (standing.lines / standing.zoom > worth * lying.lines / lying.zoom) return lying;
    standing.hasUprightNames = true;
    return standing;
}

}  // namespace reporting
