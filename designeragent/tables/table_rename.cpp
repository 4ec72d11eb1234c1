/*
 * Works out new names for one or several tables from parts that are edited together. The
 * constructor fills the parts with what the tables have in common and remembers this as shared.
 * Names then compares the two: a part that differs from shared was edited and goes to all tables,
 * while the others are read again from each table.
 */
#include "designeragent/tables/table_rename.h"

#include <utility>

#include "platform/lists_in_words.h"
#include "platform/unicode_case.h"
#include "reporting/universe/item_sql.h"
#include "reporting/universe/sql_text.h"

using reporting::ElementId;

TableRename::TableRename(const reporting::Universe& ofUniverse, std::vector<ElementId> renamed)
    : universe(ofUniverse), tables(std::move(renamed)) {
    // There must be at least one table. For db.x.T1 and db.y.T2 the qualifier stays "db", and the
    // owner is cleared because it differs.
    shared = PartsOf(tables.front());
    for (ElementId table : tables) {
        Parts own = PartsOf(table);
        if (own.qualifier != shared.qualifier) shared.qualifier.clear();
        if (own.owner != shared.owner) shared.owner.clear();
    }
    if (!IsOne()) shared.name.clear();
    parts = shared;
}

TableRename::Parts TableRename::PartsOf(ElementId table) const {
    std::vector<std::string> written = reporting::splitTableName((*universe.Tables().Find(table))->name);
    std::size_t count = written.size();
    // Counts from the end, since the front parts are optional: x.T1 has the owner "x" and no
    // qualifier.
    return {count > 2 ? written[count - 3] : "", count > 1 ? written[count - 2] : "", written[count - 1]};
}

std::map<ElementId, std::string> TableRename::Names() const {
    std::map<ElementId, std::string> names;
    for (ElementId table : tables) {
        Parts own = PartsOf(table);
        // If the owners differ, the shared one is empty, and leaving it empty keeps x and y.
        // Clearing an owner that was shared removes it from all tables.
        if (parts.qualifier != shared.qualifier) own.qualifier = parts.qualifier;
        if (parts.owner != shared.owner) own.owner = parts.owner;
        if (IsOne()) own.name = parts.name;
        std::vector<std::string> written{own.name};
        // Each part goes to the front, so the owner must come before the qualifier: T1, x.T1,
        // db.x.T1.
        for (const std::string& before : {own.owner, own.qualifier}) {
            if (!before.empty()) written.insert(written.begin(), before);
        }
        // An empty name gives an empty result instead of a lone owner or qualifier.
        std::string name = own.name.empty() ? "" : reporting::joinTableName(written);
        // The letter case applies to the joined name, so it changes the qualifier and owner too,
        // even where these weren't edited.
        if (letterCase == LetterChange::upper) name = platform::toUpperUnicode(name);
        if (letterCase == LetterChange::lower) name = platform::toLowerUnicode(name);
        names[table] = name;
    }
    return names;
}

std::string textOfFormerNames(const reporting::Universe& universe, const reporting::Selection& elements) {
    if (elements.empty()) return "";
    std::vector<std::string> names;
    for (reporting::ElementReference element : elements)
        names.push_back(element.kind == reporting::ElementKind::join
                            ? (*universe.Joins().Find(element.id))->text
                            : pathOfItem(universe, element));
    return "A query within the SQL text of " + platform::namesText(names) +
           " may still mean a table by its former name. Look at what stands behind FROM there.";
}
