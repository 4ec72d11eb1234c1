#pragma once

#include <QWizardPage>
#include <vector>

#include "designeragent/windows/catalogue/database_tree.h"
#include "designeragent/wizard/universe_draft.h"

class CreationWizard;
class DraftTree;
class QPushButton;

// A page of the wizard with the database's offers on the left, the classes made of them on the right, and
// buttons between them.
class DraftPage : public QWizardPage {
    Q_OBJECT

public:
    void initializePage() override;
    bool validatePage() override;
    void cleanupPage() override;  // on Back

protected:
    explicit DraftPage(CreationWizard& ofWizard);

    // To be called before Place(), which adds the common buttons.
    QPushButton* AddButton(const QString& text, const std::function<void()>& action);
    void Place(QWidget& offers);
    void AddFrom(QTreeWidget& offers);  // by double-click, Return and dragging
    virtual void Add() = 0;             // adds what is selected on the left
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
