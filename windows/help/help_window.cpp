#include "windows/help/help_window.h"

#include <QFile>
#include <QLineEdit>
#include <QShortcut>
#include <QSplitter>
#include <QTextBlock>
#include <QTextBrowser>
#include <QTreeWidget>
#include <QVBoxLayout>

#include "windows/engine_text.h"

static constexpr int keywordRole = Qt::UserRole;
static constexpr const char* exampleLink = "example:";

HelpWindow::HelpWindow(std::vector<HelpBook> shownBooks, QWidget* parent)
    : QWidget(parent, Qt::Window),
      books(std::move(shownBooks)),
      search(new QLineEdit),
      contents(new QTreeWidget),
      text(new QTextBrowser) {
    setWindowTitle("Help");
    resize(960, 640);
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
    splitter->setSizes({260, 700});
    auto* layout = new QVBoxLayout(this);
    layout->addWidget(splitter);

    ShowContents();
    connect(search, &QLineEdit::textChanged, this, &HelpWindow::ShowMatches);
    connect(search, &QLineEdit::returnPressed, this, &HelpWindow::OpenFirst);
    connect(contents, &QTreeWidget::currentItemChanged, this, &HelpWindow::ShowText);
    connect(text, &QTextBrowser::anchorClicked, this, [this](const QUrl& link) { Follow(link.toString()); });
    connect(new QShortcut(Qt::Key_Escape, this), &QShortcut::activated, this, &QWidget::close);
}

bool HelpWindow::ShowPage(const QString& keyword) {
    const HelpPage* page = findHelpPage(books, toEngineText(keyword));
    if (!page) return false;
    search->clear();
    for (QTreeWidgetItemIterator item(contents); *item; ++item) {
        if ((*item)->data(0, keywordRole).toString().toStdString() != page->keywords.front()) continue;
        contents->setCurrentItem(*item);
        contents->scrollToItem(*item);
    }
    setWindowState(windowState() & ~Qt::WindowMinimized);
    show();
    raise();
    activateWindow();
    return true;
}

void HelpWindow::Follow(const QString& link) {
    if (link.startsWith(exampleLink)) {
        Q_EMIT exampleChosen(link.section(':', 1));
    } else {
        ShowPage(link);
    }
}

// ---- The list

void HelpWindow::AddPage(const HelpPage& page, QTreeWidgetItem* book) {
    auto* item = new QTreeWidgetItem(book, {QString::fromStdString(page.title)});
    item->setData(0, keywordRole, QString::fromStdString(page.keywords.front()));
}

void HelpWindow::ShowContents() {
    contents->clear();
    contents->setRootIsDecorated(true);
    for (const HelpBook& book : books) {
        auto* item = new QTreeWidgetItem(contents, {QString::fromStdString(book.Title())});
        for (const HelpPage& page : book.Pages()) AddPage(page, item);
        item->setExpanded(true);
    }
}

void HelpWindow::ShowMatches(const QString& searched) {
    if (searched.trimmed().isEmpty()) return ShowContents();
    contents->clear();
    contents->setRootIsDecorated(false);
    for (const HelpPage* page : searchHelp(books, searched.trimmed().toStdString()))
        AddPage(*page, contents->invisibleRootItem());
    if (contents->topLevelItemCount() > 0) return;
    auto* nothing = new QTreeWidgetItem(contents, {"No page has these words"});
    nothing->setFlags(Qt::NoItemFlags);
}

void HelpWindow::OpenFirst() {
    QTreeWidgetItem* first = contents->topLevelItem(0);
    if (first->data(0, keywordRole).isNull()) return;  // a book, or nothing was found
    contents->setCurrentItem(first);
    contents->setFocus();
}

// ---- The page

// What examples print stands out less than their lines.
static void dimOutput(QTextDocument& document, const QColor& color) {
    for (QTextBlock block = document.begin(); block.isValid(); block = block.next()) {
        if (!block.text().startsWith("=> ")) continue;
        QTextCursor line(block);
        line.select(QTextCursor::BlockUnderCursor);
        QTextCharFormat format;
        format.setForeground(color);
        line.mergeCharFormat(format);
    }
}

void HelpWindow::ShowText(const QTreeWidgetItem* chosen) {
    if (!chosen) return;
    const HelpPage* page = findHelpPage(books, chosen->data(0, keywordRole).toString().toStdString());
    if (!page) return;
    text->setMarkdown(QString::fromStdString("# " + page->title + "\n\n" + withLinkTitles(*page, books)));
    dimOutput(*text->document(), palette().color(QPalette::PlaceholderText));
}

// ---- Books

static QString contentsOf(const QString& resource) {
    QFile file(resource);
    if (!file.open(QFile::ReadOnly)) qFatal("The help lacks %s.", qUtf8Printable(resource));
    return QString::fromUtf8(file.readAll());
}

HelpBook readHelpBook(const QString& resource, HelpBook::SyntaxOf syntax) {
    QStringList lines;
    for (const QString& line : contentsOf(resource).split('\n')) {
        if (!line.startsWith("$ ")) {
            lines << line;
            continue;
        }
        QString example = line.mid(2);
        lines << QString("[Open %1](<%2%1>)").arg(example, exampleLink) << "";
        for (const QString& code : contentsOf(":/examples/" + example).trimmed().split('\n'))
            lines << (code.isEmpty() ? code : "    " + code);
    }
    return HelpBook(lines.join('\n').toStdString(), syntax);
}
