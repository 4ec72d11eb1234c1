/*
 * Declares pages of the wizard for new universes, from the connection to the summary. Each page
 * holds a reference to the CreationWizard and works through it on the same draft, so the wizard
 * must outlive its pages. Qt drives them through the overridden methods: initializePage prepares a
 * page, validatePage decides whether the user may go on, and cleanupPage runs on the way back.
 */
#pragma once

#include <QWizardPage>

#include "designeragent/wizard/universe_draft.h"
#include "outside/dac/connection_manager.h"

class CreationWizard;
class QCheckBox;
class QLabel;
class QLineEdit;
class QListWidget;
class QPushButton;
class QTreeWidget;

// The pages of the wizard for new universes, in their order.

class ConnectionPage : public QWizardPage {
    Q_OBJECT

public:
    explicit ConnectionPage(CreationWizard& ofWizard);
    bool validatePage() override;

private:
    void ShowConnections(const std::string& selected);

    CreationWizard& wizard;
    // The list widget shows these connections in the same order, so a row number is also an index
    // here.
    dac::ConnectionManager manager;
    QLineEdit* name;
    QListWidget* connections;
    QPushButton* edit;
    QCheckBox* startsWizard;
};

class ClassesPage : public QWizardPage {
    Q_OBJECT

public:
    explicit ClassesPage(CreationWizard& ofWizard);
    void initializePage() override;

private:
    void Add();
    void ShowClasses();
    void ShowButtons();

    CreationWizard& wizard;
    QTreeWidget *catalogue, *classes;
    QPushButton *add, *remove;
};

class MeasuresPage : public QWizardPage {
    Q_OBJECT

public:
    explicit MeasuresPage(CreationWizard& ofWizard);
    void initializePage() override;
    bool validatePage() override;  // joins the tables on the way to the summary

private:
    void Add(Measure measure);
    void ShowMeasures();

    CreationWizard& wizard;
    QTreeWidget *catalogue, *measures;
};

class SummaryPage : public QWizardPage {
    Q_OBJECT

public:
    explicit SummaryPage(CreationWizard& ofWizard);
    void initializePage() override;
    void cleanupPage() override;  // on the way back

private:
    CreationWizard& wizard;
    QLabel* summary;
};
