#pragma once

#include <string>
#include <vector>

#include "reporting/databases/result_column.h"

namespace reporting {

// As RTF has sizes of letters. They never get larger, or texts would need more room than their columns have.
int halfPointsOf(double letterSize);
std::string inHalfPoints(double letterSize);

// Puts the formats of columns into the words of RTF, and collects the fonts and colours that these name.
class RtfStyles {
public:
    std::string CellWords(const ObjectFormat& format, double zoom);  // borders, shading, place of the text
    // Begins a text in a cell of this column, at its side. The first letter tells the direction of the text,
    // and so on which side its stops stand.
    static std::string ParagraphWords(const ResultColumn& column, const std::string& text);
    // Empty: as the rest of the document. The zoom makes letters of their own size smaller.
    std::string LetterWords(const ObjectFormat& format, double zoom);

    std::string Tables() const;  // of fonts and colours, for the start of the document

private:
    std::string ColourNumber(const Colour& colour);

    std::vector<std::string> fonts{"Arial"};
    std::vector<Colour> colours;  // number 1 is the first
};

}  // namespace reporting
