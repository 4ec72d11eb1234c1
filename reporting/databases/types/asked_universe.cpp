#include "reporting/databases/types/asked_universe.h"

#include <algorithm>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "reporting/databases/capabilities.h"
#include "reporting/databases/types/declared_digits.h"
#include "reporting/databases/types/object_type.h"
#include "reporting/databases/types/side_question.h"
#include "reporting/universe/item_sql.h"
#include "reporting/universe/sql_tables.h"
#include "reporting/universe/sql_text.h"
#include "reporting/universe/totals.h"

namespace reporting {

namespace {

// What is no number stays as it is, so that the query says so.
std::string numberIn(const std::string& text) {
    std::string digits = "trim(" + text + "\n, ' +-')";
    return "CASE WHEN " + digits + " GLOB '[0-9.]*' AND " + digits + " NOT GLOB '*[^0-9.]*' THEN CAST(" +
           text + "\n AS NUMERIC) ELSE " + text + "\n END";
}

std::string roundedTo(int digits, const std::string& number) {
    std::string rounded = "round(" + number + "\n, " + std::to_string(digits) + ')';
    // With many digits, SQLite makes 25.99999999999999 of 26. Its texts have 15 digits, which mend that.
    constexpr int mostExact = 7;
    return digits > mostExact ? "CAST(CAST(" + rounded + " AS TEXT) AS REAL)" : rounded;
}

// A number without its noise, where it has some: near one with so many digits behind the point it is that
// one, and no other has more than the kept ones. Texts among the numbers of a column stay. Whole amounts get
// a point as all others, since SQLite leaves the fraction out when it divides whole numbers.
std::string withoutNoise(const std::string& number, const std::vector<int>& likelyDigits,
                         std::optional<int> kept) {
    std::string text =
        "CASE WHEN typeof(" + number + "\n)" + (kept ? "='text'" : "<>'real'") + " THEN " + number + '\n';
    for (int digits : likelyDigits) {
        const std::string distance = "abs(" + number + "\n-" + roundedTo(digits, number) + ')';
        text += " WHEN " + distance + "<=1e-12*abs(" + number + "\n)";
        // Near a large number stands always one with so many digits, which proves nothing.
        if (!kept) text += " AND " + distance + "<1e-" + std::to_string(digits + 1);
        text += " THEN " + roundedTo(digits, number);
    }
    return text + " ELSE " + (kept ? roundedTo(*kept, number) : number + '\n') + " END";
}

class Completion {
public:
    Completion(Universe& askedUniverse, Connection& usedConnection)
        : universe(askedUniverse),
          connection(usedConnection),
          product(usedConnection.Product()),
          digits(askedUniverse, usedConnection) {}

    void Complete(const std::vector<Query>& queries) {
        for (const Query& query : queries) Gather(query);
        if (!product.comparableTypes.empty()) AskServer();
        for (ElementId id : gathered) CompleteObject(id);
    }

private:
    void Gather(const Query& query) {
        for (ElementId id : query.results) GatherObject(id, true);
        for (std::size_t place = 0; place < query.conditions.Count(); ++place) {
            const QueryCondition& condition = query.conditions.At(place);
            const PredefinedCondition* predefined =
                condition.isPredefined ? universe.Conditions().Find(condition.element) : nullptr;
            if (predefined) GatherReferred((*predefined)->where);
            if (!condition.isPredefined) GatherObject(condition.element, true);
        }
    }
    void GatherReferred(const std::string& text) {
        for (const ItemReference& reference : findReferences(universe, text)) {
            if (reference.item.kind == ElementKind::object && !reference.isWhere)
                GatherObject(reference.item.id, false);
        }
    }
    // Those that it refers to come first, as they become part of it.
    void GatherObject(ElementId id, bool isCompared) {
        if (isCompared) compared.insert(id);
        const Object* object = universe.Objects().Find(id);
        if (!object || !seen.insert(id).second) return;
        GatherReferred((*object)->select);
        gathered.push_back(id);
    }

    // About all at once, as each question takes its time. Only the server knows that a number is an amount of
    // money, and what its tables have beside texts, numbers and dates.
    void AskServer() {
        std::vector<ElementId> unsure;
        for (ElementId id : gathered) {
            const ObjectValues& object = **universe.Objects().Find(id);
            if (object.type == ColumnType::other || object.type == ColumnType::number ||
                typeOfText(universe, object).type == ColumnType::other)
                unsure.push_back(id);
        }
        if (unsure.empty()) return;
        const auto types = askAside(connection, [&] { return typesInServer(universe, connection, unsure); });
        const bool isOneWrong = types.empty();  // which leaves all without an answer
        for (std::size_t place = 0; place < unsure.size(); ++place) {
            const ObjectValues& object = **universe.Objects().Find(unsure[place]);
            told[unsure[place]] = isOneWrong ? AskAlone(object) : types[place];
        }
    }
    DatabaseType AskAlone(const ObjectValues& object) {
        return askAside(connection, [&] { return typeInDatabase(universe, connection, object); });
    }
    DatabaseType TypeOf(ElementId id, const ObjectValues& object) {
        if (auto known = told.find(id); known != told.end()) return known->second;
        return object.type == ColumnType::other ? AskAlone(object) : DatabaseType{object.type};
    }

    void CompleteObject(ElementId id) {
        ObjectValues values = **universe.Objects().Find(id);
        const DatabaseType found = TypeOf(id, values);
        const bool isOpen = values.type == ColumnType::other;
        if (isOpen) values.type = found.type;
        // What only refers to a text of json takes it apart.
        if (compared.contains(id) || values.type == ColumnType::number)
            values.select = comparableSelect(values, found.name, product);
        // MariaDB gives the values of BIT as bytes until it has computed with them.
        if (isOpen && product.givesBitsAsBytes && found.name == "bit")
            values.select = '(' + values.select + "\n)+0";
        if (!product.hasColumnTypes) {
            if (values.type == ColumnType::number) TakeTextsAsNumbers(values);
            LeaveNoiseOut(values);
        }
        universe.Objects().Put(std::move(values), id);
    }

    // SQLite compares and sorts amounts that a table keeps as texts, as imported ones do, by their letters.
    void TakeTextsAsNumbers(ObjectValues& object) {
        ColumnType type = typeOfText(universe, object).type;
        if (type != ColumnType::text && type != ColumnType::longText) return;
        std::vector<SqlPiece> pieces = cutSql(object.select);
        bool isTotal = !findTotals(expandIfWhole(universe, object.select)).empty();
        if (!isTotal) {
            object.select = numberIn(object.select);
        } else if (pieces.size() == 4) {  // max(column)
            object.select.replace(pieces[2].start, pieces[2].length,
                                  numberIn(std::string(pieces[2].In(object.select))));
        }
    }

    // Totals have the more noise the larger they are.
    void LeaveNoiseOut(ObjectValues& object) {
        constexpr int fewestOfQuotient = 12, furtherOfQuotient = 9;
        const std::size_t pieces = cutSql(object.select).size();
        bool isNoisy = false;
        SqlType type = typeOfText(universe, object, [&](const Table& table, const TableColumn& column) {
            DeclaredDigits::Digits found = digits.Of(table, column.name, pieces > 1);
            isNoisy = isNoisy || found.areFollowedByNoise;
            return found.count;
        });
        if (type.type != ColumnType::number) return;
        // What it refers to has lost its noise already, and becomes part of it: to name that several times,
        // on each level again, would make texts of megabytes.
        std::vector<ItemReference> references = findReferences(universe, object.select);
        bool refers = !references.empty();
        if (refers && references.front().length == object.select.size()) return;
        bool isTotal = !refers && !findTotals(object.select).empty();
        if (!type.digits) {
            if (isTotal) object.select = withoutNoise(object.select, {2, 4, 6}, std::nullopt);
            return;
        }
        bool computes = *type.digits > 0 && pieces > 1;
        if (!computes && !isNoisy) return;
        int kept = type.isQuotient ? std::max(fewestOfQuotient, *type.digits + furtherOfQuotient)
                                   : *type.digits + DeclaredDigits::keptBeyond;
        std::vector<int> likely;
        if (isTotal && !type.isQuotient) likely = {*type.digits};
        object.select = refers ? roundedTo(kept, object.select) : withoutNoise(object.select, likely, kept);
    }

    Universe& universe;
    Connection& connection;
    const DatabaseProduct& product;
    DeclaredDigits digits;
    std::set<ElementId> seen;
    std::set<ElementId> compared;            // as results and conditions are, unlike what they refer to
    std::vector<ElementId> gathered;         // in the order in which they are completed
    std::map<ElementId, DatabaseType> told;  // by a server
};

}  // namespace

void completeFor(const std::vector<Query>& queries, Universe& universe, Connection& connection) {
    useNamesOf(universe, namesFor(universe, connection));
    Completion(universe, connection).Complete(queries);
}

}  // namespace reporting
