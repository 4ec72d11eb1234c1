/*
 * Reads an SQL text once, token by token, to learn which names belong to its subqueries. The
 * constructor drives a small state machine: a stack of levels, which grows with each open
 * parenthesis, says what a name means at this place, and the list of queries collects the tables
 * and aliases found there. Later lookups start at the query noted for a token and go outwards.
 */
#include "reporting/universe/subqueries.h"

#include <algorithm>
#include <array>
#include <span>

#include "platform/unicode_case.h"

namespace reporting {

namespace {

// The keywords that may stand between FROM or JOIN and a name. Other keywords are names there, as some
// databases allow: from call, release r
constexpr auto beforeNames = std::to_array<std::string_view>({"as", "lateral", "only", "recursive"});
constexpr auto behindTables = std::to_array<std::string_view>(
    {"on", "using", "left", "right", "full", "inner", "outer", "cross", "natural", "tablesample", "partition",
     "use", "force", "ignore", "with", "indexed", "not"});
constexpr auto behindAllTables =
    std::to_array<std::string_view>({"where", "group", "having", "order", "limit", "window", "union",
                                     "except", "intersect", "minus", "offset", "fetch", "for"});

bool isOneOf(const SqlToken& token, std::span<const std::string_view> words) {
    return std::ranges::any_of(words, [&](std::string_view word) { return token.IsWord(word); });
}

// Either name may lack the owner.
bool isSameTable(const std::vector<std::string>& one, const std::vector<std::string>& other) {
    // Compares only the parts that both names have, from the end: sale matches archive.sale, but
    // public.sale doesn't match it.
    const auto count = std::ptrdiff_t(std::min(one.size(), other.size()));
    return std::equal(one.end() - count, one.end(), other.end() - count, [](const auto& a, const auto& b) {
        return platform::toLowerUnicode(a) == platform::toLowerUnicode(b);
    });
}

}  // namespace

std::size_t lengthOfTable(std::string_view name) {
    bool isQuoted = false;
    std::size_t lastDot = 0;
    for (std::size_t i = 0; i < name.size(); i++) {
        // Each of these characters toggles the state: in "a.b".c the dot at 2 is skipped and 5
        // returned. Without a dot the result is 0.
        if (name[i] == '"' || name[i] == '`' || name[i] == '[' || name[i] == ']') isQuoted = !isQuoted;
        if (name[i] == '.' && !isQuoted) lastDot = i;
    }
    return lastDot;
}

Subqueries::Subqueries(std::string_view tokenizedText) : text(tokenizedText), tokens(tokenizeSql(text)) {
    if (std::ranges::none_of(tokens, [](const SqlToken& token) { return token.IsWord("select"); })) return;
    for (std::size_t token = 0; token < tokens.size(); token++) Read(token);
    // Names that WITH defines are no tables of the database. All tokens must be read before, since
    // a query may use a name that comes later in the same WITH.
    std::erase_if(tables, [this](std::size_t table) { return Find(tokens[table].parts, table, true); });
    for (Query& query : queries) {
        for (Source& source : query.sources)
            if (source.table && !IsTable(*source.table)) source.table.reset();
    }
}

const Subqueries::Source* Subqueries::Find(const std::vector<std::string>& name, std::size_t token,
                                           bool onlyWith) const {
    // Goes from the innermost query outwards, so an inner alias hides an outer one. Query 0 ends
    // the search, as does an empty queryOf in a text without SELECT.
    for (std::size_t query = queryOf.empty() ? 0 : queryOf[token]; query != 0;
         query = queries[query].around) {
        if (onlyWith && !queries[query].isWith) continue;
        const Source* found = nullptr;
        for (const Source& source : queries[query].sources) {
            if (!isSameTable(source.name, name)) continue;
            if (source.name.size() == name.size()) return &source;  // sample before archive.sample
            if (!found) found = &source;
        }
        if (found) return found;
    }
    return nullptr;
}

bool Subqueries::Is(std::size_t token, std::string_view symbol) const {
    return token < tokens.size() && tokens[token].In(text) == symbol;
}

bool Subqueries::IsWord(std::size_t token, std::string_view word) const {
    return token < tokens.size() && tokens[token].IsWord(word);
}

void Subqueries::Read(std::size_t token) {
    Level& level = levels.back();
    // Noted before the token takes effect, so a SELECT still belongs to the query read so far.
    // Tokens must come once each and in order, or the indexes shift.
    queryOf.push_back(level.query);
    const bool isBehindTable = level.place == Place::behindTable || level.place == Place::condition;
    if (Is(token, "(")) {
        Open();
    } else if (Is(token, ")")) {
        // The first level stays even if the text closes too many parentheses, as levels.back()
        // needs one.
        if (levels.size() > 1) levels.pop_back();
    } else if (IsWord(token, "select")) {
        BeginQuery(false);
    } else if (IsWord(token, "with") && (token == 0 || Is(token - 1, "("))) {
        BeginQuery(true);
    } else if (IsWord(token, "from") && level.isQuery && !IsWord(token - 1, "distinct")) {
        // The FROM in extract(year from s.day) stands at a level without its own SELECT, the one
        // in "is distinct from" behind DISTINCT; neither names a table.
        level.place = Place::table;
    } else if (isBehindTable && (Is(token, ",") || IsWord(token, "join") || IsWord(token, "straight_join"))) {
        level.place = Place::table;
    } else if (isBehindTable && isOneOf(tokens[token], behindAllTables)) {
        level.place = Place::values;
    } else if (!tokens[token].parts.empty()) {
        ReadName(token);
    }
}

void Subqueries::ReadName(std::size_t token) {
    Level& level = levels.back();
    const SqlToken& name = tokens[token];
    if (isOneOf(name, beforeNames)) return;
    if (level.place == Place::namesOfQueries) {
        queries[level.query].sources.push_back({name.parts, {}});
    } else if (level.place == Place::behindTable) {
        if (!isOneOf(name, behindTables)) NameSource(token);
        level.place = Place::condition;
    } else if (level.place == Place::table) {
        // Moves on even for a function, which is no table but may have an alias behind it.
        level.place = Place::behindTable;
        if (name.kind == SqlToken::Kind::call) return;
        queries[level.query].sources.push_back({name.parts, token});
        tables.insert(token);
    }
}

// Reads the alias of a table, which replaces the table's name, or of a query in parentheses.
void Subqueries::NameSource(std::size_t token) {
    std::vector<Source>& sources = queries[levels.back().query].sources;
    // In "sale as s" the table stands two tokens before s, in "sale s" one. Behind a parenthesis
    // no table matches, and the alias is just added.
    const std::size_t named = token - (IsWord(token - 1, "as") ? 2 : 1);
    if (!sources.empty() && sources.back().table == named) sources.pop_back();
    sources.push_back({tokens[token].parts, {}});
}

// Tables may be joined in parentheses.
void Subqueries::Open() {
    Level& level = levels.back();
    const bool isTable = level.place == Place::table;
    // An alias may follow the closing parenthesis, so the outer level moves on, while the inner
    // one still expects a table and adds it to the same query.
    if (isTable) level.place = Place::behindTable;
    levels.push_back({level.query, level.query, isTable ? Place::table : Place::values});
}

void Subqueries::BeginQuery(bool isWith) {
    Level& level = levels.back();
    // A second SELECT at this level, as behind UNION, gets the same query around it and so doesn't
    // see the first one's aliases.
    queries.push_back({level.around, isWith});
    level.query = queries.size() - 1;
    // This places the SELECT that follows the WITH inside it, where it finds the names of its
    // queries.
    if (isWith) level.around = level.query;
    level.place = isWith ? Place::namesOfQueries : Place::values;
    level.isQuery = !isWith;
}

}  // namespace reporting
