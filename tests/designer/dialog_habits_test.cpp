/*
 * Stores a text that gives no usable place for a dialog and checks that the dialog still opens at
 * least as high as its contents ask for.
 */
#include <QVBoxLayout>

#include "designeragent/windows/designer_dialog.h"
#include "reporting/application/settings.h"
#include "tests/designer/plinth_test.h"

namespace {

struct HighList : QWidget {
    QSize sizeHint() const override { return {300, 650}; }
};

struct HighDialog : DesignerDialog {
    HighDialog() : DesignerDialog(nullptr, "High") { (new QVBoxLayout(this))->addWidget(new HighList); }
};

}  // namespace

using DialogHabitsTest = PlinthTest;

TEST_F(DialogHabitsTest, ADialogIsAsHighAsItsContentsWhereItHasNoUsablePlace) {
    for (const char* place : {"", "from another screen"}) {
        reporting::Settings places("designer windows");
        // The key is the title that HighDialog hands to its base class; a text under another key
        // would not concern this dialog.
        places.Set("High", place);
        ASSERT_FALSE(places.Save());
        HighDialog dialog;
        dialog.show();
        EXPECT_GE(dialog.height(), 650) << place;
    }
}
