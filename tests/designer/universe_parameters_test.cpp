#include <gtest/gtest.h>

#include <QCheckBox>
#include <QLineEdit>
#include <QSpinBox>
#include <QTabWidget>

#include "designeragent/windows/universe_parameters_dialog.h"
#include "tests/designer/plinth_test.h"
#include "tests/windows_tools/window_check.h"

using UniverseParametersTest = PlinthTest;

TEST_F(UniverseParametersTest, ChangeTogetherAtOk) {
    const mavik::Universe& present = Document().Universe();
    UniverseParametersDialog(*shop).accept();
    EXPECT_EQ(Document().UndoName(), "");  // nothing was changed

    UniverseParametersDialog dialog(*shop);
    dialog.show();
    auto* pages = dialog.findChild<QTabWidget*>();
    for (int page = 0; page < pages->count(); page++) {
        pages->setCurrentIndex(page);
        EXPECT_EQ(faultsOf(dialog), "") << page;
    }
    QLineEdit& name = *pages->widget(0)->findChildren<QLineEdit*>()[0];
    name.setText("  ");
    dialog.accept();
    EXPECT_EQ(answers->messages.size(), 1);
    name.setText(" Trade ");
    pages->widget(3)->findChildren<QCheckBox*>()[3]->setChecked(true);
    pages->widget(3)->findChildren<QSpinBox*>()[3]->setValue(5);
    dialog.accept();
    EXPECT_EQ(present.Definition().name, "Trade");
    EXPECT_EQ(present.Definition()[mavik::Control::fetchTime].value, 300);
    EXPECT_EQ(Document().UndoName(), "Universe Parameters");
    Document().Undo();
    EXPECT_FALSE(Document().IsModified());
}
