#include "designeragent/print/page_setup.h"

#include <algorithm>
#include <sstream>

PageSetup PageSetup::FromText(const std::string& text, const PageSetup& usual) {
    PageSetup setup;
    std::istringstream numbers(text);
    numbers >> setup.width >> setup.height >> setup.left >> setup.top >> setup.right >> setup.bottom;
    constexpr int least = 1440, most = 1440 * 200;
    bool isUsable =
        numbers && std::min({setup.left, setup.top, setup.right, setup.bottom}) >= 0 &&
        std::max({setup.width, setup.height, setup.left, setup.top, setup.right, setup.bottom}) <= most &&
        setup.ContentWidth() >= least && setup.ContentHeight() >= least;
    return isUsable ? setup : usual;
}

std::string PageSetup::ToText() const {
    std::ostringstream text;
    text << width << ' ' << height << ' ' << left << ' ' << top << ' ' << right << ' ' << bottom;
    return text.str();
}

DrawingPages::DrawingPages(const PageSetup& paper, int drawingWidth, int drawingHeight)
    : pageWidth(paper.ContentWidth() / unitLength),
      pageHeight(paper.ContentHeight() / unitLength),
      across(std::max(1, (drawingWidth + pageWidth - 1) / pageWidth)),
      down(std::max(1, (drawingHeight + pageHeight - 1) / pageHeight)) {}
