#include "designeragent/windows/catalogue/table_data.h"

#include <QStringList>
#include <utility>

const QString TableData::type = "application/x-plinth-tables";

TableData::TableData(DatabaseContents ofDatabase, std::vector<reporting::CatalogueTable> chosen)
    : contents(std::move(ofDatabase)), tables(std::move(chosen)) {
    QStringList names;
    for (const reporting::CatalogueTable& table : tables)
        names << QString::fromStdString(contents.NameOf(table));
    setText(names.join(", "));
    setData(type, {});
}

const TableData* TableData::In(const QMimeData* data) {
    return qobject_cast<const TableData*>(data);
}
