/*
 * Lets the user choose a strategy for objects, joins and tables, each in a combo box with its
 * description below. Fill lists the choices and selects the one in a definition, Store writes the
 * selection back, and FillAnew joins the two.
 */
#include "designeragent/windows/strategies/strategy_fields.h"

#include <QComboBox>
#include <QFormLayout>
#include <QLabel>

using namespace reporting;

StrategyFields::StrategyFields(const UniverseDefinition& definition) {
    auto* layout = new QFormLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    auto add = [&](StrategyKind kind, const char* label) {
        auto* choice = new QComboBox;
        auto* description = new QLabel;
        description->setWordWrap(true);
        description->setAlignment(Qt::AlignTop);
        // Connected before Fill adds entries, so that the first one already shows its description.
        // Clearing the box reports index -1, for which itemData is empty, and so empties the
        // label.
        connect(choice, &QComboBox::currentIndexChanged, description, [description, choice](int chosen) {
            description->setText(choice->itemData(chosen).toString());
        });
        layout->addRow(label, choice);
        layout->addRow("", description);
        fields.push_back({kind, choice});
    };
    add(StrategyKind::objects, "Propose &objects by:");
    add(StrategyKind::joins, "Find &joins by:");
    add(StrategyKind::tables, "List &tables by:");
    Fill(definition);
}

void StrategyFields::FillAnew() {
    UniverseDefinition chosen;
    // The choice has to be read before Fill clears the boxes.
    Store(chosen);
    Fill(chosen);
}

void StrategyFields::Fill(const UniverseDefinition& definition) {
    for (const Field& field : fields) {
        field.choice->clear();
        for (const StrategyChoice& offered : strategyChoices(field.kind, definition))
            field.choice->addItem(QString::fromStdString(offered.name),
                                  QString::fromStdString(offered.description));
        // If the name isn't in the list, a box that can't be edited ignores this and stays at its
        // first entry.
        field.choice->setCurrentText(QString::fromStdString(chosenStrategy(field.kind, definition)));
    }
}

void StrategyFields::Store(UniverseDefinition& definition) const {
    for (const Field& field : fields)
        chooseStrategy(field.kind, field.choice->currentText().toStdString(), definition);
}
