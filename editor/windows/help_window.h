#pragma once

#include <QWidget>
#include <vector>

#include "editor/help/help_book.h"

class QLineEdit;
class QTextBrowser;
class QTreeWidget;
class QTreeWidgetItem;

// The books about the editor and about the language of macros.
class CHelpWindow : public QWidget {
    Q_OBJECT

public:
    CHelpWindow();
    bool ShowPage(const QString& keyword);  // false: there is none

private:
    void AddBook(const QString& title, const QString& file);
    void ShowText(const QTreeWidgetItem* chosen);
    void ShowMatches(const QString& searched);

    std::vector<HelpBook> books;
    QLineEdit* search;
    QTreeWidget* contents;
    QTextBrowser* text;
};
