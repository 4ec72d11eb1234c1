#pragma once

#include <QWizard>

#include "designeragent/windows/catalogue/database_tree.h"
#include "designeragent/windows/edited_universe.h"
#include "designeragent/wizard/universe_draft.h"

// Makes a universe from the tables of a database: its name and connection, classes of tables and columns,
// measures, and in the end the joins. There is no file before the user saves the universe.
class CreationWizard : public QWizard, public EditedUniverse {
    Q_OBJECT

public:
    enum Page { welcomePage, connectionPage, strategiesPage, classesPage, measuresPage, summaryPage };

    // At the start of the program the user may choose not to see it there any more. The connection of an open
    // universe is offered too.
    explicit CreationWizard(DesignerFrame& programFrame, bool isAtStart = false,
                            const UniverseDocument* openUniverse = nullptr);
    ~CreationWizard() override;

    DesignerFrame& Frame() const override { return frame; }
    UniverseDocument& Document() const override { return draft->Document(); }
    QWidget* DialogParent() override { return this; }
    void AddSheet(PropertySheet&) override {}  // each tree asks for what its own one hasn't applied
    void Execute(DesignerCommand) override {}  // they are about other universes

    UniverseDraft& Draft() { return *draft; }
    bool offersStrategies = false;
    bool ProposesObjects() const;  // by a strategy
    bool HasMeasures() const;      // a page for them: without strategies for objects and tables

    // What classes are made of, read again when another database or strategy was chosen. False: the user
    // knows why there is nothing.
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
    std::vector<std::string> source;  // of what was read: the connection and strategies
    reporting::DatabaseCapabilities sourceCan;
    int timesRead = 0;
    bool hasSearchedJoins = false;
};
