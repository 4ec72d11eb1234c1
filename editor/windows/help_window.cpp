/*
 * Shows the help books as a tree of titles beside the text of the chosen page. Each page's item
 * carries its keyword, by which ShowText finds the page in the books again. ShowPage, which also
 * serves the links in the text, only selects the item in the tree, and the change of the current
 * item then brings up the text. The search field hides page titles that don't match.
 */
#include "editor/windows/help_window.h"

#include <QFile>
#include <QLineEdit>
#include <QShortcut>
#include <QSplitter>
#include <QTextBrowser>
#include <QTreeWidget>
#include <QVBoxLayout>

#include "windows/engine_text.h"

static constexpr int keywordRole = Qt::UserRole;

// The books lie in a static library, which must say so where it has no namespace.
static void initializeBooks() {
    Q_INIT_RESOURCE(help);
}

CHelpWindow::CHelpWindow() : search(new QLineEdit), contents(new QTreeWidget), text(new QTextBrowser) {
    setWindowTitle("Help");
    resize(820, 560);
    search->setPlaceholderText("Search");
    search->setClearButtonEnabled(true);
    contents->setHeaderHidden(true);
    // The browser would otherwise try to load the links itself. They are keywords, which ShowPage
    // looks up.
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

    // Must come before the books are added, as their files can't be opened until the resources are
    // registered.
    initializeBooks();
    AddBook("The editor", ":/help/editor.md");
    AddBook("The macro language", ":/help/language.md");
    connect(search, &QLineEdit::textChanged, this, &CHelpWindow::ShowMatches);
    connect(contents, &QTreeWidget::currentItemChanged, this, &CHelpWindow::ShowText);
    connect(text, &QTextBrowser::anchorClicked, this,
            [this](const QUrl& link) { ShowPage(link.toString()); });
    connect(new QShortcut(Qt::Key_Escape, this), &QShortcut::activated, this, &QWidget::close);
}

void CHelpWindow::AddBook(const QString& title, const QString& file) {
    QFile written(file);
    // A book that can't be read is left out, and the window works with the others.
    if (!written.open(QFile::ReadOnly)) return;
    books.emplace_back(written.readAll().toStdString());
    auto* item = new QTreeWidgetItem(contents, {title});
    for (const HelpPage& page : books.back().Pages()) {
        auto* child = new QTreeWidgetItem(item, {QString::fromStdString(page.title)});
        // Only pages get a keyword. The item of the book has none, which ShowText takes as a sign
        // to leave the text as it is.
        child->setData(0, keywordRole, QString::fromStdString(page.keyword));
    }
    item->setExpanded(true);
}

bool CHelpWindow::ShowPage(const QString& keyword) {
    const HelpPage* page = nullptr;
    // The first book that knows the keyword wins. If none does, the window is neither shown nor
    // changed.
    for (const HelpBook& book : books)
        if (!page) page = book.Find(toEngineText(keyword));
    if (!page) return false;
    // Emits textChanged if there was a search, so that ShowMatches shows all items again.
    // Otherwise the wanted one might be hidden.
    search->clear();
    for (QTreeWidgetItemIterator item(contents); *item; ++item) {
        if ((*item)->data(0, keywordRole).toString().toStdString() != page->keyword) continue;
        contents->setCurrentItem(*item);
        contents->scrollToItem(*item);
    }
    // Takes away just the minimized state, so that a maximized window comes back maximized.
    setWindowState(windowState() & ~Qt::WindowMinimized);
    show();
    raise();
    activateWindow();
    return true;
}

void CHelpWindow::ShowText(const QTreeWidgetItem* chosen) {
    if (!chosen) return;
    std::string keyword = chosen->data(0, keywordRole).toString().toStdString();
    for (const HelpBook& book : books) {
        const HelpPage* page = keyword.empty() ? nullptr : book.Find(keyword);
        if (!page) continue;
        text->setMarkdown(QString::fromStdString("# " + page->title + "\n\n" + page->text));
        return;
    }
}

// Compares titles of pages without regard to case, not their text: "LOOP" keeps a page called
// "Loops". The books themselves stay visible even if all their pages are hidden.
void CHelpWindow::ShowMatches(const QString& searched) {
    for (int i = 0; i < contents->topLevelItemCount(); i++) {
        QTreeWidgetItem* book = contents->topLevelItem(i);
        for (int j = 0; j < book->childCount(); j++)
            book->child(j)->setHidden(!book->child(j)->text(0).contains(searched, Qt::CaseInsensitive));
    }
}
