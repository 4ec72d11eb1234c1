/*
 * Packs a list of tables into one string and unpacks it again. Both directions carry the last
 * qualifier and owner along, so these are written just where they change.
 */
#include "designeragent/catalogue/table_records.h"

#include <algorithm>

using reporting::CatalogueTable;

namespace {

enum Kind : char { end = 0, qualifier = 1, owner = 2, table = 3 };

void addRecord(std::string& records, Kind kind, const std::string& text) {
    (records += kind) += text;
    records += '\0';
}

}  // namespace

std::string writeTableRecords(const std::vector<CatalogueTable>& tables) {
    std::string records;
    CatalogueTable last;
    for (const CatalogueTable& written : tables) {
        // Two tables of owner x without a qualifier give an owner record x and two table records.
        // A change back to an empty qualifier is written too, as a record with empty text, or the
        // reader would keep the old one.
        if (written.qualifier != last.qualifier) addRecord(records, qualifier, written.qualifier);
        if (written.owner != last.owner) addRecord(records, owner, written.owner);
        addRecord(records, table, written.name);
        last = written;
    }
    return records += end;
}

std::vector<CatalogueTable> readTableRecords(std::string_view records) {
    std::vector<CatalogueTable> tables;
    CatalogueTable next;
    while (!records.empty() && records[0] != end) {
        // If the last record lacks its zero byte, its text reaches to the end of the input.
        std::size_t length = std::min(records.find('\0'), records.size());
        std::string text(records.substr(1, length - 1));
        switch (records[0]) {
            case qualifier: next.qualifier = text; break;
            case owner: next.owner = text; break;
            case table:
                next.name = text;
                tables.push_back(next);
                break;
            default: break;
        }
        // The minimum keeps the step within the input when no zero byte follows.
        records.remove_prefix(std::min(length + 1, records.size()));
    }
    return tables;
}
