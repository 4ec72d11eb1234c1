#include "editor/dialog_editor/dialog_window.h"

#include <QAction>
#include <QApplication>
#include <QLineEdit>
#include <QTest>
#include <QTimer>

#include "editor/dialog_editor/dialog_canvas.h"
#include "windows_tools/find_control.h"
#include "windows_tools/keys.h"
#include "windows_tools/window_check.h"
#include "windows_tools/window_test.h"

namespace {

constexpr const char* written =
    "Begin Dialog A 100, 60, \"Order\"\r\n"
    "' a comment\r\n"
    "OKButton 10, 20, 42, 14\r\n"
    "Text 10, 40, wide, 8, \"Hello\"\r\n"
    "End Dialog\r\n";

class DialogWindowTest : public WindowTest {
protected:
    DialogWindowTest() {
        window.Open(written);
        window.send = [this](const std::string& text) {
            sent = text;
            return true;
        };
        window.show();
        EXPECT_TRUE(QTest::qWaitForWindowActive(&window));
        canvas.setFocus();
    }
    std::vector<DialogLine> Lines() {  // as the macro gets them
        window.Update();
        return DialogBlock(sent).Lines();
    }
    std::string Line(std::size_t number) { return Lines().at(number).Source(); }

    DialogWindow window;
    DialogCanvas& canvas = *window.findChild<DialogCanvas*>();
    std::string sent;
};

TEST_F(DialogWindowTest, KeysMoveSizeAndUndo) {
    pressKeys("Tab Right Ctrl+Down Shift+Left");
    EXPECT_EQ(Line(2), "OKButton 11, 28, 41, 14\r\n");
    pressKeys("Ctrl+Z Ctrl+Z");
    EXPECT_EQ(Line(2), "OKButton 11, 20, 42, 14\r\n");
    pressKeys("Ctrl+Y Ctrl+S");
    EXPECT_NE(sent.find("OKButton 11, 28, 42, 14\r\n"), std::string::npos) << sent;
    EXPECT_TRUE(window.IsSent());
    pressKeys("Tab Right");
    EXPECT_EQ(Line(3), "Text 11, 40, wide, 8, \"Hello\"\r\n");
    pressKeys("Shift+Right");  // an expression stays
    EXPECT_EQ(Line(3), "Text 11, 40, wide, 8, \"Hello\"\r\n");
    pressKeys("Del");
    EXPECT_EQ(Lines().size(), 4u);
}

TEST_F(DialogWindowTest, TheMouseMovesAControl) {
    pressKeys("Tab");
    QPoint middle = canvas.PixelsOf({10, 20, 42, 14}).center();
    QTest::mousePress(&canvas, Qt::LeftButton, {}, middle);
    QTest::mouseMove(&canvas, middle + QPoint(40, 0));
    QTest::mouseRelease(&canvas, Qt::LeftButton, {}, middle + QPoint(40, 0));
    EXPECT_GT(Lines()[2].Number(Measure::x), 10);
    EXPECT_EQ(Lines()[2].Number(Measure::y), 20);
    EXPECT_EQ(Lines()[2].Number(Measure::width), 42);
}

TEST_F(DialogWindowTest, PropertiesChangeTheChosenControl) {
    pressKeys("Tab Tab");
    auto& text = findControl<QLineEdit>(window, "text");
    text.setFocus();
    text.setText("&Name:");
    pressKeys("Return");
    EXPECT_EQ(Line(3), "Text 10, 40, wide, 8, \"&Name:\"\r\n");
    EXPECT_FALSE(findControl<QWidget>(window, "width").isEnabled());
}

TEST_F(DialogWindowTest, ClosingAsksAboutATextThatIsStillBeingTyped) {
    auto& text = findControl<QLineEdit>(window, "text");
    text.setFocus();
    text.insert(QChar(0x3a9));  // no macro can hold it
    pressKeys("Return");
    EXPECT_EQ(text.text(), "Order");
    text.selectAll();
    typeText("New");
    QTimer::singleShot(0, [&] {
        QWidget* question = QApplication::activeModalWidget();
        ASSERT_TRUE(question && waitForFocusIn(*question));
        pressKeys("Alt+U");
    });
    EXPECT_TRUE(window.close());
    EXPECT_NE(sent.find("\"New\""), std::string::npos) << sent;
}

TEST_F(DialogWindowTest, HasNoFaults) {
    EXPECT_EQ(faultsOf(window), "");
    pressKeys("Ctrl+S");
}

}  // namespace
