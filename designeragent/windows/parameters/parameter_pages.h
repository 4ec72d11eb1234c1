#pragma once

#include <QWidget>

#include "designeragent/parameters/exchange_records.h"
#include "designeragent/windows/connections/connection_manager.h"

class QFormLayout;
class QLabel;

// Pages of the universe parameters. They change their record as soon as the user changes a control.
class DefinitionPage : public QWidget {
    Q_OBJECT

public:
    // A relative file of the database counts from the universe's folder.
    DefinitionPage(DefinitionExchange& definition, const std::string& folder);

Q_SIGNALS:
    void connectionChanged();

private:
    void Take(const reporting::NamedConnection& chosen);
    void ShowPlace();

    DefinitionExchange& record;
    const std::string presentText;    // of the connection
    std::string presentTextWithPath;  // the same, as it stands among the connections
    reporting::ConnectionManager manager;
    QLabel* place;
};

class ControlsPage : public QWidget {
    Q_OBJECT

public:
    explicit ControlsPage(ControlsExchange& controls);

private:
    // The usual limit is shown until there is another one.
    void AddLimit(QFormLayout& rows, const char* text, reporting::QueryControl& control, int usual, int unit,
                  const char* suffix);
};

class SqlOptionsPage : public QWidget {
    Q_OBJECT

public:
    explicit SqlOptionsPage(SqlOptionsExchange& options);
};
