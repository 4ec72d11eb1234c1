/*
 * Runs work that ends only when told to, presses keys in the modal window meanwhile, and checks
 * that runInBackground returns true after Return and Space but false after Esc.
 */
#include "windows/background_work.h"

#include <QApplication>
#include <QTest>
#include <QTimer>
#include <atomic>
#include <chrono>
#include <thread>

#include "windows_tools/keys.h"
#include "windows_tools/window_test.h"

class BackgroundWorkTest : public WindowTest {};

TEST_F(BackgroundWorkTest, IsStoppedOnPurposeAlone) {
    for (auto [keys, isStopped] : {std::pair("Return Space", false), {"Esc", true}}) {
        std::atomic<bool> mayEnd = false;
        // Set before runInBackground, which blocks this function; the timer fires while that call
        // handles events.
        QTimer::singleShot(1500, [&, keys = keys] {
            QWidget* window = QApplication::activeModalWidget();
            EXPECT_TRUE(window && QTest::qWaitForWindowActive(window));
            pressKeys(keys);
            QTest::qWait(300);  // a key presses its button as slowly as a finger
            // Comes after the keys, or the work could end before they had any effect.
            mayEnd = true;
        });
        auto work = [&] {
            while (!mayEnd) std::this_thread::sleep_for(std::chrono::milliseconds(10));
        };
        EXPECT_EQ(runInBackground("Waiting...", work, [] {}), !isStopped) << keys;
    }
}
