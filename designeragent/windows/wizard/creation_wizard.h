#pragma once

#include <QWizard>

#include "designeragent/windows/catalogue/database_tree.h"
#include "designeragent/windows/edited_universe.h"
#include "designeragent/wizard/universe_draft.h"

// Makes a universe from the tables of a database, in these steps: name and connection, classes of tables and
// columns, measures, joins. The universe has no file until the user saves it.
class CreationWizard : public QWizard, public EditedUniverse {
    Q_OBJECT

public:
    enum Page { welcomePage, connectionPage, strategiesPage, classesPage, measuresPage, summaryPage };

    // `isAtStart` adds the choice not to show the wizard at the next start. The connection of `openUniverse`
    // is offered too.
    explicit CreationWizard(DesignerFrame& programFrame, bool isAtStart = false,
                            const UniverseDocument* openUniverse = nullptr);
    ~CreationWizard() override;

    DesignerFrame& Frame() const override { return frame; }
    UniverseDocument& Document() const override { return draft->Document(); }
    QWidget* DialogParent() override { return this; }
    void AddSheet(PropertySheet&) override {}  // each tree closes its own sheet
    void Execute(DesignerCommand) override {}  // the commands concern open universes

    UniverseDraft& Draft() { return *draft; }
    bool offersStrategies = false;
    bool ProposesObjects() const;  // by a strategy
    bool HasMeasures() const;      // only without strategies for objects and tables

    // Reads what classes can be made of, if the database or the strategies have changed. Returns false if
    // that fails or the user stops it.
    bool ReadProposals();
    int ProposalsRead() const { return timesRead; }
    const DatabaseContents& Contents() const { return contents; }
    const std::vector<reporting::Candidate>& Candidates() const { return candidates; }
    bool HasSearchedJoins() const { return hasSearchedJoins; }  // false: the user stopped it, or it failed

    int nextId() const override;
    bool validateCurrentPage() override;
    void reject() override;  // asks first when something would be lost

private:
    void JoinTables();

    DesignerFrame& frame;
    std::unique_ptr<UniverseDraft> draft = std::make_unique<UniverseDraft>();
    DatabaseContents contents;
    std::vector<reporting::Candidate> candidates;
    std::vector<std::string> source;  // the connection and the strategies that were read
    reporting::DatabaseCapabilities sourceCan;
    int timesRead = 0;
    bool hasSearchedJoins = false;
};
