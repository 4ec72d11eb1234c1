#pragma once

#include "editor/text/text_lines.h"

// The part of a text that a window shows. Partly visible rows count, partly visible columns don't.
struct TextViewport {
    std::size_t firstLine = 0;
    std::size_t firstColumn = 0;
    std::size_t rows = 1;
    std::size_t columns = 1;
    bool hasPartialRow = false;

    void Resize(double width, int height, double characterWidth, int lineHeight);
    std::size_t LargestFirstLine(const TextLines& lines) const;
    std::size_t LargestFirstColumn(const TextLines& lines) const;
    void ScrollTo(const TextLines& lines, std::size_t line, std::size_t column);
    bool ShowsLine(std::size_t line) const { return line >= firstLine && line - firstLine < rows; }
    bool Shows(const TextLines& lines, TextPosition caret) const;
    void BringIntoView(const TextLines& lines, TextPosition caret);
    void BringLineIntoView(const TextLines& lines, std::size_t line);
    void BringSurroundingsIntoView(const TextLines& lines, std::size_t line);  // with some lines around it
};

enum class CaretMove {
    up,
    down,
    pageUp,
    pageDown,
    lineStart,
    lineEnd,
    textStart,
    textEnd,
    left,
    right,
    previousWord,
    nextWord
};

// The position to which a key moves the caret. Page Up and Page Down also scroll.
TextPosition movedCaret(const TextLines& lines, TextViewport& viewport, TextPosition caret, CaretMove move);
