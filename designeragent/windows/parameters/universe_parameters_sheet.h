#pragma once

#include "designeragent/parameters/universe_parameters.h"
#include "designeragent/windows/designer_dialog.h"

class QTabWidget;
class StrategyFields;
class UniverseWindows;

// The parameters of a universe as a whole. OK stores all changes as one command.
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

// Asks for the name and the connection of a new universe, and closes the universe on Cancel.
void askForParameters(UniverseWindows& universe);
