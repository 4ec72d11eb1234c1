#include "windows/help/help_window.h"

#include <QFile>
#include <QLineEdit>
#include <QShortcut>
#include <QSplitter>
#include <QTextBrowser>
#include <QTreeWidget>
#include <QVBoxLayout>

#include "windows/engine_text.h"

static constexpr int keywordRole = Qt::UserRole;

HelpWindow::HelpWindow(std::vector<HelpBook> shownBooks, QWidget* parent)
    : QWidget(parent, Qt::Window),
      books(std::move(shownBooks)),
      search(new QLineEdit),
      contents(new QTreeWidget),
      text(new QTextBrowser) {
    setWindowTitle("Help");
    resize(820, 560);
    search->setPlaceholderText("Search");
    search->setClearButtonEnabled(true);
    contents->setHeaderHidden(true);
    text->setOpenLinks(false);

    auto* left = new QWidget;
    auto* column = new QVBoxLayout(left);
    column->setContentsMargins(0, 0, 0, 0);
    column->addWidget(search);
    column->addWidget(contents);
    auto* splitter = new QSplitter;
    splitter->addWidget(left);
    splitter->addWidget(text);
    splitter->setStretchFactor(1, 1);
    splitter->setSizes({240, 580});
    auto* layout = new QVBoxLayout(this);
    layout->addWidget(splitter);

    for (const HelpBook& book : books) {
        auto* item = new QTreeWidgetItem(contents, {QString::fromStdString(book.Title())});
        for (const HelpPage& page : book.Pages()) {
            auto* child = new QTreeWidgetItem(item, {QString::fromStdString(page.title)});
            child->setData(0, keywordRole, QString::fromStdString(page.keyword));
        }
        item->setExpanded(true);
    }
    connect(search, &QLineEdit::textChanged, this, &HelpWindow::ShowMatches);
    connect(contents, &QTreeWidget::currentItemChanged, this, &HelpWindow::ShowText);
    connect(text, &QTextBrowser::anchorClicked, this,
            [this](const QUrl& link) { ShowPage(link.toString()); });
    connect(new QShortcut(Qt::Key_Escape, this), &QShortcut::activated, this, &QWidget::close);
}

bool HelpWindow::ShowPage(const QString& keyword) {
    const HelpPage* page = nullptr;
    for (const HelpBook& book : books)
        if (!page) page = book.Find(toEngineText(keyword));
    if (!page) return false;
    search->clear();
    for (QTreeWidgetItemIterator item(contents); *item; ++item) {
        if ((*item)->data(0, keywordRole).toString().toStdString() != page->keyword) continue;
        contents->setCurrentItem(*item);
        contents->scrollToItem(*item);
    }
    setWindowState(windowState() & ~Qt::WindowMinimized);
    show();
    raise();
    activateWindow();
    return true;
}

void HelpWindow::ShowText(const QTreeWidgetItem* chosen) {
    if (!chosen) return;
    std::string keyword = chosen->data(0, keywordRole).toString().toStdString();
    for (const HelpBook& book : books) {
        const HelpPage* page = keyword.empty() ? nullptr : book.Find(keyword);
        if (!page) continue;
        text->setMarkdown(QString::fromStdString("# " + page->title + "\n\n" + page->text));
        return;
    }
}

void HelpWindow::ShowMatches(const QString& searched) {
    for (int i = 0; i < contents->topLevelItemCount(); i++) {
        QTreeWidgetItem* book = contents->topLevelItem(i);
        for (int j = 0; j < book->childCount(); j++)
            book->child(j)->setHidden(!book->child(j)->text(0).contains(searched, Qt::CaseInsensitive));
    }
}

HelpBook readHelpBook(const QString& resource, HelpBook::SyntaxOf syntax) {
    QFile file(resource);
    if (!file.open(QFile::ReadOnly)) qFatal("The help book %s is missing.", qUtf8Printable(resource));
    return HelpBook(file.readAll().toStdString(), syntax);
}
