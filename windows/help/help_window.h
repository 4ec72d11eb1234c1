#pragma once

#include <QWidget>
#include <vector>

#include "windows/help/help_book.h"

class QLineEdit;
class QTextBrowser;
class QTreeWidget;
class QTreeWidgetItem;

// Shows books of help, with their contents beside the page. A dialog that waits for its user must be its
// parent, or the window takes no input.
class HelpWindow : public QWidget {
    Q_OBJECT

public:
    explicit HelpWindow(std::vector<HelpBook> shownBooks, QWidget* parent = nullptr);
    bool ShowPage(const QString& keyword);  // false: there is none

private:
    void ShowText(const QTreeWidgetItem* chosen);
    void ShowMatches(const QString& searched);

    const std::vector<HelpBook> books;
    QLineEdit* search;
    QTreeWidget* contents;
    QTextBrowser* text;
};

HelpBook readHelpBook(const QString& resource, HelpBook::SyntaxOf syntax = nullptr);
