/*
 * Builds the surroundings of a designer test in a fixed order: environment variables, a copy of
 * the shop's universe, the frame, and then the opened shop. The destructor takes the frame down
 * before it waits for nothing more and clears the variables.
 */
#include "tests/designer/plinth_test.h"

#include <QTest>

#include "designeragent/windows/check/integrity_run.h"
#include "reporting/files/universe_file.h"
#include "windows_tools/keys.h"

using namespace reporting;

PlinthTest::PlinthTest() {
    setenv("XDG_CONFIG_HOME", folder.Path("config").c_str(), 1);
    setenv("XDG_DATA_HOME", folder.Path("data").c_str(), 1);
    UniverseFile example(root / "examples/shop/Shop.universe");
    example.Universe().view.clear();  // it opens with its drawing
    example.Save(shopPath);
    StartProgram();
    shop = frame->OpenUniverse(QString::fromStdString(shopPath));
}

void PlinthTest::StartProgram() {
    // The old frame is gone before the new one exists. shop isn't set here, so a caller that
    // starts again has to assign it.
    frame.reset();
    frame = std::make_unique<DesignerMainFrame>();
    auto testAnswers = std::make_unique<TestAnswers>(*frame);
    // The pointer is taken before the move, after which the frame owns the object.
    answers = testAnswers.get();
    frame->AnswerWith(std::move(testAnswers));
    frame->show();
    frame->activateWindow();
    EXPECT_TRUE(QTest::qWaitForWindowActive(frame.get()));
}

// Qt's own function also counts a dialog as active whose parent is.
bool PlinthTest::IsActive(QWidget* window) {
    return waitForFocusIn(*window);
}

PlinthTest::~PlinthTest() {
    frame.reset();
    // Checks whose report was closed may still read the database in the folder.
    qDeleteAll(qApp->findChildren<IntegrityRun*>());
    unsetenv("XDG_CONFIG_HOME");
    unsetenv("XDG_DATA_HOME");
}

ElementReference PlinthTest::Class(const std::string& name) {
    // A class of this name must exist, as the result is used unchecked.
    return {ElementKind::classKind, Document().Universe().Classes().FindByName(name)->Id()};
}

ElementReference PlinthTest::Object(const std::string& className, const std::string& name) {
    return {ElementKind::object, Document().Universe().FindObject(className, name)->Id()};
}
