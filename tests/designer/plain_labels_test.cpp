/*
 * Checks that labels show names literally, that long names don't push a window past the screen's
 * width, and that check boxes stand out in dark lists. The fixture's PlainLabels object lives
 * through each test and is never handed a window, so it has to reach labels in message boxes and
 * ordinary windows by itself.
 */
#include "designer/plain_labels.h"

#include <QApplication>
#include <QLabel>
#include <QMessageBox>
#include <QPainter>
#include <QScreen>
#include <QStyleOption>
#include <QVBoxLayout>

#include "designer/designer_style.h"
#include "tests/windows_tools/window_test.h"

class PlainLabelsTest : public WindowTest {
protected:
    PlainLabels labels;
};

TEST_F(PlainLabelsTest, ShowNamesAsTheyAre) {
    const QString name = "<b>Sales</b>";
    QMessageBox question(QMessageBox::Question, "Plinth", "Delete " + name + "?");
    question.show();
    auto& text = *question.findChild<QLabel*>("qt_msgbox_label");
    EXPECT_EQ(text.textFormat(), Qt::PlainText);
    EXPECT_EQ(text.text(), "Delete " + name + "?");
}

TEST_F(PlainLabelsTest, LeaveWindowsNarrowerThanTheirScreen) {
    // Without a space there is no gap between words at which these 3000 letters could wrap.
    const QString name(3000, 'n');
    QMessageBox question(QMessageBox::Question, "Plinth", "Delete " + name + "?");
    question.show();
    int widest = question.screen()->availableSize().width();
    EXPECT_LE(question.width(), widest);

    QWidget window;
    auto* label = new QLabel("None");
    (new QVBoxLayout(&window))->addWidget(label);
    window.show();
    // The text grows after the window is shown, so the layout needs a round of events before the
    // width counts.
    label->setText(name);
    QCoreApplication::processEvents();
    EXPECT_LE(window.width(), widest);
}

TEST_F(PlainLabelsTest, CheckBoxesAreSeenInDarkLists) {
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
    // Row 8 crosses the middle of the picture. The background has a lightness of about 35, so only
    // a drawn box can exceed 100.
    for (int x = 0; x < 16; x++) brightest = std::max(brightest, picture.pixelColor(x, 8).lightness());
    EXPECT_GT(brightest, 100);
}
