/*
 * Shows the parameters of a universe on tabs and stores them together on OK. Most pages are given
 * parts of one shared `parameters` object, while the strategy fields keep their own values and
 * hand them over when `parameters` asks for them. If storing fails, the sheet stays open. For a
 * new universe the same sheet is opened without blocking, and its rejection closes the universe.
 */
#include "designeragent/windows/parameters/universe_parameters_sheet.h"

#include <QDialogButtonBox>
#include <QMainWindow>
#include <QTabWidget>
#include <QVBoxLayout>

#include "designeragent/windows/parameters/parameter_links_page.h"
#include "designeragent/windows/parameters/parameter_pages.h"
#include "designeragent/windows/strategies/strategy_fields.h"
#include "designeragent/windows/universe_windows.h"

UniverseParametersSheet::UniverseParametersSheet(UniverseWindows& ofUniverse, Page first)
    : DesignerDialog(&ofUniverse.Frame().Window(), "Dsgn Unv Prm"),
      universe(ofUniverse),
      parameters(universe.Document()),
      pages(new QTabWidget),
      strategies(new StrategyFields(universe.Document().Universe().Definition())) {
    setWindowTitle("Universe Parameters");
    auto* definition = new DefinitionPage(parameters.definition, universe.Document().Folder());
    // The strategies are refilled when the connection changes. They are created in the initializer
    // list, so they exist before this page can send the signal.
    connect(definition, &DefinitionPage::connectionChanged, strategies, &StrategyFields::FillAnew);
    pages->addTab(definition, "&Definition");
    pages->addTab(new ParameterSummaryPage(universe.Document().Universe(), parameters.definition.comments),
                  "&Summary");
    auto* strategiesTab = new QWidget;
    auto* strategyRows = new QVBoxLayout(strategiesTab);
    strategyRows->addWidget(strategies);
    strategyRows->addStretch();
    pages->addTab(strategiesTab, "Strate&gies");
    pages->addTab(new ControlsPage(parameters.definition), "L&imits");
    pages->addTab(new SqlOptionsPage(parameters.definition), "S&QL");
    pages->addTab(new ParameterLinksPage(universe, parameters.links), "Lin&ks");
    // The values of Page are tab indexes, so the tabs must be added in the order of that enum:
    // sqlPage is 4 and "S&QL" is the fifth tab added.
    pages->setCurrentIndex(first);
    auto* ends = new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel);
    auto* layout = new QVBoxLayout(this);
    layout->addWidget(pages);
    layout->addWidget(ends);
    if (first == definitionPage) definition->setFocus();
    // The strategy fields have no reference into `parameters`, so without this hook their values
    // would not reach the definition that is stored.
    parameters.changeMore = [this](reporting::UniverseDefinition& changed) { strategies->Store(changed); };
}

void UniverseParametersSheet::accept() {
    if (universe.Frame().Attempt([&] { parameters.Store(); })) QDialog::accept();
}

void askForParameters(UniverseWindows& universe) {
    auto* sheet = new UniverseParametersSheet(universe);
    sheet->setAttribute(Qt::WA_DeleteOnClose);
    QObject::connect(sheet, &QDialog::rejected, &universe, &UniverseWindows::Close);
    // The sheet refers to the universe and must not outlive it. The signal can come from the
    // sheet's own rejection, by way of Close, so the sheet is deleted later and not while its
    // handler still runs.
    QObject::connect(&universe, &UniverseWindows::closed, sheet, [sheet] {
        sheet->hide();
        sheet->deleteLater();
    });
    sheet->open();
}
