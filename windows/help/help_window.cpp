/*
 * The list, the search field and the page are kept in step here through signals. A choice in the
 * list, a link or a call of ShowPage ends in showPage, which gives the browser an address made of
 * the page's first keyword. The browser gets the text from PageBrowser, and its sourceChanged
 * signal leads to AfterPageChange, which marks the page in the list. The list items store that
 * same keyword, so it ties address, history and list together. Apart from the window, readHelpBook
 * turns a resource into a book.
 */
#include "windows/help/help_window.h"

#include <QEvent>
#include <QFile>
#include <QLineEdit>
#include <QScreen>
#include <QScrollBar>
#include <QShortcut>
#include <QSignalBlocker>
#include <QSplitter>
#include <QTextBlock>
#include <QTextBrowser>
#include <QToolButton>
#include <QTreeWidget>
#include <QVBoxLayout>

#include "platform/suite_files.h"
#include "windows/drawn_icon.h"
#include "windows/engine_text.h"
#include "windows/screen_room.h"

// Where a list item keeps the first keyword of its page. Items without it aren't pages, and
// choosing them opens nothing.
static constexpr int keywordRole = Qt::UserRole;
// readHelpBook writes this scheme into links, and Follow recognizes it.
static constexpr const char* exampleScheme = "example";

// The keyword is encoded because it may have characters with a meaning in URLs: "#if" becomes
// "page:%23if", while a bare "#" would start a fragment and leave the path empty. Those who read
// the address decode it with QUrl::FullyDecoded.
static void showPage(QTextBrowser& text, const QString& keyword) {
    const QUrl address("page:" + QUrl::toPercentEncoding(keyword));
    text.setSource(address, QTextDocument::MarkdownResource);
}

namespace {

// Loads pages of the books by their URLs, so that QTextBrowser keeps the history.
class PageBrowser : public QTextBrowser {
public:
    explicit PageBrowser(const std::vector<HelpBook>& shownBooks) : books(shownBooks) {}

    // Pages come as MarkdownResource, the type that showPage passes; other types go to the base
    // class. The address has to name a page of the books, so showPage's callers take the keyword
    // from a page.
    QVariant loadResource(int type, const QUrl& address) override {
        if (type != QTextDocument::MarkdownResource) return QTextBrowser::loadResource(type, address);
        const HelpPage* page = findHelpPage(books, address.path(QUrl::FullyDecoded).toStdString());
        return QString::fromStdString("# " + page->title + "\n\n" + withLinkTitles(*page, books));
    }

private:
    const std::vector<HelpBook>& books;
};

}  // namespace

// PageBrowser keeps a reference to the member books, not to the parameter, which is moved from. So
// books has to stay declared before text.
HelpWindow::HelpWindow(std::vector<HelpBook> shownBooks, QWidget* parent)
    : QWidget(parent, Qt::Window),
      books(std::move(shownBooks)),
      search(new QLineEdit),
      contents(new QTreeWidget),
      text(new PageBrowser(books)) {
    setWindowTitle("Help");
    resize(QSize(960, 640).boundedTo(screen()->availableSize() * 0.9));  // leaves room for the title bar
    search->setPlaceholderText("Search");
    search->setClearButtonEnabled(true);
    contents->setHeaderHidden(true);
    // A click then only emits anchorClicked, so that Follow can tell examples from pages.
    text->setOpenLinks(false);

    auto* left = new QWidget;
    auto* column = new QVBoxLayout(left);
    column->setContentsMargins(0, 0, 0, 0);
    auto* row = new QHBoxLayout;
    AddBackAndForward(*row);
    row->addWidget(search);
    column->addLayout(row);
    column->addWidget(contents);
    auto* splitter = new QSplitter;
    splitter->addWidget(left);
    splitter->addWidget(text);
    // Extra width goes to the page, while the list keeps its own.
    splitter->setStretchFactor(1, 1);
    splitter->setSizes({260, 700});
    auto* layout = new QVBoxLayout(this);
    layout->addWidget(splitter);

    ShowContents();
    connect(search, &QLineEdit::textChanged, this, &HelpWindow::ShowMatches);
    connect(search, &QLineEdit::returnPressed, this, &HelpWindow::OpenFirst);
    connect(contents, &QTreeWidget::currentItemChanged, this, &HelpWindow::ShowText);
    connect(text, &QTextBrowser::sourceChanged, this, &HelpWindow::AfterPageChange);
    connect(text, &QTextBrowser::anchorClicked, this, &HelpWindow::Follow);
    connect(new QShortcut(Qt::Key_Escape, this), &QShortcut::activated, this, &QWidget::close);
}

// Buttons and shortcuts call the browser's own history. The buttons start disabled, as there is no
// history yet, and then follow the browser's signals. They take no focus, so a click leaves it in
// the list or the search field.
void HelpWindow::AddBackAndForward(QBoxLayout& row) {
    static constexpr Stroke left[] = {{Ink::line, "M11 4 L6 9 L11 14"}};
    static constexpr Stroke right[] = {{Ink::line, "M7 4 L12 9 L7 14"}};
    auto add = [&](const QString& name, QKeySequence::StandardKey keys, std::span<const Stroke> arrow,
                   auto go, auto isAvailable) {
        auto* button = new QToolButton;
        button->setText(name);
        button->setIcon(drawnIcon(arrow));
        button->setToolTip(name + " (" + QKeySequence(keys).toString(QKeySequence::NativeText) + ')');
        button->setAutoRaise(true);
        button->setFocusPolicy(Qt::NoFocus);
        button->setEnabled(false);
        row.addWidget(button);
        connect(button, &QToolButton::clicked, text, go);
        connect(text, isAvailable, button, &QWidget::setEnabled);
        // Enabled even if there is no page to go to: otherwise the list would handle these keys.
        connect(new QShortcut(keys, this), &QShortcut::activated, text, go);
    };
    add("Back", QKeySequence::Back, left, &QTextBrowser::backward, &QTextBrowser::backwardAvailable);
    add("Forward", QKeySequence::Forward, right, &QTextBrowser::forward, &QTextBrowser::forwardAvailable);
}

// Takes a keyword of the page and shows the page under its first one, which the list items have
// too. If no page is found, the window stays as it was.
bool HelpWindow::ShowPage(const QString& keyword) {
    const HelpPage* page = findHelpPage(books, toEngineText(keyword));
    if (!page) return false;
    // Through textChanged this brings back the full contents, so AfterPageChange finds the page in
    // the list.
    search->clear();
    showPage(*text, QString::fromStdString(page->keywords.front()));
    restoreMinimized(*this);
    show();
    raise();
    activateWindow();
    return true;
}

// A link that isn't to an example is taken as a keyword; if no page has it, nothing happens.
void HelpWindow::Follow(const QUrl& link) {
    const QString target = link.path(QUrl::FullyDecoded);
    if (link.scheme() == exampleScheme) {
        Q_EMIT exampleChosen(target);
    } else {
        ShowPage(target);
    }
}

// ---- The list

void HelpWindow::AddPage(const HelpPage& page, QTreeWidgetItem* book) {
    auto* item = new QTreeWidgetItem(book, {QString::fromStdString(page.title)});
    item->setData(0, keywordRole, QString::fromStdString(page.keywords.front()));
}

// Books get no keyword, which is how ShowText and OpenFirst tell them from pages.
void HelpWindow::ShowContents() {
    contents->clear();
    contents->setRootIsDecorated(true);
    for (const HelpBook& book : books) {
        auto* item = new QTreeWidgetItem(contents, {QString::fromStdString(book.Title())});
        for (const HelpPage& page : book.Pages()) AddPage(page, item);
        item->setExpanded(true);
    }
}

// Matches are a flat list without books, so there is nothing to expand. Blank text brings the
// contents back.
void HelpWindow::ShowMatches(const QString& searched) {
    if (searched.trimmed().isEmpty()) return ShowContents();
    contents->clear();
    contents->setRootIsDecorated(false);
    const std::vector<const HelpPage*> found = searchHelp(books, searched.trimmed().toStdString());
    for (const HelpPage* page : found) AddPage(*page, contents->invisibleRootItem());
    if (found.empty()) new QTreeWidgetItem(contents, {"No page has these words"});
}

// Runs on Enter in the search field. Among matches this takes the topmost; with the contents
// listed, the top items are books, so nothing opens. Making the item current shows its page
// through ShowText.
void HelpWindow::OpenFirst() {
    for (int i = 0; i < contents->topLevelItemCount(); i++) {
        QTreeWidgetItem* item = contents->topLevelItem(i);
        if (item->data(0, keywordRole).isNull()) continue;  // a book, or no page was found
        contents->setCurrentItem(item);
        contents->setFocus();
        return;
    }
}

// ---- The page

// Dims the output of examples, in lines that begin with "=> ".
static void dimOutput(QTextDocument& document, const QColor& color) {
    for (QTextBlock block = document.begin(); block.isValid(); block = block.next()) {
        if (!block.text().startsWith("=> ")) continue;
        QTextCursor line(block);
        line.select(QTextCursor::BlockUnderCursor);
        QTextCharFormat format;
        format.setForeground(color);
        // Merging changes the colour and leaves the rest of the format, such as the font of code.
        line.mergeCharFormat(format);
    }
}

// Null when the list has no current item.
void HelpWindow::ShowText(const QTreeWidgetItem* chosen) {
    if (!chosen || chosen->data(0, keywordRole).isNull()) return;
    showPage(*text, chosen->data(0, keywordRole).toString());
}

// Selects the page in the list.
void HelpWindow::AfterPageChange(const QUrl& address) {
    dimOutput(*text->document(), palette().color(QPalette::PlaceholderText));
    const QString keyword = address.path(QUrl::FullyDecoded);
    auto findItem = [&] {
        QTreeWidgetItemIterator item(contents);
        while (*item && (*item)->data(0, keywordRole).toString() != keyword) ++item;
        return *item;
    };
    const QSignalBlocker blocker(contents);  // the page is shown already
    // The page may be missing from the matches, for instance after going back. Clearing the search
    // refills the list at once, since only the signals of the list are blocked. That deletes the
    // old items, so the page is looked up again.
    if (!findItem()) search->clear();
    QTreeWidgetItem* shown = findItem();
    contents->setCurrentItem(shown);
    contents->scrollToItem(shown);
}

// Reloads the page, whose colours were set when it was loaded.
void HelpWindow::changeEvent(QEvent* event) {
    QWidget::changeEvent(event);
    if (event->type() != QEvent::PaletteChange) return;
    // Loading starts at the top of the page, so the reader's place is put back afterwards.
    const int place = text->verticalScrollBar()->value();
    text->reload();
    text->verticalScrollBar()->setValue(place);
}

// ---- Books

static QString contentsOf(const QString& resource) {
    // qFatal ends the program, so a missing resource can't pass as an empty text.
    QFile file(resource);
    if (!file.open(QFile::ReadOnly)) qFatal("The help lacks %s.", qUtf8Printable(resource));
    return QString::fromUtf8(file.readAll());
}

// A line "$ a" becomes "[Open a](<example:a>)", an empty line and the code indented by four
// spaces, which Markdown shows as a code block. The empty line is needed, as indented text right
// after a paragraph would continue it.
HelpBook readHelpBook(const QString& resource, HelpBook::SyntaxOf syntax) {
    QStringList lines;
    for (const QString& line : contentsOf(resource).split('\n')) {
        if (!line.startsWith("$ ")) {
            lines << line;
            continue;
        }
        QString example = line.mid(2);
        lines << QString("[Open %1](<%2:%1>)").arg(example, exampleScheme) << "";
        for (const QString& code : contentsOf(":/examples/" + example).trimmed().split('\n'))
            lines << (code.isEmpty() ? code : "    " + code);
    }
    // Done after the examples are inserted, so paths in their code are replaced too. Without a
    // folder of examples, its path stays as written.
    lines.replaceInStrings("/usr/lib/", QString::fromStdString(platform::libraryFolder()) + '/');
    const QString examples = QString::fromStdString(platform::exampleFolder());
    if (!examples.isEmpty()) lines.replaceInStrings("/usr/share/orx/examples", examples);
    return HelpBook(lines.join('\n').toStdString(), syntax);
}
