#pragma once

#include <QWizardPage>
#include <vector>

#include "designeragent/wizard/universe_draft.h"

class CandidateTree;
class CreationWizard;
class DatabaseTree;
class DraftTree;
class QPushButton;
class QShortcut;
class QStackedWidget;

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
    void AddByEnterIn(QWidget& offers);  // while something is selected that can be added
    void EnableEnter(bool isEnabled);
    virtual void Add() = 0;  // what is selected on the left
    virtual void ShowButtons();
    virtual void ShowProposals();  // after they were read

    std::vector<DraftTable> ChosenTables();

    CreationWizard& wizard;
    DatabaseTree* database;
    DraftTree* made;

private:
    std::vector<QPushButton*> buttons;
    std::vector<QShortcut*> enterKeys;
    QPushButton *remove, *values;
    int shownProposals = 0;
};

class ClassesPage : public DraftPage {
    Q_OBJECT

public:
    explicit ClassesPage(CreationWizard& ofWizard);

protected:
    void Add() override;
    void ShowButtons() override;
    void ShowProposals() override;

private:
    void AddCandidates();

    QPushButton* add;
    QStackedWidget* offers;
    CandidateTree* candidates;
};

class MeasuresPage : public DraftPage {
    Q_OBJECT

public:
    explicit MeasuresPage(CreationWizard& ofWizard);
    void initializePage() override;

protected:
    void Add() override { AddMeasures(Measure::count); }
    void ShowButtons() override;

private:
    void AddMeasures(Measure measure);

    std::vector<QPushButton*> measures;  // by Measure
};
