/*
 * Compares the script text that statementOf writes for recorded actions with texts written out by
 * hand. An action and the name of a document go in, and an optional text comes out. One loop goes
 * through the expected texts, and two checks after it take values for which there is no text at
 * all.
 */
#include "scriptagent/text/recorded_action.h"

#include <gtest/gtest.h>

TEST(RecordedAction, BecomesAStatement) {
    using Kind = ActionKind;
    // A quote in a name is doubled, and a line feed leaves the literal: a, line feed, b becomes
    // "a" & Chr$(10) & "b". Several statements are joined by a line end and a tab, with no tab
    // before the first.
    const struct {
        RecordedAction action;
        const char* statement;
    } cases[] = {
        {{.kind = Kind::refreshDocument, .name = "a\"b"}, "Application.Documents.Item(\"a\"\"b\").Refresh"},
        {{.kind = Kind::openDocument, .name = "a\nb"},
         "Application.Documents.Open(\"a\" & Chr$(10) & \"b\")"},
        {{.kind = Kind::saveDocumentAs, .name = "{name}", .newName = "b"},
         "Application.Documents.Item(\"{name}\").SaveAs(\"b\")"},
        {{.kind = Kind::sendDocuments, .name = "home", .isRepositoryUsed = true},
         "Application.ExchangeRepository = \"home\"\r\n\tApplication.ExchangeMode = RepositoryMode"},
        {{.kind = Kind::sendScripts, .name = "", .sent = {"a", "b"}},
         "Application.ExchangeRepository = \"\"\r\n\tApplication.ExchangeMode = UserMode\r\n"
         "\tApplication.Scripts.Open(\"a\").Send\r\n\tApplication.Scripts.Open(\"b\").Send"},
        {{.kind = Kind::convertDataProvider, .name = "Customers", .value = 5},
         "Application.Documents.Item(\"sales\").DataProviders.Item(\"Customers\").ConvertTo 5, 0, "
         "\"Customers\""},
        {{.kind = Kind::resizeWindow, .name = "x", .window = 2, .value = 300, .secondValue = 200},
         "Application.Documents.Item(\"x\").Windows.Item(2).Width = 300\r\n"
         "\tApplication.Documents.Item(\"x\").Windows.Item(2).Height = 200"},
        {{.kind = Kind::moveWindow, .value = -3, .secondValue = 0},
         "Application.Window.PosX = -3\r\n\tApplication.Window.PosY = 0"},
        {{.kind = Kind::changeWindowState, .value = 2}, "Application.Window.State = Maximized"},
        {{.kind = Kind::showToolbar, .name = "Report", .value = 1},
         "Application.Toolbars.Item(\"Report\").State = Visible"},
        {{.kind = Kind(9)}, ""},
    };
    // "sales" shows up just in the text for the data provider, whose action has no field filled
    // for the document.
    for (const auto& [action, statement] : cases) EXPECT_EQ(statementOf(action, "sales"), statement);
    // No statement is not the same as an empty one: Kind(9) gives "", but a state out of range
    // gives nullopt.
    EXPECT_EQ(statementOf({.kind = Kind::changeWindowState, .value = 3}, ""), std::nullopt);
    EXPECT_EQ(statementOf({.kind = Kind::showToolbar, .value = -1}, ""), std::nullopt);
}
