#pragma once

#include "dialogs/false_windows.h"
#include "macros/macros.h"

// Macros with windows that only the test sees.
class DialogMacros : public Macros {
protected:
    void SetUp() override {
        Macros::SetUp();
        FalseWindows::Begin();
        EXPECT_EQ(OrxSetWindows(instance, &FalseWindows::hooks, sizeof FalseWindows::hooks), 0);
    }
    void TearDown() override {
        Macros::TearDown();
        EXPECT_TRUE(FalseWindows::open.empty()) << "a window outlived its macro";
    }

    // Runs a dialog with its function, whose statements get the name, the action and the value as c, a and v.
    // `lines` are those of the dialog, `before` and `after` stand around the call of Dialog.
    std::string RunFunction(const std::string& lines, const std::string& function,
                            const std::string& before = "", const std::string& after = "") {
        Compile("main", "Function Watch(c As String, a As Integer, v As Long) As Integer\n" + function +
                            "\nEnd Function\nSub Main\nBegin Dialog T 200, 100, \"Test\", .Watch\n" + lines +
                            "\nEnd Dialog\nDim d As T\n" + before + "\nPrint \"=\" & Dialog(d);\n" + after +
                            "\nEnd Sub\n");
        return Run("main");
    }
};
