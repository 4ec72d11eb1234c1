/*
 * Asks the driver what its database can do and how it writes names, and gathers the answers in
 * DatabaseCapabilities. readSqlNames may also run a query for this, while namesFor asks for the
 * quote alone and takes the letter case from the universe. The last two functions look only at the
 * universe's parameters.
 */
#include "reporting/databases/capabilities.h"

#include <algorithm>

#include "platform/character_kinds.h"
#include "platform/letter_case.h"

namespace reporting {

namespace {

// A parameter is off if it is empty or begins with "N", as "No" does.
bool isOn(const UniverseDefinition& definition, std::string_view parameter) {
    return std::ranges::any_of(definition.connectionParameters, [&](const auto& given) {
        // The name counts in any letter case: no_distinct=Y is on, and NO_DISTINCT=none is off, as
        // it begins with an n.
        return platform::equalNoCase(given.first, parameter) && !given.second.empty() &&
               platform::toUpper(given.second[0]) != 'N';
    });
}

}  // namespace

std::string DatabaseCapabilities::InvalidCharacterIn(const std::string& name) const {
    for (char c : name) {
        // Bytes from 0x80 on are parts of characters beyond ASCII and are let through, so the
        // result is always a whole character.
        const bool isUsual = platform::isLetterOrDigit(c) || (c & 0x80) || c == '_';
        if (!isUsual && specialCharacters.find(c) == specialCharacters.npos) return {c};
    }
    return "";
}

static std::string readQuote(Connection& connection) {
    const std::string quote = connection.Information(SQL_IDENTIFIER_QUOTE_CHAR);
    // ODBC gives a blank for a database without quotes. Then, and for a quote of several
    // characters, the default of SqlNames is used.
    return quote.size() == 1 && quote != " " ? quote : SqlNames().quote;  // some databases have none
}

SqlNames readSqlNames(Connection& connection) {
    SqlNames names{.quote = readQuote(connection)};
    const std::uint32_t letterCase = connection.Number(SQL_IDENTIFIER_CASE);
    if (letterCase == SQL_IC_UPPER) names.unquoted = LetterCase::upper;
    if (letterCase == SQL_IC_LOWER) names.unquoted = LetterCase::lower;
    const std::string query(connection.Product().caseQuery);
    // A product with a query of its own is asked directly, and there "0" means that case matters.
    // The query has to give a row, as the first one is read unconditionally.
    names.areTablesCaseSensitive =
        query.empty()
            ? letterCase == SQL_IC_SENSITIVE
            : connection.Read(query, {}, {{"case", ValueType::text}}).columns.at(0).ExactText(0) == "0";
    return names;
}

SqlNames namesFor(const Universe& universe, Connection& connection) {
    // `areTablesCaseSensitive` isn't asked for here and keeps its default.
    return {.quote = readQuote(connection), .unquoted = universe.Definition().sqlNames.unquoted};
}

DatabaseCapabilities readCapabilities(Connection& connection) {
    DatabaseCapabilities capabilities;
    capabilities.hasOuterJoins = connection.Information(SQL_OUTER_JOINS) != "N";
    // Drivers of known databases report less than these can do.
    capabilities.hasOuterJoinsByAnyComparison =
        connection.Product().id != DatabaseProduct::Id::other ||
        connection.Number(SQL_OJ_CAPABILITIES) & SQL_OJ_ALL_COMPARISON_OPS;
    capabilities.names = readSqlNames(connection);
    capabilities.hasQualifiers = connection.Information(SQL_CATALOG_NAME) == "Y";
    capabilities.hasOwners = connection.Number(SQL_SCHEMA_USAGE) != 0;
    SQLUINTEGER functions = connection.Number(SQL_TIMEDATE_FUNCTIONS);
    capabilities.knowsPeriods = {(functions & SQL_FN_TD_YEAR) != 0, (functions & SQL_FN_TD_QUARTER) != 0,
                                 (functions & SQL_FN_TD_MONTH) != 0};
    // The first entry decides for all three periods, so a product has to define all of them or
    // none.
    if (!connection.Product().periods[0].empty()) capabilities.knowsPeriods = {true, true, true};
    capabilities.specialCharacters = connection.Information(SQL_SPECIAL_CHARACTERS);
    return capabilities;
}

bool allowsDistinct(const UniverseDefinition& definition) {
    return !isOn(definition, "NO_DISTINCT");
}

bool allowsOuterJoins(const UniverseDefinition& definition) {
    return !isOn(definition, "NO_OUTER_JOIN");
}

}  // namespace reporting
