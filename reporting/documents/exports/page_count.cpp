/*
 * Counts the pages that a table takes in a given layout, by simulating how texts wrap and rows
 * fill pages. The constructor measures the texts once, in multiples of the letter size, so that
 * With can be asked about many layouts and only compares these widths with the room of columns.
 * With first takes the height of the names off the page, then puts the rows on it one after
 * another, together with the values printed below them. Heights of rows and lengths of upright
 * names are kept between calls even though the methods are const, so calls on one object must not
 * overlap.
 */
#include "reporting/documents/exports/page_count.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "reporting/documents/exports/text_width.h"
#include "reporting/documents/exports/upright_names.h"
#include "reporting/documents/exports/word_breaks.h"
#include "reporting/documents/exports/wrapped_text.h"

namespace reporting {

PageCount::PageCount(const ExportTable& shown, const PageMeasures& ofFormat)
    : table(shown), measures(ofFormat) {
    constexpr std::size_t most = 500;
    // Longer tables are judged by an even sample: of 1200 rows it takes 0, 2, 4, 7 and so on, and
    // With scales the pages up again.
    rows = std::min(table.rows.size(), most);
    for (const ResultColumn* values : table.columns) {
        const ObjectFormat& format = values->format;
        Column& column = columns.emplace_back();
        column.letters =
            format.fontSize && *format.fontSize > 0 ? double(*format.fontSize) : measures.letters;
        column.name = LinesOf(nameWithBreaks(values->Name(), " "), true);
        column.nameBelow = textWidth(values->Name() + ": ");
        for (std::size_t i = 0; i < rows; i++)
            column.cells.push_back(
                LinesOf(table.ShownText(columns.size() - 1, table.rows[i * table.rows.size() / rows]),
                        format.isBold == true));
    }
    // Layouts start as zeros, which never match, as HeightsOfRows asks only for widths above 0.
    heightsOfRows.assign(columns.size(), {.layout = {}, .heights = std::vector<double>(rows)});
}

PageCount::Lines PageCount::LinesOf(std::string_view text, bool isBold) const {
    const double blank = textWidth(" ", isBold);
    Lines lines;
    // An empty text still gives one line, of width 0 and without pieces. HeightBelow needs this to
    // find missing values and the widest line.
    for (std::size_t end = 0; end != text.npos; text.remove_prefix(end == text.npos ? 0 : end + 1)) {
        end = text.find('\n');
        std::string_view line = text.substr(0, end);
        Text& added = lines.emplace_back(textWidth(line, isBold));
        while (!line.empty()) {
            // Has to be above 0 where no blank comes first, or the loop never ends.
            const std::size_t piece = measures.lineMayEnd(line);
            const bool hasBlank = piece < line.size() && line[piece] == ' ';
            // The blank is kept apart, so that it takes room only before a further piece and never
            // makes its own piece wrap.
            added.pieces.push_back({textWidth(line.substr(0, piece), isBold), hasBlank ? blank : 0});
            line.remove_prefix(piece + (hasBlank ? 1 : 0));
        }
    }
    return lines;
}

// The first line has less room, if something stands before the text.
double PageCount::CountOf(const Lines& lines, double room, double before) const {
    constexpr double rounding = 0.05;  // so that a text or word that fits exactly doesn't wrap
    const double forOne = room + rounding;
    double count = 0;
    for (const Text& line : lines) {
        count++;
        double used = std::exchange(before, 0);
        if (used + line.width <= measures.lineMayTake * forOne) continue;
        for (const auto& [width, blank] : line.pieces) {
            if (used > 0 && used + width > room) {
                count++;
                used = 0;
            }
            // A piece wider than the room is broken: with room for 10, a width of 25 adds two
            // lines, and the next piece goes on behind the remaining 4.9.
            if (width > forOne) count += std::ceil(width / forOne) - 1;
            used += std::fmod(width, forOne) + blank;
        }
    }
    return count;
}

double PageCount::HeightOf(const Lines& lines, double letters, double width, const PageColumns& page) const {
    // Widths are before the zoom and room is in letters: a width of 106 with 3 on both sides,
    // letters of 10 and zoom 0.8 gives 100 * 0.8 / 8 = 10.
    const double printed =
        measures.printedLetters ? measures.printedLetters(letters * page.zoom) : letters * page.zoom;
    return CountOf(lines, (width - 2 * measures.besideText) * page.zoom / printed) * printed *
               measures.lineHeight +
           2 * measures.aboveText * page.marginAbove * page.zoom + measures.border;
}

double PageCount::HeightOfUprightNames(const PageColumns& page) const {
    // Lengths depend on these two values alone; zoom and margins are applied after the lookup.
    const auto [height, isNew] = heightsOfNames.try_emplace({page.uprightLine, page.areNamesUpright});
    for (std::size_t column = 0; isNew && column < columns.size(); column++)
        if (page.areNamesUpright[column])
            height->second = std::max(height->second,
                                      lengthOfUprightName(table.columns[column]->Name(), page.uprightLine));
    const double around = std::max(2 * measures.aboveText * page.marginAbove, measures.aroundUprightName);
    return (height->second * measures.letters + around) * page.zoom;
}

double PageCount::HeightOfNames(const PageColumns& page) const {
    double height = page.uprightLine > 0 ? HeightOfUprightNames(page) : 0;
    for (std::size_t column = 0; column < columns.size(); column++)
        if (page.widths[column] > 0 && (page.areNamesUpright.empty() || !page.areNamesUpright[column]))
            height =
                std::max(height, HeightOf(columns[column].name, measures.letters, page.widths[column], page));
    return height;
}

const std::vector<double>& PageCount::HeightsIn(std::size_t column, const PageColumns& page) const {
    // Has to hold whatever HeightOf reads from the page, or old heights are returned for a new
    // layout. Only the last layout of a column is kept.
    const std::array layout{page.widths[column], page.zoom, page.marginAbove};
    KnownHeights& known = heightsOfRows[column];
    if (std::exchange(known.layout, layout) == layout) return known.heights;
    for (std::size_t row = 0; row < rows; row++)
        known.heights[row] =
            HeightOf(columns[column].cells[row], columns[column].letters, page.widths[column], page);
    return known.heights;
}

std::vector<double> PageCount::HeightsOfRows(const PageColumns& page) const {
    std::vector<double> heights(rows);
    for (std::size_t column = 0; column < columns.size(); column++)
        if (page.widths[column] > 0)
            std::ranges::transform(heights, HeightsIn(column, page), heights.begin(), std::ranges::max);
    return heights;
}

// Each starts a line where it doesn't fit behind the one before. Behind the last value no places are kept.
double PageCount::HeightBelow(std::size_t row, const ColumnsBelow& below) const {
    auto isMissing = [&](const ColumnBelow& one) {
        const Lines& lines = columns[one.column].cells[row];
        return lines.size() == 1 && lines.front().width == 0;
    };
    // Up to the last present value with a fixed place, missing ones keep their room, so that
    // values stay aligned from row to row.
    std::size_t places = 0;
    for (std::size_t i = 0; i < below.columns.size(); i++)
        if (below.columns[i].place > 0 && !isMissing(below.columns[i])) places = i + 1;
    // Starting with a full line makes the first value open a new one, at no height.
    double height = 0, used = below.room, highest = 0;
    for (std::size_t i = 0; i < below.columns.size(); i++) {
        const ColumnBelow& one = below.columns[i];
        if (i >= places && isMissing(one)) continue;
        const Column& column = columns[one.column];
        const Lines& lines = column.cells[row];
        // Widths from here on are in the column's own letters; size turns them into usual ones, in
        // which the room is given.
        const double size = column.letters / measures.letters,
                     margins = 2 * measures.besideText / measures.letters,
                     text = column.nameBelow + std::ranges::max(lines, {}, &Text::width).width,
                     widest = one.widest > 0 ? std::min(one.widest, below.room / size) : below.room / size,
                     width = one.place > 0 ? one.place : std::min(text + margins, widest);
        if (used + size * width > below.room) {
            height += std::exchange(highest, 0);
            used = 0;
        }
        used += size * width;
        highest = std::max(highest,
                           size * (measures.lineHeight * CountOf(lines, width - margins, column.nameBelow) +
                                   2 * marginOfLineBelow));
    }
    return (height + highest) * measures.letters;
}

double PageCount::With(const PageColumns& page, const ColumnsBelow& below) const {
    // Names are repeated on each page, but rows get at least half of it, however high the names
    // are.
    const double side = (page.isUpright ? measures.longSide : measures.shortSide) * page.sheet,
                 names = HeightOfNames(page), forRows = std::max(side - names, side / 2);
    const std::vector<double> heights = HeightsOfRows(page);
    double pages = 0, used = measures.title * page.sheet;
    for (std::size_t row = 0; row < rows; row++) {
        double height = heights[row] + HeightBelow(row, below) * page.zoom;
        // With room for 600, a row of 150 after 500 moves to the next page, as the 100 left are
        // less than a quarter. After 400, a row of 250 is divided instead: 200 here and 50 on the
        // next page.
        if (used + height > forRows && forRows - used < mostEmpty * forRows) {
            pages++;
            used = 0;
        }
        while (used + height > forRows) {
            height -= forRows - used;
            pages++;
            used = 0;
        }
        used += height;
    }
    pages += used / forRows;
    // For 1200 rows, of which 500 were counted, this is 2.4 times as many. An empty table gives 0
    // rather than a division by 0.
    pages *= double(table.rows.size()) / double(std::max<std::size_t>(rows, 1));
    // The allowance grows with the length: if unsure is 0.1, one page becomes 1.1 and three become
    // 3.2.
    return pages + measures.unsure * (1 + pages) / 2;
}

}  // namespace reporting
