/*
 * Builds one combo box with a description for each of three kinds of strategy, and writes the
 * chosen names into a definition on Store. The lists are filled once, in the constructor.
 */
#include "designeragent/windows/strategy_fields.h"

#include <QComboBox>
#include <QFormLayout>
#include <QLabel>

using namespace mavik;

StrategyFields::StrategyFields(const UniverseDefinition& definition) {
    auto* layout = new QFormLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    auto add = [&](StrategyKind kind, const char* label) {
        auto* choice = new QComboBox;
        auto* description = new QLabel;
        description->setWordWrap(true);
        std::vector<StrategyChoice> choices = strategyChoices(kind, definition);
        // The lambda needs its own copy of the choices, as the vector ends with `add`. Connecting
        // before the entries are added makes the first one show its description. The index is used
        // as it comes, so the box must not be emptied later: that would report -1.
        connect(choice, &QComboBox::currentIndexChanged, description, [description, choices](int chosen) {
            description->setText(QString::fromStdString(choices[std::size_t(chosen)].description));
        });
        for (const StrategyChoice& offered : choices) choice->addItem(QString::fromStdString(offered.name));
        choice->setCurrentText(QString::fromStdString(chosenStrategy(kind, definition)));
        layout->addRow(label, choice);
        layout->addRow("", description);
        fields.push_back({kind, choice});
    };
    add(StrategyKind::objects, "Propose &objects by:");
    add(StrategyKind::joins, "Find &joins by:");
    add(StrategyKind::tables, "List &tables by:");
}

void StrategyFields::Store(UniverseDefinition& definition) const {
    for (const Field& field : fields)
        chooseStrategy(field.kind, field.choice->currentText().toStdString(), definition);
}
