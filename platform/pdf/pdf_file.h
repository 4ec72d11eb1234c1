#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <ostream>
#include <string>
#include <string_view>

// PDF files with texts of any script, which Pango lays out and Cairo writes. Lengths are in points, from the
// upper left corner of a page.
namespace platform {

struct PdfColour {
    std::uint8_t red = 0, green = 0, blue = 0;

    auto operator<=>(const PdfColour&) const = default;
};

enum class PdfAlignment { left, centre, right, justified };

struct PdfTextStyle {
    std::string font = "Arial";  // or what is like it; a second name here would win over that
    double size = 10;
    bool isBold = false, isItalic = false, isUnderlined = false, isStruckOut = false;
    PdfColour colour = {};
    PdfAlignment alignment = PdfAlignment::left;
};

struct PdfPen {
    double width = 0.5, dash = 0;  // 0: a whole line
    PdfColour colour = {};

    auto operator<=>(const PdfPen&) const = default;
};

// A place for one text after another of the same style.
class PdfText {
public:
    virtual ~PdfText() = default;
    virtual double WidthOf(std::string_view text) = 0;  // on one line
    // Lines end at blanks, and where a word has no room. Gives their number.
    virtual std::size_t Set(std::string_view text, double width) = 0;
    virtual double LineHeight() const = 0;
    virtual void ShowLine(std::size_t line, double left, double top) = 0;
    virtual bool HasUnknownLetters() const = 0;  // no font of this machine has them
};

class PdfFile {
public:
    // All texts end before the file does.
    static std::unique_ptr<PdfFile> Create(std::ostream& output, const std::string& title);
    virtual ~PdfFile() = default;

    virtual void BeginPage(double width, double height) = 0;
    virtual void EndPage() = 0;
    virtual void Finish() = 0;  // throws a runtime_error when not all of the file could be written

    virtual std::unique_ptr<PdfText> MakeText(const PdfTextStyle& style) = 0;
    virtual void Fill(double left, double top, double width, double height, PdfColour colour) = 0;
    // Lies above all else on the page.
    virtual void DrawLine(double fromX, double fromY, double toX, double toY, const PdfPen& pen) = 0;
};

}  // namespace platform
