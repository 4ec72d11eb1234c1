#pragma once

#include <QWidget>

#include "designeragent/parameters/exchange_records.h"
#include "outside/dac/connection_manager.h"

class QFormLayout;
class QLabel;

// Pages of the universe parameters. They change their record as soon as the user changes a control.
namespace tolbeck {

class DefinitionPage : public QWidget {
    Q_OBJECT

public:
    explicit DefinitionPage(DefinitionExchange& definition);

Q_SIGNALS:
    void connectionChanged();

private:
    void ShowPlace();

    DefinitionExchange& record;
    dac::ConnectionManager manager;
    QLabel* place;
};

class ControlsPage : public QWidget {
    Q_OBJECT

public:
    explicit ControlsPage(ControlsExchange& controls);

private:
    // The usual limit is shown until there is another one.
    void AddLimit(QFormLayout& rows, const char* text, mavik::QueryControl& control, int usual, int unit,
                  const char* suffix);
};

class SqlOptionsPage : public QWidget {
    Q_OBJECT

public:
    explicit SqlOptionsPage(SqlOptionsExchange& options);
};

}  // namespace tolbeck
