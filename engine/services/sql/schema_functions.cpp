#include <algorithm>
#include <functional>
#include <memory>

#include "core/values/descriptor.h"
#include "platform/letter_case.h"
#include "platform/text.h"
#include "platform/text_parts.h"
#include "services/sql/result_columns.h"
#include "services/sql/sql_call.h"
#include "services/sql/variant_array.h"

// SQLGetSchema: what data sources, tables and columns there are, and what the driver tells of itself.

namespace {

enum Action : int16_t { dataSources = 1, tables = 4, columnsOfTable = 5 };

struct Information {
    int16_t action;
    SQLUSMALLINT code;
};
constexpr Information informations[] = {
    {6, SQL_USER_NAME},   {7, SQL_DATABASE_NAME},   {8, SQL_DATA_SOURCE_NAME},
    {9, SQL_DBMS_NAME},   {10, SQL_SERVER_NAME},    {11, SQL_OWNER_TERM},
    {12, SQL_TABLE_TERM}, {13, SQL_QUALIFIER_TERM}, {14, SQL_PROCEDURE_TERM},
};

// The index of the last element that a list of so many fills.
int32_t lastIndex(const VariantArray& list, int count) {
    return list.LowerBound() + count - 1;
}

}  // namespace

// The result of a catalogue function: `store` puts the fetched row into the list, or passes it over.
template <typename Store>
static int32_t listRows(SqlConnection& connection, std::function<SQLRETURN()> ask,
                        const std::vector<int>& resultColumns, VariantArray& list, Store&& store) {
    int32_t outcome = connection.Ask([&connection, ask] { return connection.Check(ask()); });
    if (platform::odbcSucceeded(static_cast<SQLRETURN>(outcome))) {
        auto columns = std::make_shared<SqlColumns>(connection);
        SQLRETURN result = columns->Choose(resultColumns);
        int count = 0;
        while (platform::odbcSucceeded(result) && count < list.Size().first) {
            result = columns->Fetch();
            if (platform::odbcSucceeded(result) && store(*columns, count)) count++;
        }
        outcome = platform::odbcSucceeded(result) || result == SQL_NO_DATA ? lastIndex(list, count) : result;
    }
    connection.CloseResult();
    return outcome;
}

static int32_t listTables(SqlConnection& connection, VariantArray& list) {
    constexpr int tableName = 3;
    const std::string types = "'TABLE','VIEW','ALIAS','SYSTEM TABLE','SYNONYM'";
    connection.CloseResult();
    auto ask = [&] {
        return connection.odbc.Tables(connection.statement, nullptr, 0, nullptr, 0, nullptr, 0,
                                      platform::odbcText(types), SQL_NTS);
    };
    return listRows(connection, ask, {tableName}, list, [&](const SqlColumns& columns, int row) {
        list.StoreForeignText({row, 0}, columns.Value(0).value_or(""), "The list of tables");
        return true;
    });
}

static int32_t listColumns(SqlConnection& connection, std::string_view table, VariantArray& list) {
    constexpr int tableName = 3, columnName = 4, typeName = 6;
    connection.CloseResult();
    auto ask = [&connection, name = platform::toUtf8(table)] {
        return connection.odbc.Columns(connection.statement, nullptr, 0, nullptr, 0, platform::odbcText(name),
                                       SQL_NTS, nullptr, 0);
    };
    // ODBC takes the name for a pattern, in which "_" stands for any character.
    return listRows(connection, ask, {tableName, columnName, typeName}, list,
                    [&](const SqlColumns& columns, int row) {
                        const std::string owner = platform::fromUtf8(columns.Value(0).value_or(""));
                        if (!platform::equalNoCase(owner, table)) return false;
                        list.StoreForeignText({row, 0}, columns.Value(1).value_or(""), "A column");
                        list.StoreForeignText({row, 1}, columns.Value(2).value_or(""), "A column");
                        return true;
                    });
}

// Goes on where the last call stopped, until the end was reached.
static int32_t listDataSources(SqlConnectionTable& connections, VariantArray& list) {
    int count = 0;
    while (count < list.Size().first) {
        std::string name;
        SQLRETURN result = connections.NextDataSource(name);
        if (result == SQL_NO_DATA) break;
        if (!platform::odbcSucceeded(result)) return result;
        list.StoreForeignText({count++, 0}, name, "The list of data sources");
    }
    return lastIndex(list, count);
}

static int32_t storeInformation(SqlConnection& connection, SQLUSMALLINT code, VariantArray& list) {
    auto text = std::make_shared<std::string>(longestSqlText, '\0');
    int32_t result = connection.Ask([&connection, code, text] {
        SQLSMALLINT length = 0;
        return connection.Check(
            connection.odbc.GetInfo(connection.handle, code, text->data(), longestSqlText, &length));
    });
    if (result == SQL_SUCCESS) list.StoreForeignText({0, 0}, text->c_str(), "The connection");
    return result;
}

static int32_t fill(VariantArray& list, int16_t action, std::string_view qualifier,
                    SqlConnectionTable& connections, SqlConnection& chosen) {
    if (action == dataSources) return listDataSources(connections, list);
    if (action == tables) return listTables(chosen, list);
    if (action == columnsOfTable)
        return list.Size().second < 2 ? SQL_ERROR : listColumns(chosen, qualifier, list);
    auto* information = std::ranges::find(informations, action, &Information::action);
    return information == std::end(informations) ? SQL_ERROR
                                                 : storeInformation(chosen, information->code, list);
}

ORX_VARIANT SQLGetSchema(int32_t connection, int16_t action, ORX_DESCR* qualifier, ORX_DESCR* result,
                         orxContext* context) {
    return sqlCall(*context, [&](SqlConnectionTable& connections) -> int32_t {
        SqlUse chosen(connections.Choose(connection));
        VariantArray list(*context, *result);
        if (!chosen || list.Dimensions() != (action == columnsOfTable ? 2 : 1)) return SQL_ERROR;
        const std::string_view name = platform::withoutFilling(textOf(*qualifier));
        int32_t outcome = fill(list, action, name, connections, *chosen);
        list.RequireWholeTexts();
        return outcome;
    });
}
