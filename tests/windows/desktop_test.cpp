/*
 * Tests macroDesktop against the clipboard and the windows of a running Qt application. Text goes
 * in on one side and is read on the other, which shows how letters and line ends are converted.
 * Windows are activated by their titles, and the last test imitates a Wayland session to see a
 * failed search become an exception.
 */
#include "windows/desktop.h"

#include <unistd.h>
#include <QApplication>
#include <QClipboard>
#include <QDialog>
#include <QImage>
#include <QTest>
#include <stdexcept>

#include "platform/conversations/socket_folder.h"
#include "temporary_folder.h"
#include "windows/library.h"
#include "windows_tools/window_test.h"

namespace {

class DesktopTest : public WindowTest {
protected:
    // Builds the string from the returned length, not up to a terminator. The buffer of 100 also
    // bounds what can come back.
    static std::string ClipboardText() {
        char text[100];
        const uint16_t length = macroDesktop.getClipboardText(nullptr, text, sizeof text);
        return {text, length};
    }
    static constexpr int16_t text = 1;
    static constexpr int16_t picture = 2;
};

TEST_F(DesktopTest, SharesTheClipboardWithOtherPrograms) {
    // Macros have one byte for each letter, here E9 for é, while other programs get Unicode and
    // plain line feeds. Read back by a macro, the text still has its own mixture of line ends.
    macroDesktop.setClipboardText(nullptr, "caf\xe9\r\ntwo\nthree");
    EXPECT_EQ(ClipboardText(), "caf\xe9\r\ntwo\nthree");
    EXPECT_EQ(QApplication::clipboard()->text(), QString::fromUtf8("café\ntwo\nthree"));
    EXPECT_TRUE(macroDesktop.hasClipboardFormat(nullptr, text));
    EXPECT_FALSE(macroDesktop.hasClipboardFormat(nullptr, picture));

    QApplication::clipboard()->setText("one\ntwo");
    // Text of other programs gets the line ends of macros.
    EXPECT_EQ(ClipboardText(), "one\r\ntwo");
    QApplication::clipboard()->setText(QString(200, 'x'));
    // 200 letters are cut to 99, which leaves one of the 100 bytes free.
    EXPECT_EQ(ClipboardText(), std::string(99, 'x'));

    QApplication::clipboard()->setImage(QImage(2, 2, QImage::Format_RGB32));
    EXPECT_TRUE(macroDesktop.hasClipboardFormat(nullptr, picture));
    EXPECT_TRUE(macroDesktop.clearClipboard(nullptr));
    EXPECT_FALSE(macroDesktop.hasClipboardFormat(nullptr, picture));
}

TEST_F(DesktopTest, ActivatesTheDialogThatAWindowWaitsFor) {
    QWidget owner;
    owner.setWindowTitle("Owner");
    owner.show();
    QDialog dialog(&owner);
    dialog.setWindowModality(Qt::WindowModal);
    dialog.show();
    QWidget other;
    other.show();
    // Another window has to be in front first, or the dialog could be active without any help.
    other.activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&other));
    // A part of the title is not enough, but upper and lower case don't matter.
    EXPECT_FALSE(macroDesktop.activate(nullptr, "Own"));
    EXPECT_TRUE(macroDesktop.activate(nullptr, "owner"));
    EXPECT_TRUE(QTest::qWaitForWindowActive(&dialog));
}

TEST_F(DesktopTest, NamesWaylandAsTheReason) {
    const TemporaryFolder folder;
    // Without the Wayland variables the same search just returns false.
    EXPECT_FALSE(macroDesktop.activate(nullptr, "Nobody"));
    const QByteArray runtimeFolder = qgetenv("XDG_RUNTIME_DIR");
    qputenv("XDG_RUNTIME_DIR", QByteArray::fromStdString(folder.Path("")));
    qputenv("WAYLAND_DISPLAY", "wayland-0");
    // The socket lies where the two variables point, and something listens at it, as in a real
    // session.
    const int socket = platform::listenAtSocket(folder.Path("wayland-0"));
    EXPECT_THROW(macroDesktop.activate(nullptr, "Nobody"), std::runtime_error);
    const ORX_KEY key{};
    EXPECT_THROW(OrxWindowLibrary()->windows->playKeys(&key, 1, [] { return int16_t{0}; }),
                 std::runtime_error);
    // The environment belongs to the whole process, so later tests would see these changes too.
    close(socket);
    qunsetenv("WAYLAND_DISPLAY");
    qputenv("XDG_RUNTIME_DIR", runtimeFolder);
}

}  // namespace
