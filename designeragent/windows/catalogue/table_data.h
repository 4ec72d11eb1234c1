#pragma once

#include <QMimeData>
#include <vector>

#include "designeragent/catalogue/database_contents.h"

// Tables of the database on their way by drag and drop, within this program. Others see their names.
class TableData : public QMimeData {
    Q_OBJECT

public:
    TableData(DatabaseContents ofDatabase, std::vector<reporting::CatalogueTable> chosen);

    static const QString type;
    static const TableData* In(const QMimeData* data);  // null: there are none

    const DatabaseContents contents;
    const std::vector<reporting::CatalogueTable> tables;
};
