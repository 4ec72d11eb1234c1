#pragma once

#include <QWidget>

#include "designeragent/windows/connections/connection_manager.h"
#include "reporting/universe/universe.h"

class QFormLayout;
class QLabel;

// Pages of the universe parameters. They change the definition with each edit.
class DefinitionPage : public QWidget {
    Q_OBJECT

public:
    // `folder` is where a relative path of a database file begins.
    DefinitionPage(reporting::UniverseDefinition& universeDefinition, const std::string& folder);

Q_SIGNALS:
    void connectionChanged();

private:
    void UseConnection(const reporting::NamedConnection& chosen);
    void ShowPlace();

    reporting::UniverseDefinition& definition;
    const std::string presentText;    // of the connection
    std::string presentTextWithPath;  // the same with the full path of a database file
    reporting::ConnectionManager manager;
    QLabel* place;
};

class ControlsPage : public QWidget {
    Q_OBJECT

public:
    explicit ControlsPage(reporting::UniverseDefinition& definition);

private:
    // Proposes the usual limit until there is another one.
    void AddLimit(QFormLayout& rows, const char* text, reporting::QueryControl& control, int usual, int unit,
                  const char* suffix);
};

class SqlOptionsPage : public QWidget {
    Q_OBJECT

public:
    explicit SqlOptionsPage(reporting::UniverseDefinition& definition);
};

// When a universe was made and changed, what it has, and the comments on it.
class ParameterSummaryPage : public QWidget {
    Q_OBJECT

public:
    ParameterSummaryPage(const reporting::Universe& universe, std::string& comments);
};
