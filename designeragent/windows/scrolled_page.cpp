/*
 * Puts the contents of a finished page into a scroll area that then fills the page.
 */
#include "designeragent/windows/scrolled_page.h"

#include <QScrollBar>
#include <QVBoxLayout>

ScrolledPage::ScrolledPage(QWidget& page) {
    auto* content = new QWidget;
    // Takes the layout and its widgets away from the page, which must have one by now. Only then
    // can the page accept the new layout below.
    content->setLayout(page.layout());
    setWidget(content);
    setWidgetResizable(true);
    setFrameShape(NoFrame);
    setFocusPolicy(Qt::NoFocus);
    // The page has the colour of its tab.
    content->setAutoFillBackground(false);
    viewport()->setAutoFillBackground(false);
    auto* layout = new QVBoxLayout(&page);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(this);
}

QSize ScrolledPage::minimumSizeHint() const {
    constexpr int fewestLines = 8;
    // Wide enough to need no sideways scrolling, but only eight lines high: 128 pixels at a line
    // spacing of 16.
    return {widget()->minimumSizeHint().width() + verticalScrollBar()->sizeHint().width(),
            fewestLines * fontMetrics().lineSpacing()};
}
