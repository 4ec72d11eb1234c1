#pragma once

#include <cstdint>
#include <memory>
#include <ostream>
#include <string>
#include <string_view>

// PDF files with texts of any script. Pango and Cairo, which write them, are loaded with the first file, so
// that programs also start where they are missing. Lengths are in points, from the upper left corner of a
// page.
namespace platform {

struct PdfColour {
    std::uint8_t red = 0, green = 0, blue = 0;

    bool operator==(const PdfColour&) const = default;
};

enum class PdfAlignment { left, centre, right, justified };

struct PdfTextStyle {
    std::string font = "Arial";  // or what is like it; a second name here would win over that
    double size = 10;
    bool isBold = false, isItalic = false, isUnderlined = false, isStruckOut = false;
    PdfColour colour = {};
    PdfAlignment alignment = PdfAlignment::left;
};

struct PdfBox {
    double left = 0, top = 0, width = 0, height = 0;
};

// A place for one text after another of the same style.
class PdfText {
public:
    virtual ~PdfText() = default;
    virtual void Wrap(double width) = 0;  // at words; before this, only line ends begin new lines
    virtual void Set(std::string_view text) = 0;
    virtual double Width() const = 0;
    virtual double Height(int firstLine = 0) const = 0;  // of this line and those below
    virtual bool HasUnknownLetters() const = 0;          // no font of this machine has them

    // Shows the lines from the given one on for which there is room, but at least that one. Gives the next
    // one that is left, or 0.
    virtual int Show(double left, double top, double height, int firstLine = 0) = 0;

    // All of its lines, which begin at this bottom and go upwards, side by side.
    virtual void ShowUpright(double left, double bottom) = 0;
};

class PdfFile {
public:
    // Null: the libraries aren't there. All texts end before the file does.
    static std::unique_ptr<PdfFile> Create(std::ostream& output, const std::string& title);
    virtual ~PdfFile() = default;

    // All that is shown on the page is made larger or smaller by the zoom.
    virtual void BeginPage(double width, double height, double zoom) = 0;
    virtual void EndPage() = 0;
    virtual void Finish() = 0;  // throws a runtime_error when not all of the file could be written

    virtual std::unique_ptr<PdfText> MakeText(const PdfTextStyle& style) = 0;
    virtual void Fill(const PdfBox& box, PdfColour colour) = 0;
    // From one point to another on its right or below it; dashes of the given length, or 0 for a whole line.
    // Lines lie above all else on the page.
    virtual void DrawLine(double fromX, double fromY, double toX, double toY, double width, PdfColour colour,
                          double dash = 0) = 0;
};

}  // namespace platform
