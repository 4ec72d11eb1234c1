#pragma once

#include <QWidget>

#include "designeragent/windows/connections/connection_manager.h"
#include "reporting/universe/universe_definition.h"

class QFormLayout;
class QLabel;

// Pages of the universe parameters. They change the definition as soon as the user changes a control.
class DefinitionPage : public QWidget {
    Q_OBJECT

public:
    // A relative file of the database counts from the universe's folder.
    DefinitionPage(reporting::UniverseDefinition& universeDefinition, const std::string& folder);

Q_SIGNALS:
    void connectionChanged();

private:
    void Take(const reporting::NamedConnection& chosen);
    void ShowPlace();

    reporting::UniverseDefinition& definition;
    const std::string presentText;    // of the connection
    std::string presentTextWithPath;  // the same, as it stands among the connections
    reporting::ConnectionManager manager;
    QLabel* place;
};

class ControlsPage : public QWidget {
    Q_OBJECT

public:
    explicit ControlsPage(reporting::UniverseDefinition& definition);

private:
    // The usual limit is shown until there is another one.
    void AddLimit(QFormLayout& rows, const char* text, reporting::QueryControl& control, int usual, int unit,
                  const char* suffix);
};

class SqlOptionsPage : public QWidget {
    Q_OBJECT

public:
    explicit SqlOptionsPage(reporting::UniverseDefinition& definition);
};
