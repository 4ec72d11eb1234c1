#pragma once

#include <cstdint>
#include <functional>
#include <string>

enum class PrintStyle : std::uint8_t {
    plain = 0,
    bold = 1,
    title = 7
};  // titles: bold, italic and underlined

// A text on its way to a page. Line ends inside it begin new lines at the same place.
struct PrintText {
    std::string text;
    int indent = 0;  // steps from the left margin
    PrintStyle style = PrintStyle::plain;
    int size = 12;
    bool endsLine = true;  // false: the next text stands beside it, as a value beside its label
    int linesBelow = 0;    // how many of the next lines have to be on the same page
};

// Takes a description line by line, to show it on pages or as a text.
class PrintLines {
public:
    virtual ~PrintLines() = default;

    virtual void AddText(const PrintText& text) = 0;
    virtual void AddBlankLine() = 0;
    // A frame around the lines between the two calls.
    virtual void OpenBox(int /*indent*/) {}
    virtual void CloseBox() {}
    virtual void AddSeparator(int /*indent*/) {}
    // Keeps the lines that "add" writes on one page if they fit there. It may be called twice.
    virtual void KeepTogether(const std::function<void()>& add) { add(); }
};
