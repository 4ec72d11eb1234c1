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

bool isOneOf(const SqlPiece& piece, std::span<const std::string_view> words) {
    return std::ranges::any_of(words, [&](std::string_view word) { return piece.IsWord(word); });
}

// Either name may lack the owner.
bool isSameTable(const std::vector<std::string>& one, const std::vector<std::string>& other) {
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
        if (name[i] == '"' || name[i] == '`' || name[i] == '[' || name[i] == ']') isQuoted = !isQuoted;
        if (name[i] == '.' && !isQuoted) lastDot = i;
    }
    return lastDot;
}

Subqueries::Subqueries(std::string_view textToCut) : text(textToCut), pieces(cutSql(text)) {
    if (std::ranges::none_of(pieces, [](const SqlPiece& piece) { return piece.IsWord("select"); })) return;
    for (std::size_t piece = 0; piece < pieces.size(); piece++) Read(piece);
    std::erase_if(tables, [this](std::size_t table) { return Find(pieces[table].parts, table, true); });
    for (Query& query : queries) {
        for (Source& source : query.sources)
            if (source.table && !IsTable(*source.table)) source.table.reset();
    }
}

const Subqueries::Source* Subqueries::Find(const std::vector<std::string>& name, std::size_t piece,
                                           bool onlyWith) const {
    for (std::size_t query = queryOf.empty() ? 0 : queryOf[piece]; query != 0;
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

bool Subqueries::Is(std::size_t piece, std::string_view symbol) const {
    return piece < pieces.size() && pieces[piece].In(text) == symbol;
}

bool Subqueries::IsWord(std::size_t piece, std::string_view word) const {
    return piece < pieces.size() && pieces[piece].IsWord(word);
}

void Subqueries::Read(std::size_t piece) {
    Level& level = levels.back();
    queryOf.push_back(level.query);
    const bool isBehindTable = level.place == Place::behindTable || level.place == Place::condition;
    if (Is(piece, "(")) {
        Open();
    } else if (Is(piece, ")")) {
        if (levels.size() > 1) levels.pop_back();
    } else if (IsWord(piece, "select")) {
        BeginQuery(false);
    } else if (IsWord(piece, "with") && (piece == 0 || Is(piece - 1, "("))) {
        BeginQuery(true);
    } else if (IsWord(piece, "from") && level.isQuery && !IsWord(piece - 1, "distinct")) {
        level.place = Place::table;
    } else if (isBehindTable && (Is(piece, ",") || IsWord(piece, "join") || IsWord(piece, "straight_join"))) {
        level.place = Place::table;
    } else if (isBehindTable && isOneOf(pieces[piece], behindAllTables)) {
        level.place = Place::values;
    } else if (!pieces[piece].parts.empty()) {
        ReadName(piece);
    }
}

void Subqueries::ReadName(std::size_t piece) {
    Level& level = levels.back();
    const SqlPiece& name = pieces[piece];
    if (isOneOf(name, beforeNames)) return;
    if (level.place == Place::namesOfQueries) {
        queries[level.query].sources.push_back({name.parts, {}});
    } else if (level.place == Place::behindTable) {
        if (!isOneOf(name, behindTables)) NameSource(piece);
        level.place = Place::condition;
    } else if (level.place == Place::table) {
        level.place = Place::behindTable;
        if (name.kind == SqlPiece::Kind::call) return;
        queries[level.query].sources.push_back({name.parts, piece});
        tables.insert(piece);
    }
}

// Reads the alias of a table, which replaces the table's name, or of a query in parentheses.
void Subqueries::NameSource(std::size_t piece) {
    std::vector<Source>& sources = queries[levels.back().query].sources;
    const std::size_t named = piece - (IsWord(piece - 1, "as") ? 2 : 1);
    if (!sources.empty() && sources.back().table == named) sources.pop_back();
    sources.push_back({pieces[piece].parts, {}});
}

// Tables may be joined in parentheses.
void Subqueries::Open() {
    Level& level = levels.back();
    const bool isTable = level.place == Place::table;
    if (isTable) level.place = Place::behindTable;
    levels.push_back({level.query, level.query, isTable ? Place::table : Place::values});
}

void Subqueries::BeginQuery(bool isWith) {
    Level& level = levels.back();
    queries.push_back({level.around, isWith});
    level.query = queries.size() - 1;
    if (isWith) level.around = level.query;
    level.place = isWith ? Place::namesOfQueries : Place::values;
    level.isQuery = !isWith;
}

}  // namespace reporting
