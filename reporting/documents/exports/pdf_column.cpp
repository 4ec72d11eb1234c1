/*
 * Measures, wraps and draws one column of a table on PDF pages. Need measures the name and the
 * values before they are wrapped; TakeWidth wraps them for the width that was chosen, and TurnName
 * may then set the name upright. For each row, Take loads the value into the one text object that
 * all rows share, and Show draws as much of it as the cell holds, to be called again with another
 * cell until it returns true. HeightLeft tells between these calls how much room the rest needs.
 */
#include "reporting/documents/exports/pdf_column.h"

#include <algorithm>

#include "reporting/documents/exports/cell_fill.h"
#include "reporting/documents/exports/upright_names.h"
#include "reporting/documents/exports/word_breaks.h"

namespace reporting {

namespace {

struct BorderLine {
    double width, dash;
};
constexpr BorderLine borderLines[] = {{0, 0}, {0.5, 0}, {1.5, 0}, {3, 0}, {3, 0}, {0.5, 4}, {0.5, 1}};

platform::PdfColour colourOf(const Colour& colour) {
    return colour.isAutomatic ? platform::PdfColour{}
                              : platform::PdfColour{colour.red, colour.green, colour.blue};
}

platform::PdfAlignment alignmentOf(const ResultColumn& column) {
    using enum platform::PdfAlignment;
    switch (column.format.horizontal.value_or(HorizontalAlignment::general)) {
        case HorizontalAlignment::left: return left;
        case HorizontalAlignment::centre: return centre;
        case HorizontalAlignment::right: return right;
        case HorizontalAlignment::justified: return justified;
        default: return column.Type() == ValueType::number ? right : left;
    }
}

platform::PdfTextStyle styleOf(const ResultColumn& column) {
    // Whatever a format leaves open counts as off, and a size that is absent, 0 or negative
    // becomes the usual 9 points.
    const ObjectFormat& format = column.format;
    return {.font = format.fontName.value_or(platform::PdfTextStyle().font),
            .size = format.fontSize && *format.fontSize > 0 ? double(*format.fontSize) : PdfColumn::usualSize,
            .isBold = format.isBold == true,
            .isItalic = format.isItalic == true,
            .isUnderlined = format.isUnderlined == true,
            .isStruckOut = format.isStruckOut == true,
            .colour = colourOf(format.textColour.value_or(Colour())),
            .alignment = alignmentOf(column)};
}

}  // namespace

// Keeps pointers to the file, the table and the column's format, so all of them must outlive this
// object.
PdfColumn::PdfColumn(platform::PdfFile& pdf, const ExportTable& shown, std::size_t place)
    : file(&pdf), table(&shown), column(place), format(&shown.columns[place]->format) {
    const ResultColumn& values = *table->columns[column];
    platform::PdfTextStyle style = styleOf(values);
    // Ticks are centred whatever the format says. This comes before the heading is made, so that
    // the name is centred too.
    if (table->HasTicks(column)) style.alignment = platform::PdfAlignment::centre;
    heading = file->MakeText({.size = usualSize, .isBold = true, .alignment = style.alignment});
    value = file->MakeText(style);
    if (std::optional<Colour> behind = cellFill(*format)) fill = colourOf(*behind);
}

// Leaves the last of the texts in the style; TakeWidth and Take set others before anything is
// shown.
static double widestOf(platform::PdfText& style, const std::vector<std::string>& texts) {
    double widest = 0;
    for (const std::string& text : texts) {
        style.Set(text);
        widest = std::max(widest, style.Width());
    }
    return widest;
}

ColumnNeed PdfColumn::Need() {
    const WidestTexts texts = widestTextsOf(*table, column);
    const WidestTexts name = widestTextsIn(table->columns[column]->Name());
    const double nameWidth = widestOf(*heading, name.lines);
    const double widestText = widestOf(*value, texts.lines), wordOfName = widestOf(*heading, name.words);
    const double word = std::max(wordOfName, widestOf(*value, texts.words)),
                 address = widestOf(*value, texts.addresses);
    // In least, words and addresses stay whole; ofParts lets the words of values break, and
    // withBrokenAddresses only the addresses. The words of the name stay whole in all three.
    ColumnNeed need{.whole = std::max(nameWidth, widestText),
                    .least = std::max(word, address),
                    .texts = sizesOfSomeTexts(*table, column, styleOf(*table->columns[column]).size,
                                              format->isBold == true),
                    .name = nameWidth,
                    .widestText = widestText,
                    .ofParts = std::max({wordOfName, widestOf(*value, texts.parts), address}),
                    .withBrokenAddresses = std::max(word, widestOf(*value, texts.piecesOfAddresses))};
    need.AddMargins(2 * padding);
    return need;
}

void PdfColumn::TakeWidth(double newWidth, bool areWordsWhole) {
    constexpr double rounding = 0.5;  // so that what fits exactly doesn't wrap
    width = newWidth;
    // A column of 60 points has 52.5 inside. The value keeps this wrap for the texts that Take
    // sets later.
    double inside = width - 2 * padding + rounding;
    heading->Set(nameWithBreaks(nameInLines(table->columns[column]->Name()), zeroWidthBlank));
    heading->Wrap(inside);
    value->Wrap(inside);
    // With letters of 9 points, 52.5 points are 5.83 letters' heights, by which Take breaks long
    // words.
    if (!areWordsWhole) roomForWords = inside / styleOf(*table->columns[column]).size;
}

void PdfColumn::TurnName(double line) {
    hasUprightName = true;
    heading = file->MakeText({.size = usualSize, .isBold = true});
    heading->Set(nameWithBreaks(nameInLines(table->columns[column]->Name()), zeroWidthBlank));
    // The lines get longer by 4.5 points at a time until they fit beside each other into the
    // column, from 72 up to 144 points if line is 8. If they never fit, the longest ones stay.
    // This reads width, so TakeWidth has to come first.
    const double longest = 2 * line * usualSize;
    for (double length = line * usualSize; length <= longest; length += usualSize / 2) {
        heading->Wrap(length);
        if (heading->Height() <= width - padding) return;
    }
}

double PdfColumn::NameHeight() const {
    return (hasUprightName ? heading->Width() : heading->Height()) + 2 * marginAbove;
}

// A name at the bottom that is too high for the cell starts at the upper margin instead of above
// the cell.
void PdfColumn::ShowName(const platform::PdfBox& cell, bool isAtBottom) const {
    const double bottom = cell.top + cell.height - marginAbove;
    if (hasUprightName)
        heading->ShowUpright(cell.left + (cell.width - heading->Height()) / 2, bottom);
    else
        heading->Show(cell.left + padding,
                      isAtBottom ? std::max(bottom - heading->Height(), cell.top + marginAbove)
                                 : cell.top + marginAbove,
                      cell.height - 2 * marginAbove);
}

void PdfColumn::Take(std::size_t row) {
    const std::string text = table->ShownText(column, row);
    value->Set(roomForWords > 0 ? textWithBreaks(text, roomForWords, format->isBold == true) : text);
    nextLine = 0;
    isShown = false;
}

// The margins count only while something is left, so a value that was shown to its end needs no
// room at all.
double PdfColumn::HeightLeft() const {
    return isShown ? 0 : value->Height(nextLine) + 2 * marginAbove;
}

bool PdfColumn::Show(const platform::PdfBox& cell) {
    if (fill) file->Fill(cell, *fill);
    // A value that has already ended gets only its fill and borders, beside neighbours that go on.
    if (!isShown) {
        // If 17 points are needed in a cell of 40, 23 are left over, and a value in the middle
        // starts 11.5 lower.
        double rest = std::max(cell.height - HeightLeft(), 0.0);
        VerticalAlignment vertical = format->vertical.value_or(VerticalAlignment::top);
        double above = vertical == VerticalAlignment::middle   ? rest / 2
                       : vertical == VerticalAlignment::bottom ? rest
                                                               : 0;
        nextLine = value->Show(cell.left + padding, cell.top + marginAbove + above,
                               cell.height - 2 * marginAbove, nextLine);
        isShown = nextLine == 0;
    }
    ShowBorders(*file, cell, *format);
    return isShown;
}

void PdfColumn::ShowBorders(platform::PdfFile& file, const platform::PdfBox& cell,
                            const ObjectFormat& format) {
    constexpr Colour grey{187, 187, 187};
    const double right = cell.left + cell.width, bottom = cell.top + cell.height;
    const double lines[][4] = {{cell.left, cell.top, right, cell.top},  // as borderSides
                               {cell.left, cell.top, cell.left, bottom},
                               {cell.left, bottom, right, bottom},
                               {right, cell.top, right, bottom}};
    for (std::size_t side = 0; side < std::size(borderSides); ++side) {
        const auto& [name, style, colour] = borderSides[side];
        std::size_t kind = std::size_t((format.*style).value_or(BorderStyle::thin));
        if (kind == 0 || kind >= std::size(borderLines)) continue;
        const auto& [fromX, fromY, toX, toY] = lines[side];
        // A side without a style is a thin grey line; one with a style but no colour gets the
        // default Colour.
        Colour usual = format.*style ? Colour() : grey;
        file.DrawLine(fromX, fromY, toX, toY, borderLines[kind].width,
                      colourOf((format.*colour).value_or(usual)), borderLines[kind].dash);
    }
}

}  // namespace reporting
