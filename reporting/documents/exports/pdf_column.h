#pragma once

#include <memory>
#include <optional>

#include "platform/pdf/pdf_file.h"
#include "reporting/documents/exports/export_table.h"
#include "reporting/documents/exports/page_columns.h"

namespace reporting {

// A column of a table on pages. It shows one value after another, each in one or more pieces.
class PdfColumn {
public:
    static constexpr double usualSize = 9;  // of letters
    static constexpr double padding = 4, usualMarginAbove = 3;

    PdfColumn(platform::PdfFile& pdf, const ExportTable& shown, std::size_t place);

    ColumnNeed Need();                                 // before it has a width
    void TakeWidth(double width, bool areWordsWhole);  // texts wrap from now on
    void TurnName(double line);                        // it stands upright

    double NameHeight() const;
    void ShowName(const platform::PdfBox& cell, bool isAtBottom) const;
    bool HasUprightName() const { return hasUprightName; }

    void Take(std::size_t row);
    double HeightLeft() const;                // what the rest of the value needs
    bool Show(const platform::PdfBox& cell);  // false: some of the value is left

    static void ShowBorders(platform::PdfFile& file, const platform::PdfBox& cell,
                            const ObjectFormat& format);

    double width = 0, marginAbove = usualMarginAbove;  // and as much below
    std::unique_ptr<platform::PdfText> heading, value;

private:
    platform::PdfFile* file;
    const ExportTable* table;
    std::size_t column;
    const ObjectFormat* format;
    std::optional<platform::PdfColour> fill;
    double roomForWords = 0;  // in letters' heights, where the longest words don't fit; else 0
    int nextLine = 0;         // 0 behind the first piece: nothing is left
    bool isShown = false, hasUprightName = false;
};

}  // namespace reporting
