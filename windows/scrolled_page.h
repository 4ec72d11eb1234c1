#pragma once

#include <QScrollArea>

// Lets a page of a dialog scroll where the screen is lower than the page. It asks for no more than the page
// needs, so there are no scroll bars elsewhere.
class ScrolledPage : public QScrollArea {
    Q_OBJECT

public:
    explicit ScrolledPage(QWidget& page);  // takes its contents, and fills it

    QSize sizeHint() const override { return widget()->sizeHint(); }
    QSize minimumSizeHint() const override;

protected:
    bool event(QEvent* event) override;
};
