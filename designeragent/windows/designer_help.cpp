/*
 * Reads the help chapters from the program's resources when they are first needed and keeps them
 * for the rest of the run. Both functions work on that one list: the first tells whether a keyword
 * has a page, the second shows it.
 */
#include "designeragent/windows/designer_help.h"

#include <QDir>
#include <algorithm>

#include "windows/engine_text.h"
#include "windows/help/help_window.h"

static const std::vector<HelpBook>& chapters() {
    static const std::vector<HelpBook> all = [] {
        std::vector<HelpBook> read;
        for (const QFileInfo& file : QDir(":/designer-help").entryInfoList(QDir::Files, QDir::Name))
            read.push_back(readHelpBook(file.filePath()));
        read.push_back(readHelpBook(":/help/desktop.md"));
        return read;
    }();
    return all;
}

bool hasHelpPage(const QString& keyword) {
    return std::ranges::any_of(chapters(),
                               [&](const HelpBook& chapter) { return chapter.Find(toEngineText(keyword)); });
}

void showHelpPage(QWidget& asking, const QString& keyword) {
    QWidget* owner = asking.window();
    // Only direct children are searched, so each top-level window reuses its own help window and
    // never borrows that of a dialog below it.
    auto* help = owner->findChild<HelpWindow*>(QString(), Qt::FindDirectChildrenOnly);
    if (!help) help = new HelpWindow(chapters(), owner);
    help->ShowPage(keyword);
}
