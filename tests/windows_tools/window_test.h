#pragma once

#include <gtest/gtest.h>

// A test of windows. There is one QApplication for all tests of a program, offscreen unless QT_QPA_PLATFORM
// says otherwise.
class WindowTest : public testing::Test {
protected:
    WindowTest();
};
