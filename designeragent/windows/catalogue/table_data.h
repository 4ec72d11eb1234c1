#pragma once

#include <QMimeData>
#include <optional>
#include <vector>

#include "designeragent/catalogue/database_contents.h"

struct DroppedTables {
    std::vector<reporting::CatalogueTable> tables{};
    std::optional<DatabaseContents> contents{};  // nothing: dragged from another program
};

// Tables of the database in drag and drop, also between designers. Other programs get their names as a text.
class TableData : public QMimeData {
    Q_OBJECT

public:
    TableData(DatabaseContents ofDatabase, std::vector<reporting::CatalogueTable> chosen);

    static const QString type;
    static DroppedTables In(const QMimeData& data);

private:
    const DroppedTables dragged;
};
