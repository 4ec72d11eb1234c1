/*
 * Asks the server about the columns behind objects that conditions compare, and collects the
 * objects whose columns hold singles or bytes. Only numbers are asked about, and texts where the
 * product gives bytes. Databases without column types aren't asked, which leaves both sets empty.
 */
#include "reporting/databases/types/compared_columns.h"

#include <optional>
#include <set>
#include <string>

#include "reporting/databases/types/object_type.h"
#include "reporting/databases/types/side_question.h"

namespace reporting {

namespace {

// Finds parts of names, so that tinyblob and varbinary count too. Only lower case matches.
bool isOfBytes(const std::string& typeName) {
    return typeName.find("blob") != typeName.npos || typeName.find("binary") != typeName.npos ||
           typeName == "geometry";
}

}  // namespace

ComparedColumns comparedColumns(const std::vector<Query>& queries, const Universe& universe,
                                Connection& connection) {
    ComparedColumns found;
    std::set<ElementId> asked;
    const DatabaseProduct& product = connection.Product();
    if (!product.hasColumnTypes) return found;
    for (const Query& query : queries) {
        for (std::size_t place = 0; place < query.conditions.Count(); ++place) {
            const QueryCondition& condition = query.conditions.At(place);
            const Object* object =
                condition.isPredefined ? nullptr : universe.Objects().Find(condition.element);
            bool isAsked = object && ((*object)->type == ColumnType::number ||
                                      (product.givesBytes && (*object)->type == ColumnType::text));
            // The insertion comes last, so that it notes only objects that qualify; one that
            // stands in several conditions is asked about once.
            if (!isAsked || !asked.insert(object->Id()).second) continue;
            // The optional leaves room for having no answer, which puts the object in neither set.
            auto column = askAside(
                connection, [&] { return std::optional(columnInServer(universe, connection, **object)); });
            if (column && column->areSingles) found.singles.insert(object->Id());
            if (column && isOfBytes(column->typeName)) found.bytes.insert(object->Id());
        }
    }
    return found;
}

}  // namespace reporting
