#pragma once

#include <QWidget>
#include <vector>

#include "designeragent/strategies/strategy_choices.h"

class QComboBox;

// The choice of a universe's strategies, for the pages that offer it.
class StrategyFields : public QWidget {
    Q_OBJECT

public:
    explicit StrategyFields(const reporting::UniverseDefinition& definition);
    void FillAnew();  // with the strategies that are there now; what is chosen stays
    void Store(reporting::UniverseDefinition& definition) const;

private:
    void Fill(const reporting::UniverseDefinition& definition);

    struct Field {
        reporting::StrategyKind kind;
        QComboBox* choice;
    };
    std::vector<Field> fields;
};
