/*
 * Puts tables into a drag both as readable names and as records for other designers, and gets them
 * back from a drop.
 */
#include "designeragent/windows/catalogue/table_data.h"

#include <QStringList>
#include <utility>

#include "designeragent/catalogue/table_records.h"

const QString TableData::type = "application/x-plinth-tables";

TableData::TableData(DatabaseContents ofDatabase, std::vector<reporting::CatalogueTable> chosen)
    : dragged{std::move(chosen), std::move(ofDatabase)} {
    QStringList names;
    for (const reporting::CatalogueTable& table : dragged.tables)
        names << QString::fromStdString(dragged.contents->NameOf(table));
    setText(names.join(", "));
    setData(type, QByteArray::fromStdString(writeTableRecords(dragged.tables)));
}

DroppedTables TableData::In(const QMimeData& data) {
    // A drag within this program arrives as the same object and keeps its database contents; from
    // elsewhere there are only the records.
    if (const auto* own = qobject_cast<const TableData*>(&data)) return own->dragged;
    return {readTableRecords(data.data(type).toStdString()), std::nullopt};
}
