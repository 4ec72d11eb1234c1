/*
 * Holds the wizard's pages for the welcome, the name and connection, the strategies and the
 * summary. The first three take effect in validatePage, which the wizard calls on Next: the
 * welcome page sets a flag that steers the route, the other two change the draft, and a false
 * result keeps the user on the page. The summary builds its text from the finished draft when it
 * opens, and takes the finishing back when the user leaves it with Back.
 */
#include "designeragent/windows/wizard/creation_pages.h"

#include <QCheckBox>
#include <QFormLayout>
#include <QLabel>
#include <QLineEdit>
#include <QVBoxLayout>
#include <set>

#include "designeragent/settings/designer_settings.h"
#include "designeragent/settings/user_right.h"
#include "designeragent/windows/designer_questions.h"
#include "designeragent/windows/strategies/strategy_fields.h"
#include "designeragent/windows/wizard/creation_wizard.h"
#include "platform/lists_in_words.h"
#include "reporting/universe/names.h"
#include "reporting/universe/open_loops.h"

using namespace reporting;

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
    if (!isAtStart) return;
    auto* startsWizard = new QCheckBox("Show this wizard when the program starts &without a universe");
    // The lambda below keeps this reference, so the settings must outlive the page.
    DesignerSettings& settings = wizard.Frame().Settings();
    startsWizard->setChecked(settings.startsWizard);
    layout->addWidget(startsWizard);
    // Stored at once, so that it holds also if the wizard is cancelled.
    connect(startsWizard, &QCheckBox::toggled, this, [&settings](bool isWanted) {
        settings.startsWizard = isWanted;
        (void)settings.Save();  // if that fails, it holds until the program ends
    });
}

bool WelcomePage::validatePage() {
    // The wizard's nextId reads this flag to choose between the strategies page and the classes
    // page after the connection.
    wizard.offersStrategies = offersStrategies->isChecked();
    return true;
}

// ---- Name and connection

// Null: there is no connection yet.
static const reporting::NamedConnection* firstOffered(reporting::ConnectionList& connections,
                                                      const UniverseDocument* openUniverse) {
    if (openUniverse)
        connections.AddOfUniverse(reporting::connectionOf(openUniverse->Universe().Definition()),
                                  openUniverse->Folder());
    return connections.All().empty() ? nullptr : &connections.All().front();
}

// The header declares manager before connection, and members are made in that order: the manager's
// list must exist, and firstOffered must have added to it, before the choice is built on it.
ConnectionPage::ConnectionPage(CreationWizard& ofWizard, const UniverseDocument* openUniverse)
    : wizard(ofWizard),
      name(new QLineEdit),
      connection(new reporting::ConnectionChoice(manager, firstOffered(manager.connections, openUniverse))) {
    setTitle("Name and Database");
    setSubTitle(
        "The connection says where the database is. The universe keeps a copy, without the password.");
    name->setMaxLength(int(longestName));
    registerField("name", name);
    auto* rows = new QFormLayout(this);
    rows->addRow("Na&me:", name);
    rows->addRow("&Connection:", connection);
    constexpr int rightToChangeConnections = 42;
    connection->LimitChanges(userRight(rightToChangeConnections));
}

void ConnectionPage::initializePage() {
    // Queued, because the wizard calls initializePage before it shows the page and may then set
    // the focus itself. The call runs once control is back in the event loop.
    QMetaObject::invokeMethod(
        name, [this] { name->setFocus(); }, Qt::QueuedConnection);
}

bool ConnectionPage::validatePage() {
    DesignerQuestions& ask = wizard.Frame().Ask();
    // A name of blanks only becomes empty here and is refused like a missing one. If the
    // connection is missing too, the message about the name comes first.
    std::string typed = withoutOuterBlanks(name->text().toStdString());
    const reporting::NamedConnection* chosen = connection->Selected();
    if (typed.empty() || !chosen) {
        ask.ShowMessage(typed.empty() ? "Give the universe a name."
                                      : "Choose a connection, or make a new one.");
        return false;
    }
    UniverseDraft::Identity identity{typed, chosen->name, chosen->text, chosen->parameters};
    // Begin is reached only if the new identity keeps what was made so far or the user accepts the
    // loss. What Attempt returns then decides whether the wizard goes on.
    if (wizard.Draft().LosesContentsBy(identity) &&
        !ask.ConfirmLoss("Another database has other tables: the classes that were made are lost. Change it?",
                         "Change"))
        return false;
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
    // The fields reach the draft only here, on Next. The wizard calls nextId and ReadProposals
    // after this, so both work with the new strategies.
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
    summary->setWordWrap(true);
    auto* layout = new QVBoxLayout(this);
    layout->addWidget(summary);
    layout->addStretch();
}

// Such as "film, city and 3 other tables have". Empty: all tables are joined.
static std::string textOfLoneTables(const Universe& universe) {
    // Collects the tables at both ends of the joins; a table that isn't among them is a lone one.
    std::set<ElementId> joined;
    for (const Join* join : universe.Joins()) {
        for (const JoinEnd& end : (*join)->ends) joined.insert(end.table);
    }
    std::vector<std::string> names;
    for (const Table* table : universe.Tables()) {
        if (!joined.contains(table->Id())) names.push_back((*table)->name);
    }
    // A single lone table gives "film has", so that the verb fits the sentence that the summary
    // continues.
    if (names.size() < 2) return names.empty() ? "" : names[0] + " has";
    constexpr std::size_t most = 12;
    bool areAll = names.size() <= most;
    // Up to 12 names are all listed, the last one after "and". With 15 names, the first 12 are
    // listed and this becomes "3 other tables". It must be made before the resize, which drops the
    // names that it copies or counts.
    std::string last =
        areAll ? names.back() : platform::countText(names.size() - most, "other table", "other tables");
    names.resize(areAll ? names.size() - 1 : most);
    std::string text;
    for (const std::string& name : names) text += (text.empty() ? "" : ", ") + name;
    return text + " and " + last + " have";
}

void SummaryPage::initializePage() {
    const Universe& universe = wizard.Draft().Universe();
    std::string text = "The universe has\n";
    text += "\n    " + platform::countText(universe.Classes().Count(), "class", "classes");
    text += "\n    " + platform::countText(universe.Objects().Count(), "object", "objects");
    text += "\n    " + platform::countText(universe.Joins().Count(), "join", "joins");
    // After a search that didn't end, a lack of joins says little about the tables, so no lone
    // ones are named. A universe with a single table isn't told about it either, as there is
    // nothing to join it to.
    if (!wizard.HasSearchedJoins())
        text +=
            "\n\nThe search for joins didn't come to its end. "
            "Back and Next repeats it, or Insert > Possible Joins finds them later.";
    else if (std::string lone = textOfLoneTables(universe); !lone.empty() && universe.Tables().Count() > 1)
        text += (universe.Joins().Count() == 0
                     ? "\n\nWithout joins, a query can ask a single table only."
                     : "\n\n" + lone + " no joins, and can't be queried together with other tables.") +
                " View > Structure shows the tables: drag a column to the one that has the same values, or "
                "let Insert > Possible Joins propose joins.";
    if (std::size_t loops = findOpenLoops(universe).size())
        text += "\n\nIts joins form " + platform::countText(loops, "loop that leaves", "loops that leave") +
                " questions two ways. The menu Structure finds the aliases or contexts that end loops.";
    summary->setText(QString::fromStdString(text));
}

void SummaryPage::cleanupPage() {
    // The draft was finished on the way to this page and will be finished again on the next Next,
    // so the earlier finishing is taken back first.
    wizard.Draft().TakeFinishBack();
}
