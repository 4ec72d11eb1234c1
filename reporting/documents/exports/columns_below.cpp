#include "reporting/documents/exports/columns_below.h"

#include <algorithm>
#include <cmath>

namespace reporting {

// In lines with this many places, where wider ones take several. Widths are in those of places.
static std::size_t linesOfPlaces(const std::vector<double>& widths, double perLine) {
    std::size_t lines = 0;
    double used = perLine;
    for (const double width : widths) {
        const double taken = std::min(std::ceil(width), perLine);
        if (used + taken > perLine) {
            lines++;
            used = 0;
        }
        used += taken;
    }
    return lines;
}

// In as few lines as the room allows, with places below each other where there are several.
static void alignPlaces(std::vector<ColumnBelow>& placed, double room) {
    constexpr double asTheyNeed = 1000;  // where wide ones leave room in others' places
    constexpr double places[] = {2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, asTheyNeed};
    auto inPlaces = [&](double perLine) {
        std::vector<double> taken;
        for (const ColumnBelow& one : placed) taken.push_back(one.place * perLine / room);
        return taken;
    };
    auto lines = [&](double perLine) { return linesOfPlaces(inPlaces(perLine), perLine); };
    double best = lines(asTheyNeed) == 1 ? asTheyNeed : 1;
    for (const double perLine : places)
        if (lines(perLine) < lines(best)) best = perLine;
    std::vector<double> taken = inPlaces(best);
    double place = 0;
    for (std::size_t i = 0; i < placed.size(); i++) {
        taken[i] = std::min(std::ceil(taken[i]), best);
        place = std::max(place, std::min(placed[i].place / taken[i], room / best));
    }
    for (std::size_t i = 0; i < placed.size(); i++) placed[i].place = place * taken[i];
}

// Texts of many lines have shorter ones, where the eye finds the next one.
ColumnsBelow columnsBelow(const std::vector<ScreenColumn>& columns, const std::vector<double>& widths,
                          double room) {
    constexpr double longText = 60, longLine = 80, manyLines = 3;
    std::vector<ColumnBelow> placed, texts;
    for (std::size_t column = 0; column < widths.size(); column++) {
        if (widths[column] > 0) continue;
        const double text = columns[column].need.UsualText() / usualLetter;
        if (columns[column].hasPlaceBelow)
            placed.push_back({column, columns[column].WidthOfPlaceBelow() / usualLetter});
        else
            texts.push_back({.column = column,
                             .widest = text < manyLines * longLine ? 0 : longLine,
                             .isLongText = text >= longText});
    }
    alignPlaces(placed, room);
    std::ranges::stable_partition(texts, [](const ColumnBelow& text) { return !text.isLongText; });
    placed.insert(placed.end(), texts.begin(), texts.end());
    return {placed, room};
}

}  // namespace reporting
