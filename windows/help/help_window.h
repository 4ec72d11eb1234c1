#pragma once

#include <QWidget>
#include <vector>

#include "windows/help/help_book.h"

class QBoxLayout;
class QLineEdit;
class QTextBrowser;
class QTreeWidget;
class QTreeWidgetItem;

// Shows books of help, with their contents beside the page. While a modal dialog is open, that has to be the
// parent, or this window takes no input.
class HelpWindow : public QWidget {
    Q_OBJECT

public:
    explicit HelpWindow(std::vector<HelpBook> shownBooks, QWidget* parent = nullptr);
    bool ShowPage(const QString& keyword);  // false: there is none

Q_SIGNALS:
    void exampleChosen(const QString& path);  // relative to the folder of the examples

protected:
    void changeEvent(QEvent* event) override;

private:
    void AddBackAndForward(QBoxLayout& row);
    void ShowContents();
    void ShowMatches(const QString& searched);
    void AddPage(const HelpPage& page, QTreeWidgetItem* book);
    void OpenFirst();
    void ShowText(const QTreeWidgetItem* chosen);
    void AfterPageChange(const QUrl& address);
    void Follow(const QUrl& link);

    const std::vector<HelpBook> books;
    QLineEdit* search;
    QTreeWidget* contents;
    QTextBrowser* text;
};

// Reads a book from a resource. A line "$ FILE" is replaced by that example from the resources :/examples,
// with a link that opens it.
HelpBook readHelpBook(const QString& resource, HelpBook::SyntaxOf syntax = nullptr);
