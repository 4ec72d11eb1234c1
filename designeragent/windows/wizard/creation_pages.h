#pragma once

#include <QWizardPage>

#include "designeragent/windows/connections/connection_choice.h"

class CreationWizard;
class QCheckBox;
class QLabel;
class QLineEdit;
class StrategyFields;
class UniverseDocument;

// The first pages and the last one of the wizard for new universes. Those that make classes are DraftPages.

class WelcomePage : public QWizardPage {
    Q_OBJECT

public:
    WelcomePage(CreationWizard& ofWizard, bool isAtStart);
    bool validatePage() override;

private:
    CreationWizard& wizard;
    QCheckBox* offersStrategies;
};

class ConnectionPage : public QWizardPage {
    Q_OBJECT

public:
    ConnectionPage(CreationWizard& ofWizard, const UniverseDocument* openUniverse);
    void initializePage() override;
    void cleanupPage() override {}  // Back keeps the name, which Qt would reset
    bool validatePage() override;

private:
    CreationWizard& wizard;
    reporting::ConnectionManager manager;
    QLineEdit* name;
    reporting::ConnectionChoice* connection;
};

class StrategiesPage : public QWizardPage {
    Q_OBJECT

public:
    explicit StrategiesPage(CreationWizard& ofWizard);
    bool validatePage() override;

private:
    CreationWizard& wizard;
    StrategyFields* fields;
};

class SummaryPage : public QWizardPage {
    Q_OBJECT

public:
    explicit SummaryPage(CreationWizard& ofWizard);
    void initializePage() override;
    void cleanupPage() override;  // on Back

private:
    CreationWizard& wizard;
    QLabel* summary;
};
