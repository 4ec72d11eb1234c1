#pragma once

#include <QDialog>
#include <string>
#include <vector>

#include "windows/library.h"
#include "windows_tools/window_test.h"

// Opens dialogs as the engine does, and takes their reports.
class DialogTest : public WindowTest {
protected:
    ~DialogTest() override;

    // The first control that can have the focus has it. Width and height count as in macros; the title is
    // "Test".
    QDialog& Open(std::vector<ORX_CONTROL> controls, int width = 180, int height = 120, ORX_WINDOW owner = 0);

    // Handles events until there are none, and says what was reported: "clicked 11 = 1, focus 12 = 0 (text)".
    std::string Reports();

    const ORX_WINDOWS& windows = *OrxWindowLibrary()->windows;
    ORX_WINDOW number = 0;  // of the dialog that was opened last

private:
    std::vector<ORX_WINDOW> opened;
};

ORX_CONTROL control(uint16_t kind, uint16_t id, QRect place, const char* text = "", uint16_t flags = 0);
ORX_CONTROL listControl(uint16_t kind, uint16_t id, QRect place, int16_t value = -1, uint16_t flags = 0);
