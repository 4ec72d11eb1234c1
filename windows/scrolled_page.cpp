#include "windows/scrolled_page.h"

#include <QEvent>
#include <QScrollBar>
#include <QVBoxLayout>

ScrolledPage::ScrolledPage(QWidget& page) : QScrollArea(&page) {
    auto* content = new QWidget(this);  // in the same window, so that Tab goes the same way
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
    constexpr int lostByScaling = 1;  // where a pixel of the screen is more than one here
    return {widget()->minimumSizeHint().width() + verticalScrollBar()->sizeHint().width() + lostByScaling,
            fewestLines * fontMetrics().lineSpacing()};
}

bool ScrolledPage::event(QEvent* event) {
    if (event->type() == QEvent::LayoutRequest) updateGeometry();  // its contents need more or less room now
    return QScrollArea::event(event);
}
