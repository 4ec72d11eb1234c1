/*
 * Builds pages of the wizard for new universes and hands their input to the draft that the wizard
 * holds. Qt calls initializePage when a page is entered with Next and validatePage when it is left
 * with Next or Finish; false keeps the user on the page. The connection page begins the draft, the
 * strategies page changes its definition, and the summary page only counts what is in it. Changes
 * to the draft run inside Attempt, so a failure becomes a message and the page stays open.
 */
#include "designeragent/windows/creation_pages.h"

#include <QCheckBox>
#include <QGridLayout>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>

#include "designeragent/settings/designer_settings.h"
#include "designeragent/windows/creation_wizard.h"
#include "designeragent/windows/designer_questions.h"
#include "designeragent/windows/strategy_fields.h"
#include "outside/dac/connection_question.h"
#include "outside/mavik/application/application.h"
#include "outside/mavik/universe/join_graph.h"
#include "outside/mavik/universe/names.h"

using namespace mavik;

// ---- Welcome

WelcomePage::WelcomePage(CreationWizard& ofWizard, bool isAtStart)
    : wizard(ofWizard), offersStrategies(new QCheckBox("Choose &strategies on the way")) {
    setTitle("Welcome");
    setSubTitle("A universe gives the columns of a database names that its users know.");
    auto* steps = new QLabel(
        "This wizard makes a first one:\n\n"
        "    1.  Choose a database.\n"
        "    2.  Make classes and objects of its tables and columns.\n"
        "    3.  Add measures, such as sums and counts.\n\n"
        "The tables are joined in the end. All of it can be changed later.");
    auto* layout = new QVBoxLayout(this);
    layout->addWidget(steps);
    layout->addStretch();
    layout->addWidget(offersStrategies);
    offersStrategies->setToolTip("Strategies tell how tables, joins and objects are found in the database");
    // Without this box startsWizard has to be null, since validatePage takes that as the sign to
    // leave the setting alone.
    if (!isAtStart) return;
    startsWizard = new QCheckBox("Show this wizard when the program starts &without a universe");
    startsWizard->setChecked(wizard.Frame().Settings().startsWizard);
    layout->addWidget(startsWizard);
}

bool WelcomePage::validatePage() {
    wizard.offersStrategies = offersStrategies->isChecked();
    DesignerSettings& settings = wizard.Frame().Settings();
    // The settings are saved only if the box differs from them, so passing the page again writes
    // nothing. The page never holds the user back.
    if (!startsWizard || settings.startsWizard == startsWizard->isChecked()) return true;
    settings.startsWizard = startsWizard->isChecked();
    settings.Save();
    return true;
}

// ---- Name and connection

ConnectionPage::ConnectionPage(CreationWizard& ofWizard)
    : wizard(ofWizard),
      name(new QLineEdit),
      connections(new QListWidget),
      create(new QPushButton("Ne&w...")),
      edit(new QPushButton("&Edit...")),
      test(new QPushButton("&Test")) {
    setTitle("Name and Database");
    setSubTitle(
        "The connection says where the database is. The universe keeps a copy, without the password.");
    name->setMaxLength(int(longestName));
    auto* layout = new QGridLayout(this);
    auto* nameLabel = new QLabel("Na&me:");
    nameLabel->setBuddy(name);
    auto* connectionLabel = new QLabel("&Connection:");
    connectionLabel->setBuddy(connections);
    layout->addWidget(nameLabel, 0, 0);
    layout->addWidget(name, 0, 1, 1, 2);
    layout->addWidget(connectionLabel, 1, 0, Qt::AlignTop);
    // The list spans rows 1 to 4. The buttons take rows 1 to 3, and the stretch of row 4 keeps
    // them together at the top.
    layout->addWidget(connections, 1, 1, 4, 1);
    int row = 1;
    for (QPushButton* button : {create, edit, test}) layout->addWidget(button, row++, 2);
    layout->setRowStretch(4, 1);

    // An empty result leaves the list and its selection as they are.
    connect(create, &QPushButton::clicked, this, [this] {
        if (auto made = manager.New(this)) ShowConnections(*made);
    });
    // Chosen() isn't tested here: ShowButtons enables this button only while a connection of the
    // user's own is chosen.
    connect(edit, &QPushButton::clicked, this, [this] {
        if (auto changed = manager.Edit(this, Chosen()->name)) ShowConnections(*changed);
    });
    connect(test, &QPushButton::clicked, this, &ConnectionPage::Test);
    connect(connections, &QListWidget::currentRowChanged, this, &ConnectionPage::ShowButtons);
    ShowConnections("");
}

void ConnectionPage::initializePage() {
    // The call is queued because the wizard gives the focus to one of its buttons when it shows a
    // page. Set directly, the focus would be lost again.
    QMetaObject::invokeMethod(
        name, [this] { name->setFocus(); }, Qt::QueuedConnection);
}

// A row number serves as the index in manager.connections, which works because ShowConnections
// fills the list in that order and nothing sorts it. Null means that no row is chosen. Ask again
// after New or Edit instead of keeping the pointer.
const dac::NamedConnection* ConnectionPage::Chosen() const {
    int row = connections->currentRow();
    return row < 0 ? nullptr : &manager.connections.All()[std::size_t(row)];
}

void ConnectionPage::ShowConnections(const std::string& selected) {
    connections->clear();
    for (const dac::NamedConnection& connection : manager.connections.All()) {
        connections->addItem(QString::fromStdString(connection.name));
        if (connection.name == selected) connections->setCurrentRow(connections->count() - 1);
    }
    // A name that isn't in the list, such as the "" from the constructor, selects the first
    // connection.
    if (connections->currentRow() < 0 && connections->count() > 0) connections->setCurrentRow(0);
    // In an empty list no row changes, so no signal would set the buttons.
    ShowButtons();
}

void ConnectionPage::ShowButtons() {
    constexpr int rightToChangeConnections = 42;
    const Application* application = Application::Current();
    // Without a current application nothing is restricted. A level that is neither hidden nor
    // usable leaves the buttons visible but disabled.
    RightLevel level = application ? application->rights.Level(rightToChangeConnections) : RightLevel::usable;
    for (QPushButton* button : {create, edit}) button->setVisible(level != RightLevel::hidden);
    bool isOwn = Chosen() && Chosen()->kind == dac::ConnectionKind::own;
    create->setEnabled(level == RightLevel::usable);
    edit->setEnabled(level == RightLevel::usable && isOwn);
    // A test needs a chosen row but not the right to change connections. Test() relies on that row
    // when it dereferences Chosen().
    test->setEnabled(Chosen());
}

void ConnectionPage::Test() {
    // What the test returns is shown as a result; what it throws is shown by Attempt as a message.
    wizard.Frame().Attempt(
        [this] { wizard.Frame().Ask().ShowResult(QString::fromStdString(dac::testInWindow(*Chosen()))); });
}

bool ConnectionPage::validatePage() {
    DesignerQuestions& ask = wizard.Frame().Ask();
    // A name of blanks alone counts as empty.
    std::string typed = withoutOuterBlanks(name->text().toStdString());
    if (typed.empty() || !Chosen()) {
        ask.ShowMessage(typed.empty() ? "Give the universe a name."
                                      : "Choose a connection, or make a new one.");
        return false;
    }
    UniverseDraft::Identity identity{typed, Chosen()->name, Chosen()->text, Chosen()->parameters};
    // The question comes before Begin, so a user who declines keeps the draft as it was. It is
    // asked only if the new identity would cost contents.
    if (wizard.Draft().LosesContentsBy(identity) &&
        !ask.Confirm("Another database has other tables: the classes that were made are lost. Change it?",
                     "Change"))
        return false;
    // If Begin throws, Attempt returns false and the user can correct the input here.
    return wizard.Frame().Attempt([&] { wizard.Draft().Begin(identity); });
}

// ---- Strategies

StrategiesPage::StrategiesPage(CreationWizard& ofWizard)
    : wizard(ofWizard), fields(new StrategyFields(wizard.Draft().Universe().Definition())) {
    setTitle("Strategies");
    setSubTitle("They tell how tables, joins and objects are found in the database.");
    auto* layout = new QVBoxLayout(this);
    layout->addWidget(fields);
    layout->addStretch();
}

bool StrategiesPage::validatePage() {
    // The fields reach the definition only here, so leaving the page with Back stores nothing.
    return wizard.Frame().Attempt([this] {
        wizard.Draft().Change([this](Universe& universe) {
            universe.ModifyDefinition([this](UniverseDefinition& definition) { fields->Store(definition); });
        });
    });
}

// ---- Summary

SummaryPage::SummaryPage(CreationWizard& ofWizard) : wizard(ofWizard), summary(new QLabel) {
    setTitle("Summary");
    setSubTitle("Finish opens the universe. It is written to a file when you save it.");
    setFinalPage(true);
    auto* layout = new QVBoxLayout(this);
    layout->addWidget(summary);
    layout->addStretch();
}

void SummaryPage::initializePage() {
    // The counts are taken anew each time the user arrives with Next, so they include what was
    // changed after going back.
    const Universe& universe = wizard.Draft().Universe();
    QString text = QString("The universe has\n\n    %1 classes\n    %2 objects\n    %3 joins")
                       .arg(universe.Classes().Count())
                       .arg(universe.Objects().Count())
                       .arg(universe.Joins().Count());
    // The hint about aliases appears only if the joins form at least one loop.
    std::size_t loops = JoinGraph(universe).Loops().size();
    if (loops > 0)
        text += QString("\n\nIts joins form %1 loops. Structure > Aliases for Loops helps to end them.")
                    .arg(loops);
    summary->setText(text);
}

void SummaryPage::cleanupPage() {
    // Qt calls this on Back, before the earlier page is shown, so that page meets the draft as it
    // was before the finishing step.
    wizard.Draft().TakeFinishBack();
}
