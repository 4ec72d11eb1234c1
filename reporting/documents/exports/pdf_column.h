#pragma once

#include <memory>
#include <optional>

#include "platform/pdf/pdf_file.h"
#include "reporting/documents/exports/export_table.h"

namespace reporting {

// A column of a table on pages. It shows one value after another, each in one or more pieces.
class PdfColumn {
public:
    static constexpr double padding = 4;

    PdfColumn(platform::PdfFile& pdf, const ExportTable& shown, std::size_t place);

    bool MayWrap() const { return table->columns[column]->Type() == ValueType::text; }
    double LeastWidth() const;      // with which the values can be read
    void Narrow(double mostWidth);  // texts wrap from now on

    void Take(std::size_t row);
    double HeightLeft() const;                // what the rest of the value needs
    bool Show(const platform::PdfBox& cell);  // false: some of the value is left

    static void ShowBorders(platform::PdfFile& file, const platform::PdfBox& cell,
                            const ObjectFormat& format);

    double width = 0;  // as all values need, and then as there is room
    std::unique_ptr<platform::PdfText> heading, value;

private:
    double ValueWidth() const;
    void TakeWidth(double newWidth);

    platform::PdfFile* file;
    const ExportTable* table;
    std::size_t column;
    const ObjectFormat* format;
    std::optional<platform::PdfColour> fill;
    int nextLine = 0;  // 0 behind the first piece: nothing is left
    bool isShown = false;
};

}  // namespace reporting
