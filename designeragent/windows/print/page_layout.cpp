/*
 * Converts between Qt's page layouts and PageSetup, which holds lengths as whole units, a fixed
 * number to the point. The page setup of a universe is read from the text in its definition, with
 * a portrait default built by the same conversion.
 */
#include "designeragent/windows/print/page_layout.h"

#include <QLocale>
#include <QRectF>
#include <algorithm>
#include <cmath>

PageSetup pageSetupFrom(const QPageLayout& layout) {
    // Rounds to the nearest unit, as a plain cast would lose a unit whenever the product falls
    // just below a whole number.
    auto units = [](double points) { return int(std::lround(points * PageSetup::unitsPerPoint)); };
    QRectF page = layout.fullRect(QPageLayout::Point);
    QMarginsF margins = layout.margins(QPageLayout::Point);
    return {units(page.width()),  units(page.height()),   units(margins.left()),
            units(margins.top()), units(margins.right()), units(margins.bottom())};
}

QPageLayout pageLayoutOf(const PageSetup& setup) {
    auto points = [](int units) { return double(units) / PageSetup::unitsPerPoint; };
    bool isWide = setup.width > setup.height;
    // QPageSize describes the upright sheet, and the orientation turns it. A setup of 842 by 595
    // points becomes a size of 595 by 842 with Landscape.
    QSizeF size(points(std::min(setup.width, setup.height)), points(std::max(setup.width, setup.height)));
    QMarginsF margins(points(setup.left), points(setup.top), points(setup.right), points(setup.bottom));
    return {QPageSize(size, QPageSize::Point), isWide ? QPageLayout::Landscape : QPageLayout::Portrait,
            margins, QPageLayout::Point};
}

PageSetup pageSetupOf(const reporting::Universe& universe) {
    bool usesLetter = QLocale().measurementSystem() == QLocale::ImperialUSSystem;
    QPageSize size(usesLetter ? QPageSize::Letter : QPageSize::A4);
    // 42.5 points are about 15 mm.
    PageSetup usual = pageSetupFrom({size, QPageLayout::Portrait, QMarginsF(42.5, 42.5, 42.5, 42.5)});
    return PageSetup::FromText(universe.Definition().pageSetup, usual);
}
