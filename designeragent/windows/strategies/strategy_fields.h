#pragma once

#include <QWidget>
#include <vector>

#include "designeragent/strategies/strategy_choices.h"

class QComboBox;

// The choice of a universe's strategies, for the pages that offer it.
class StrategyFields : public QWidget {
    Q_OBJECT

public:
    explicit StrategyFields(const mavik::UniverseDefinition& definition);
    void FillAnew();  // with the strategies that are there now; what is chosen stays
    void Store(mavik::UniverseDefinition& definition) const;

private:
    void Fill(const mavik::UniverseDefinition& definition);

    struct Field {
        mavik::StrategyKind kind;
        QComboBox* choice;
    };
    std::vector<Field> fields;
};
