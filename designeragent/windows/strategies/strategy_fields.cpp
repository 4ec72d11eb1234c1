#include "designeragent/windows/strategies/strategy_fields.h"

#include <QComboBox>
#include <QFormLayout>
#include <QLabel>
#include <utility>

using namespace reporting;

StrategyFields::StrategyFields(const UniverseDefinition& definition,
                               std::optional<StrategyChoice> joinsOfNewUniverse)
    : unnamedJoins(std::move(joinsOfNewUniverse)) {
    auto* layout = new QFormLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    auto add = [&](StrategyKind kind, const char* label) {
        auto* choice = new QComboBox;
        auto* description = new QLabel;
        description->setWordWrap(true);
        description->setAlignment(Qt::AlignTop);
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
    Store(chosen);
    Fill(chosen);
}

void StrategyFields::Fill(const UniverseDefinition& definition) {
    for (const Field& field : fields) {
        field.choice->clear();
        auto offer = [&field](const StrategyChoice& offered) {
            field.choice->addItem(QString::fromStdString(offered.name),
                                  QString::fromStdString(offered.description));
        };
        bool hasUnnamed = field.kind == StrategyKind::joins && unnamedJoins;
        if (hasUnnamed) offer(*unnamedJoins);
        for (const StrategyChoice& offered : strategyChoices(field.kind, definition)) offer(offered);
        if (!hasUnnamed || !definition.joinStrategy.empty())
            field.choice->setCurrentText(QString::fromStdString(chosenStrategy(field.kind, definition)));
    }
}

void StrategyFields::Store(UniverseDefinition& definition) const {
    for (const Field& field : fields) {
        std::string chosen = field.choice->currentText().toStdString();
        if (field.kind == StrategyKind::joins && unnamedJoins)
            definition.joinStrategy = chosen == unnamedJoins->name ? "" : chosen;
        else
            chooseStrategy(field.kind, chosen, definition);
    }
}
