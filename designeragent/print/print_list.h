#pragma once

#include <cstddef>
#include <string>
#include <vector>

#include "designeragent/print/print_lines.h"

struct PrintFont {
    PrintStyle style = PrintStyle::plain;
    int size = 10;
};

// The size of a text on paper, in 1/1440 inch.
class PrintMeasure {
public:
    virtual ~PrintMeasure() = default;

    virtual int WidthOf(const std::string& text, PrintFont font) const = 0;
    virtual int HeightOf(PrintFont font) const = 0;
};

struct PrintItem {
    enum class Kind : std::uint8_t { text, frame, rule };

    Kind kind;
    int left, top, right, bottom;  // from the upper left corner of its page
    std::string text;
    PrintFont font;
};

// Lays a description out on pages. Texts that are too wide go on in the next line, if possible with a word.
class PrintList : public PrintLines {
public:
    PrintList(const PrintMeasure& textMeasure, int widthOfPages, int heightOfPages)
        : measure(textMeasure), pageWidth(widthOfPages), pageHeight(heightOfPages), pages(1) {}

    void AddText(const PrintText& text) override;
    void AddBlankLine() override;
    void OpenBox(int indent) override;
    void CloseBox() override;
    void AddSeparator(int indent) override;
    void KeepTogether(const std::function<void()>& add) override;

    bool IsEmpty() const { return pages.size() == 1 && pages[0].empty(); }
    const std::vector<std::vector<PrintItem>>& Pages() const { return pages; }

private:
    void AddLine(const std::string& line, int left, PrintFont font);
    void Place(const std::string& text, int left, PrintFont font);
    // Moves down to a line of this height, which begins a new page if this one has no room.
    void Advance(int height, int roomBelow = 0);
    void FrameBox();

    const PrintMeasure& measure;
    int pageWidth, pageHeight;
    std::vector<std::vector<PrintItem>> pages;
    int lineTop = 0, lineBottom = 0, lineRight = 0;
    bool beginsLine = true;
    int linesBelow = 0;            // that stay with the text
    int boxLeft = -1, boxTop = 0;  // -1: none is open
};
