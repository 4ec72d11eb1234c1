#pragma once

#include <algorithm>
#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

#include "reporting/documents/exports/export_table.h"

namespace reporting {

struct TextSize {
    std::vector<double> lines = {0};  // how wide each of them is

    double Width() const { return *std::ranges::max_element(lines); }
};

// How wide a column wants to be, in any unit.
struct ColumnNeed {
    double whole = 0;                  // with every text on one line
    double least = 0;                  // so that no word is broken, and no number or date
    std::vector<TextSize> texts = {};  // of some rows, which are the same in all columns of a table
    double name = 0;                   // on one line
    double narrowest = 0;              // even if words break
    double margins = 0;                // of a cell; the whole and the least width have room for them
    double widestText = 0;             // on one line, without the name
    double ofParts = 0;                // so that nothing is broken but double names, behind their hyphen
    double withBrokenAddresses = 0;    // so that nothing is broken but long ones, behind "@" or "/"

    void AddMargins(double ofCell);
    double LostInLine() const;  // as the next word doesn't fit
    double UsualText() const;   // one long text among many short ones counts little
};

// The texts of a column that need most room: whoever knows the font measures these alone.
struct WidestTexts {
    std::vector<std::string> lines, words, parts;  // such as "Smith-" and "Miller"
    std::vector<std::string> addresses = {}, piecesOfAddresses = {};
};

WidestTexts widestTextsOf(const ExportTable& table, std::size_t column);
std::string nameInLines(std::string name);  // of a column: the number of "Amount 2" stays beside the word
WidestTexts widestTextsIn(const std::string& name);

std::vector<TextSize> sizesOfSomeTexts(const ExportTable& table, std::size_t column, double letterSize,
                                       bool areBold);

// For formats that others lay out: in an ordinary font of this size, with the name of the column. Its values
// have the font of the format.
ColumnNeed estimatedNeed(const ExportTable& table, std::size_t column, double letterSize,
                         const ObjectFormat& format);

}  // namespace reporting
