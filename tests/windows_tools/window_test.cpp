/*
 * Registers an environment with GoogleTest that makes the one QApplication before the first test
 * and destroys it after the last.
 */
#include "windows_tools/window_test.h"

#include <QApplication>
#include <memory>

namespace {

class Application : public testing::Environment {
public:
    void SetUp() override {
        if (!qEnvironmentVariableIsSet("QT_QPA_PLATFORM")) qputenv("QT_QPA_PLATFORM", "offscreen");
        application = std::make_unique<QApplication>(argumentCount, arguments);
    }
    void TearDown() override { application.reset(); }

private:
    // QApplication keeps referring to its count and arguments, so they are members that live as
    // long as it does.
    int argumentCount = 1;
    char name[6] = "tests";
    char* arguments[2] = {name, nullptr};
    std::unique_ptr<QApplication> application;
};

const auto* const application = testing::AddGlobalTestEnvironment(new Application);

}  // namespace

WindowTest::WindowTest() {
    Q_ASSERT(application);
}
