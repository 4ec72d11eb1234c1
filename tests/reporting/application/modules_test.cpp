/*
 * Checks the modules that addOwnModules registers: a create message lends an object, and a destroy
 * message gives it back. The object lent here is a TemplateManager, which puts the text of
 * template files into the style of a report.
 */
#include "reporting/application/modules.h"

#include <gtest/gtest.h>

#include "reporting/application/application.h"
#include "reporting/application/template_manager.h"
#include "temporary_folder.h"

namespace reporting {
namespace {

TEST(OwnModules, LendObjects) {
    TemporaryFolder folder;
    folder.Write("red.template", "td { color: red }");
    folder.Write("big.template", "td { font-size: 2em }");
    Application application("test");
    addOwnModules(application);
    std::shared_ptr<Document> document = application.documents.Create();
    Report& report = *document->AddReport({.name = "Sales"});

    AgentMessage message{.module = "TEMPLATEMGR", .kind = MessageKind::create};
    ASSERT_TRUE(application.modules.Send(message));
    // The result has a general type, so the cast also shows that the module lent the right kind of
    // object.
    auto* manager = dynamic_cast<TemplateManager*>(message.result);
    ASSERT_NE(manager, nullptr);
    using enum TemplateManager::Command;
    EXPECT_TRUE(manager->Run(add, "red.template", *document, report));
    // Adding puts the new text on a line after the old one; into an empty style it goes without a
    // line break.
    EXPECT_TRUE(manager->Run(add, "big.template", *document, report));
    EXPECT_EQ(report.style, "td { color: red }\ntd { font-size: 2em }");
    EXPECT_FALSE(manager->Run(replace, "missing.template", *document, report));
    // Replacing drops both texts that were added before.
    EXPECT_TRUE(manager->Run(replace, "red.template", *document, report));
    EXPECT_EQ(report.style, "td { color: red }");

    // The message still carries the object as its result, which destroy takes back and sets to
    // null. The manager isn't used from here on.
    message.kind = MessageKind::destroy;
    EXPECT_TRUE(application.modules.Send(message));
    EXPECT_EQ(message.result, nullptr);
    // Assigning a whole message also clears the result and the sender of the last one.
    message = {.module = "READ31", .kind = MessageKind::create};
    EXPECT_FALSE(application.modules.Send(message));
}

}  // namespace
}  // namespace reporting
