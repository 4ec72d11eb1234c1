/*
 * Shows the links to other universes and passes the user's changes on to a shared list of link
 * changes. Rows stand in the order of that list, so the selected row is also the index of the
 * link. Each button runs its action under the frame's Attempt and then builds the list again,
 * which also refreshes the description and the buttons.
 */
#include "designeragent/windows/parameters/parameter_links_page.h"

#include <QHeaderView>
#include <QLabel>
#include <QPushButton>
#include <QTreeWidget>
#include <QVBoxLayout>

#include "designeragent/settings/user_right.h"
#include "designeragent/windows/designer_questions.h"
#include "designeragent/windows/universe_windows.h"

ParameterLinksPage::ParameterLinksPage(UniverseWindows& ofUniverse, LinkChanges& linkChanges)
    : universe(ofUniverse), changes(linkChanges), list(new QTreeWidget), about(new QLabel) {
    list->setHeaderLabels({"Universe", "File"});
    list->setRootIsDecorated(false);
    list->setAccessibleName("Linked universes");
    list->header()->setSectionResizeMode(QHeaderView::Stretch);
    about->setWordWrap(true);
    about->setTextFormat(Qt::PlainText);
    add = AddButton("&Add...", "Uses the tables and classes of another universe here", [this] { Add(); });
    replace = AddButton("Cha&nge...", "Takes another file for the link", [this] { Replace(); });
    remove = AddButton("&Remove", "Ends the link. What came through it goes.", [this] { Remove(); });
    adopt = AddButton("Ke&ep", "Ends the link. What came through it becomes this universe's own.",
                      [this] { changes.Adopt(Current()); });
    auto* buttons = new QHBoxLayout;
    buttons->addStretch();
    for (QPushButton* button : {add, replace, remove, adopt}) buttons->addWidget(button);
    auto* rows = new QVBoxLayout(this);
    rows->addWidget(list);
    rows->addWidget(about);
    rows->addLayout(buttons);
    connect(list, &QTreeWidget::currentItemChanged, this, &ParameterLinksPage::ShowCurrent);
    // Needs all four buttons, because ShowCurrent enables and disables them.
    ShowLinks();

    constexpr int rightToLink = 39;
    reporting::RightLevel level = userRight(rightToLink);
    // Comes after the list is shown, since ShowCurrent may just have enabled the button for
    // changing. A hidden button is disabled as well. Removing and keeping links don't depend on
    // this right.
    for (QPushButton* button : {add, replace}) {
        if (level == reporting::RightLevel::hidden) button->hide();
        if (level != reporting::RightLevel::usable) button->setEnabled(false);
    }
}

// The list is built again even if the action was cancelled or failed, so it shows what the changes
// hold by then.
QPushButton* ParameterLinksPage::AddButton(const char* text, const char* tip,
                                           const std::function<void()>& action) {
    auto* button = new QPushButton(text);
    button->setToolTip(tip);
    connect(button, &QPushButton::clicked, this, [this, action] {
        universe.Frame().Attempt(action);
        ShowLinks();
    });
    return button;
}

// Several files can be chosen at once, and each becomes a link. An empty choice adds nothing.
void ParameterLinksPage::Add() {
    QString folder = QString::fromStdString(universe.Document().Folder());
    for (const QString& path : universe.Frame().Ask().ChooseUniverses("Link Universes", folder))
        changes.Add(path.toStdString());
}

void ParameterLinksPage::Replace() {
    QString folder = QString::fromStdString(universe.Document().Folder());
    QStringList files = universe.Frame().Ask().ChooseUniverses("Change Linked Universe", folder);
    if (files.isEmpty()) return;
    std::string path = files.first().toStdString();
    // The question comes up just for a file that holds another universe. Otherwise the link takes
    // the new file at once.
    if (!changes.IsOtherUniverse(Current(), path) ||
        universe.Frame().Ask().ConfirmLoss("This is another universe. Use it all the same?", "Use"))
        changes.Replace(Current(), path);
}

void ParameterLinksPage::Remove() {
    // A new link goes without a question.
    if (changes.IsNew(Current()) ||
        universe.Frame().Ask().ConfirmLoss("Remove the link with all that came through it?", "Remove"))
        changes.Remove(Current());
}

// Without a selected row the result is one past the last index: with three links it is 3. Compare
// it with the number of links before using it as an index.
std::size_t ParameterLinksPage::Current() const {
    int row = list->indexOfTopLevelItem(list->currentItem());
    return row < 0 ? changes.Links().size() : std::size_t(row);
}

void ParameterLinksPage::ShowLinks() {
    // The row is remembered because clearing the list loses it. If the last of three links goes,
    // row 2 becomes 1, so a neighbour is selected. The inner max keeps the upper bound at 0 for an
    // empty list, as std::clamp requires bounds in order; no item is selected then.
    int row = list->indexOfTopLevelItem(list->currentItem());
    list->clear();
    for (const reporting::LinkedUniverse& link : changes.Links())
        new QTreeWidgetItem(list, {QString::fromStdString(link.name), QString::fromStdString(link.file)});
    list->setCurrentItem(list->topLevelItem(std::clamp(row, 0, std::max(list->topLevelItemCount() - 1, 0))));
    ShowCurrent();
}

void ParameterLinksPage::ShowCurrent() {
    // Guards the access to the links below, and clears the description when nothing is selected.
    bool hasLink = Current() < changes.Links().size();
    about->setText(hasLink ? QString::fromStdString(changes.Links()[Current()].description) : "");
    for (QPushButton* button : {remove, adopt}) button->setEnabled(hasLink);
    replace->setEnabled(hasLink && add->isEnabled());  // `add` is disabled without the right to link
}
