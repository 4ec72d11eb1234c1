/*
 * Tries the window checker from both sides. One test builds a dialog that has to pass at each font
 * size, the other a window with known faults whose report is compared word for word.
 */
#include "windows_tools/window_check.h"

#include <QDialog>
#include <QLabel>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QRadioButton>
#include <QTabWidget>
#include <QVBoxLayout>

#include "windows_tools/window_test.h"

namespace {

using WindowCheckTest = WindowTest;

TEST_F(WindowCheckTest, FindsNothingInASoundWindow) {
    const auto make = [] {
        auto window = std::make_unique<QDialog>();
        auto* layout = new QVBoxLayout(window.get());
        auto* label = new QLabel("&Name");
        auto* name = new QLineEdit;
        label->setBuddy(name);
        auto* tabs = new QTabWidget;
        tabs->addTab(new QPlainTextEdit, "&Text");
        tabs->addTab(new QPushButton("&Press me"), "&Button");
        // The marked letters have to differ across all pages: n, o, w, t, p and b. "T&wo" marks
        // the w because the tab "&Text" has the t.
        for (QWidget* widget :
             std::initializer_list<QWidget*>{label, name, new QRadioButton("&One"), new QRadioButton("T&wo"),
                                             tabs, new QPushButton("OK")})
            layout->addWidget(widget);
        return window;
    };
    EXPECT_EQ(faultsAtAllFontSizes(make), "");
}

TEST_F(WindowCheckTest, NamesEachFault) {
    QWidget window;
    window.resize(200, 100);
    const auto add = [&](const char* name, const char* caption, QRect place) {
        auto* button = new QPushButton(caption, &window);
        button->setObjectName(name);
        button->setGeometry(place);
        return button;
    };
    add("narrow", "This caption is too long", {0, 0, 60, 30});
    add("under", "&A", {70, 0, 60, 30});
    // "under" covers the columns 70 to 129 and this one begins at 120, so they share ten.
    add("over", "&A", {120, 0, 60, 30});
    // 80 + 30 = 110, ten more than the window is high.
    add("outside", "B", {0, 80, 60, 30});
    add("skipped", "C", {70, 40, 60, 30})->setFocusPolicy(Qt::ClickFocus);
    // The lines come sorted by their text, not in the order in which the buttons were added.
    EXPECT_EQ(faultsOf(window),
              "QPushButton narrow \"This caption is too long\": the text is cut\n"
              "QPushButton outside \"B\": reaches beyond QWidget  \"\"\n"
              "QPushButton over \"&A\": has the mnemonic of QPushButton under \"&A\"\n"
              "QPushButton over \"&A\": overlaps QPushButton under \"&A\"\n"
              "QPushButton skipped \"C\": is not reached with Tab\n");
}

}  // namespace
