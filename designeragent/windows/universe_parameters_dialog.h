#pragma once

#include <QDialogButtonBox>
#include <set>

#include "designeragent/windows/designer_dialog.h"
#include "outside/dac/connection_manager.h"
#include "outside/mavik/universe/universe.h"

class QCheckBox;
class QLineEdit;
class QListWidget;
class QPlainTextEdit;
class QSpinBox;
class QTabWidget;
class StrategyFields;
class UniverseWindows;

// What is said of a universe as a whole. All of it is changed as one command at OK.
class UniverseParametersDialog : public DesignerDialog {
    Q_OBJECT

public:
    explicit UniverseParametersDialog(UniverseWindows& ofUniverse);
    void accept() override;

private:
    struct Limit {
        mavik::Control control;
        int unit;  // of what is shown, in what is stored
        QCheckBox* isOn;
        QSpinBox* value;
    };

    QWidget* DefinitionPage();
    QWidget* SummaryPage();
    QWidget* StrategiesPage();
    QWidget* QueriesPage();
    QWidget* LinksPage();
    void ShowConnections(const std::string& selected);
    void EndLinks(std::set<std::uint32_t>& ended);
    void Store(mavik::Universe& changed) const;

    UniverseWindows& universe;
    dac::ConnectionManager manager;
    QLineEdit *name, *description;
    QListWidget *connections, *links;
    QPlainTextEdit* comments;
    StrategyFields* strategies;
    QCheckBox* leavesOutRepeated;
    std::vector<Limit> limits;
    std::set<std::uint32_t> removedLinks, adoptedLinks;
};
