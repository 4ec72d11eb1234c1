/*
 * Checks that help can be reached from the designer's windows and that its pages hold together.
 * Windows are judged by the first line of the page that their own HelpWindow shows. The chapters
 * are read from the resource folder :/designer-help and searched for links, each of which must
 * name an existing page.
 */
#include <QDialogButtonBox>
#include <QDir>
#include <QPushButton>
#include <QRegularExpression>
#include <QTextBrowser>

#include "designer/options_sheet.h"
#include "designeragent/windows/connections/connection_dialog.h"
#include "designeragent/windows/connections/connection_manager_dialog.h"
#include "designeragent/windows/designer_help.h"
#include "tests/designer/plinth_test.h"
#include "tests/windows_tools/find_control.h"
#include "windows/help/help_window.h"

using DesignerHelpTest = PlinthTest;

TEST_F(DesignerHelpTest, DialogsAndTheFrameShowTheirPages) {
    OptionsSheet sheet(*frame, shop);
    sheet.show();
    findControl<QDialogButtonBox>(sheet, "buttons").button(QDialogButtonBox::Help)->click();
    // Looks at direct children only, so that help opened by a window further down isn't taken for
    // this window's own. Gives an empty string if there is no help window or it is hidden.
    auto shownBy = [](const QWidget& window) {
        auto* help = window.findChild<HelpWindow*>(QString(), Qt::FindDirectChildrenOnly);
        return help && help->isVisible() ? help->findChild<QTextBrowser*>()->toPlainText().section('\n', 0, 0)
                                         : QString();
    };
    EXPECT_EQ(shownBy(sheet), "Options");
    frame->Execute(DesignerCommand::helpContents);
    EXPECT_EQ(shownBy(*frame), "Designing universes");
}

TEST_F(DesignerHelpTest, DialogsOfConnectionsHaveHelp) {
    reporting::ConnectionManager manager;
    reporting::ConnectionManagerDialog list(nullptr, manager);
    reporting::ConnectionDialog connection(nullptr, manager.connections);
    for (QDialog* dialog : std::initializer_list<QDialog*>{&list, &connection}) {
        dialog->show();
        EXPECT_TRUE(dialog->findChild<QDialogButtonBox*>()->button(QDialogButtonBox::Help));
    }
}

TEST_F(DesignerHelpTest, EveryLinkLeadsToAPage) {
    // Captures the keyword between "](<" and the nearest ">)": from "[see](<Joins>)" it takes
    // "Joins".
    static const QRegularExpression link("\\]\\(<(.*?)>\\)");
    int links = 0;
    for (const QFileInfo& file : QDir(":/designer-help").entryInfoList()) {
        HelpBook chapter = readHelpBook(file.filePath());
        EXPECT_FALSE(chapter.Pages().empty()) << qPrintable(file.fileName());
        for (const HelpPage& page : chapter.Pages()) {
            auto matches = link.globalMatch(QString::fromStdString(page.text));
            for (; matches.hasNext(); links++) {
                QString keyword = matches.next().captured(1);
                EXPECT_TRUE(hasHelpPage(keyword)) << page.title << " leads to " << qPrintable(keyword);
            }
        }
    }
    // Without this, a pattern that matches nothing would let the test pass without checking a
    // single link.
    EXPECT_GT(links, 0);
}
