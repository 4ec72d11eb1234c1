/*
 * Paints with DesignerStyle straight into small images, without a widget, and judges the result by
 * its pixels. One test measures how light a check box is on a dark background. The other compares
 * whole pictures of a name, painted both as a list item and as plain text.
 */
#include "designer/designer_style.h"

#include <QPainter>
#include <QStyleOption>

#include "tests/windows_tools/window_test.h"

class DesignerStyleTest : public WindowTest {};

TEST_F(DesignerStyleTest, ShowsCheckBoxesInDarkLists) {
    QPalette dark(QColor(60, 63, 65));
    dark.setColor(QPalette::Base, QColor(34, 35, 37));
    dark.setColor(QPalette::Text, Qt::white);
    QStyleOptionViewItem item;
    item.rect = {0, 0, 16, 16};
    item.palette = dark;
    item.state = QStyle::State_Enabled | QStyle::State_Off;
    QImage picture(16, 16, QImage::Format_RGB32);
    picture.fill(dark.color(QPalette::Base));
    QPainter painter(&picture);
    DesignerStyle("fusion").drawPrimitive(QStyle::PE_IndicatorItemViewItemCheck, &item, &painter, nullptr);
    painter.end();
    int brightest = 0;
    // Row 8 runs through the middle of the box and so crosses its sides. The background has a
    // lightness of about 35, so only the indicator can bring the maximum above 100.
    for (int x = 0; x < 16; x++) brightest = std::max(brightest, picture.pixelColor(x, 8).lightness());
    EXPECT_GT(brightest, 100);
}

TEST_F(DesignerStyleTest, ShowsNamesInOneDirection) {
    auto pictureOf = [](const QString& name, bool isInList) {
        QImage picture(200, 40, QImage::Format_RGB32);
        picture.fill(Qt::white);
        QPainter painter(&picture);
        const DesignerStyle style("fusion");
        QStyleOptionViewItem item;
        item.rect = picture.rect();
        item.features = QStyleOptionViewItem::HasDisplay;
        item.text = name;
        isInList ? style.drawControl(QStyle::CE_ItemViewItem, &item, &painter, nullptr)
                 : style.drawItemText(&painter, item.rect, 0, item.palette, true, name, QPalette::Text);
        return picture;
    };
    for (bool isInList : {true, false}) {
        // U+202E reverses what follows it, so that "fdp.exe" would read as "exe.pdf". The picture
        // must equal that of the name without this character. The next comparison shows that other
        // letters do give another picture, which would fail if nothing were painted.
        EXPECT_EQ(pictureOf("Order\u202efdp.exe", isInList), pictureOf("Orderfdp.exe", isInList));
        EXPECT_NE(pictureOf("Orderexe.pdf", isInList), pictureOf("Orderfdp.exe", isInList));
    }
}
