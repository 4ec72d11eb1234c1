#pragma once

#include "designeragent/parameters/universe_parameters.h"
#include "designeragent/windows/designer_dialog.h"

class QTabWidget;
class StrategyFields;
class UniverseWindows;

// What is said of a universe as a whole. All of it is changed as one command at OK.
class UniverseParametersSheet : public DesignerDialog {
    Q_OBJECT

public:
    enum Page { definitionPage, summaryPage, strategiesPage, controlsPage, sqlPage, linksPage };

    explicit UniverseParametersSheet(UniverseWindows& ofUniverse, Page first = definitionPage);
    void accept() override;

private:
    UniverseWindows& universe;
    UniverseParameters parameters;
    QTabWidget* pages;
    StrategyFields* strategies;
};

// Begins a universe that was just made with its name and connection. Without them it ends again.
void askForParameters(UniverseWindows& universe);
