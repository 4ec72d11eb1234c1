/*
 * Keeps what Show was last given and paints it as one cell whenever Qt asks; until the first Show,
 * that is a default format without text.
 */
#pragma once

#include <QWidget>

#include "reporting/universe/object_format.h"

// A sample cell of a report.
class FormatPreview : public QWidget {
    Q_OBJECT

public:
    void Show(const reporting::ObjectFormat& shownFormat, const QString& shownText, bool isShownNumber);
    QSize sizeHint() const override { return {320, 64}; }
    QSize minimumSizeHint() const override { return {160, 48}; }

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    QFont CellFont() const;
    int Alignment() const;

    reporting::ObjectFormat format;
    QString text;
    bool isNumber = false;
};
