#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <ostream>
#include <string>
#include <string_view>

// PDF files with texts in any script, which Pango lays out and Cairo writes. Lengths are in points, from the
// upper left corner of the page.
namespace platform {

struct PdfColour {
    std::uint8_t red = 0, green = 0, blue = 0;

    auto operator<=>(const PdfColour&) const = default;
};

enum class PdfAlignment { left, centre, right, justified };

struct PdfTextStyle {
    std::string font = "Arial";  // one family alone: fontconfig finds a similar one where it is missing
    double size = 10;
    bool isBold = false, isItalic = false, isUnderlined = false, isStruckOut = false;
    PdfColour colour = {};
    PdfAlignment alignment = PdfAlignment::left;
};

struct PdfPen {
    double width = 0.5;
    double dash = 0;  // length of dashes and gaps; 0: a solid line
    PdfColour colour = {};

    auto operator<=>(const PdfPen&) const = default;
};

// Measures and shows texts of one style, one after another.
class PdfText {
public:
    virtual ~PdfText() = default;
    virtual double WidthOf(std::string_view text) = 0;  // without wrapping
    // Wraps the text at spaces, and within words that are longer than a line. Returns the number of lines.
    virtual std::size_t Set(std::string_view text, double width) = 0;
    virtual double LineHeight() const = 0;
    virtual void ShowLine(std::size_t line, double left, double top) = 0;
    virtual bool HasMissingGlyphs() const = 0;  // no installed font has some of the characters
};

class PdfFile {
public:
    // The texts have to be destroyed before the file.
    static std::unique_ptr<PdfFile> Create(std::ostream& output, const std::string& title);
    virtual ~PdfFile() = default;

    virtual void BeginPage(double width, double height) = 0;
    virtual void EndPage() = 0;
    virtual void Finish() = 0;  // throws a runtime_error when the file is incomplete

    virtual std::unique_ptr<PdfText> MakeText(const PdfTextStyle& style) = 0;
    virtual void Fill(double left, double top, double width, double height, PdfColour colour) = 0;
    // Lines are drawn over everything else on the page.
    virtual void DrawLine(double fromX, double fromY, double toX, double toY, const PdfPen& pen) = 0;
};

}  // namespace platform
