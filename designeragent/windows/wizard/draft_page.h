#pragma once

#include <QWizardPage>
#include <vector>

#include "designeragent/windows/catalogue/database_tree.h"
#include "designeragent/wizard/universe_draft.h"

class CreationWizard;
class DraggableTree;
class DraftTree;
class QPushButton;

// The pages of the wizard for new universes that have what the database offers on the left, what was made of
// it on the right, and buttons between them.
class DraftPage : public QWizardPage {
    Q_OBJECT

public:
    void initializePage() override;
    bool validatePage() override;
    void cleanupPage() override;  // on the way back

protected:
    explicit DraftPage(CreationWizard& ofWizard);

    // Before Place, which adds the buttons of both pages.
    QPushButton* AddButton(const QString& text, const std::function<void()>& action);
    void Place(QWidget& offers);
    void AddFrom(DraggableTree& offers);  // by double-click, Return and dragging
    virtual void Add() = 0;               // what is selected on the left
    virtual void ShowButtons();
    virtual void ShowProposals();  // after they were read

    std::vector<DraftTable> TablesOf(std::vector<DatabaseTree::Choice> chosen);

    CreationWizard& wizard;
    DatabaseTree* database;
    DraftTree* made;

private:
    std::vector<QPushButton*> buttons;
    QPushButton *remove, *values;
    int shownProposals = 0;
};
