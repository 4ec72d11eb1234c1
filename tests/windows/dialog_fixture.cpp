/*
 * Implements the fixture that drives dialogs through the function table of the window library.
 * Open fills in an ORX_DIALOG, opens and shows it, and waits until it is active; its number then
 * stands for the dialog in the calls that follow. Reports handles events and turns the reports of
 * that dialog into text that tests can compare.
 */
#include "windows/dialog_fixture.h"

#include <QTest>
#include <algorithm>

#include "windows/window_numbers.h"

// Goes through every number that was opened, even those that a test has closed itself.
DialogTest::~DialogTest() {
    for (ORX_WINDOW dialog : opened) windows.close(dialog);
}

QDialog& DialogTest::Open(std::vector<ORX_CONTROL> controls, int width, int height, ORX_WINDOW owner) {
    ORX_DIALOG dialog{};
    dialog.owner = owner;
    dialog.x = dialog.y = ORX_CENTRED;
    dialog.width = static_cast<int16_t>(width);
    dialog.height = static_cast<int16_t>(height);
    dialog.title = "Test";
    dialog.missingPicture = "missing picture";
    dialog.controlCount = static_cast<uint16_t>(controls.size());
    dialog.controls = controls.data();
    EXPECT_EQ(windows.open(&dialog, &number), 0);
    opened.push_back(number);
    // Used for its side effect: it tries the controls in order and stops at the first that takes
    // the focus. A label refuses, so the text box after it gets its turn.
    std::find_if(controls.begin(), controls.end(),
                 [&](const ORX_CONTROL& first) { return windows.setFocus(number, first.id); });
    windows.show(number);
    // The cast throws if the number belongs to no QDialog, which ends the test at once.
    auto& made = dynamic_cast<QDialog&>(*windowWithNumber(number));
    EXPECT_TRUE(QTest::qWaitForWindowActive(&made));
    return made;
}

std::string DialogTest::Reports() {
    // Indexed by the kind of a report, so the order must match the ORX_REPORT constants.
    static constexpr const char* kinds[] = {"", "clicked", "return", "selected", "focus", "mouse", "closed"};
    std::string text;
    bool anyCame = true;
    // Taking a report can let further events through, so this goes on until a round brings neither
    // events nor reports.
    while (anyCame) {
        anyCame = windows.handleEvents(0);
        ORX_REPORT report;
        while (windows.takeReport(number, &report)) {
            anyCame = true;
            text += (text.empty() ? "" : ", ") + std::string(kinds[report.kind]) + " " +
                    std::to_string(report.control) + " = " + std::to_string(report.value);
            if (report.text) text += " (" + std::string(report.text) + ")";
        }
    }
    return text;
}

ORX_CONTROL control(uint16_t kind, uint16_t id, QRect place, const char* text, uint16_t flags) {
    ORX_CONTROL made{};
    made.kind = kind;
    made.id = id;
    made.x = static_cast<int16_t>(place.x());
    made.y = static_cast<int16_t>(place.y());
    made.width = static_cast<int16_t>(place.width());
    made.height = static_cast<int16_t>(place.height());
    made.flags = flags;
    made.text = text;
    return made;
}

ORX_CONTROL listControl(uint16_t kind, uint16_t id, QRect place, int16_t value, uint16_t flags) {
    ORX_CONTROL made = control(kind, id, place, "", flags);
    // Zero bytes separate the items, and the end of the literal closes the last one; itemCount
    // says where to stop.
    made.items = "one\0two\0three";
    made.itemCount = 3;
    made.value = value;
    return made;
}
