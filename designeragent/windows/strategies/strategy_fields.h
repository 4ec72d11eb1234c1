#pragma once

#include <QWidget>
#include <vector>

#include "designeragent/strategies/strategy_choices.h"

class QComboBox;

// Controls for the strategies of a universe.
class StrategyFields : public QWidget {
    Q_OBJECT

public:
    explicit StrategyFields(const reporting::UniverseDefinition& definition);
    void FillAnew();  // lists the strategies again and keeps the choice
    void Store(reporting::UniverseDefinition& definition) const;

private:
    void Fill(const reporting::UniverseDefinition& definition);

    struct Field {
        reporting::StrategyKind kind;
        QComboBox* choice;
    };
    std::vector<Field> fields;
};
