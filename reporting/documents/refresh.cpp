/*
 * Runs the queries of several data providers and replaces their rows only when all of the queries
 * have succeeded. refresh works in two passes: the first opens universes and connections and
 * collects one ResultSet per data provider, the second hands the results over. Data providers with
 * the same universe name share one Source, so the universe is opened once. Runtime errors on the
 * way are rethrown as a RefreshError that names the data provider. sqlOf makes the SQL text by the
 * same SqlOf, but opens no connection.
 */
#include "reporting/documents/refresh.h"

#include <algorithm>
#include <map>

#include "reporting/connections/text_author.h"
#include "reporting/databases/capabilities.h"
#include "reporting/databases/connection.h"
#include "reporting/databases/query/query_sql.h"
#include "reporting/files/universe_file.h"

namespace mavik {

namespace {

// A universe with its connection, which the data providers of one refresh share.
struct Source {
    std::shared_ptr<const UniverseFile> file;
    // Must stay below file: members are initialized in the order of their declaration, and the
    // connection is made from what file holds.
    Connection connection;

    Source(std::shared_ptr<const UniverseFile> universeFile, const RefreshSurroundings& surroundings)
        : file(std::move(universeFile)),
          connection(file->Universe().Definition().connectionText, file->Folder(),
                     dac::authorOf(file->Universe().Definition().connectionText, file->Folder())) {
        // Without this callback the connection keeps what its own text says about the user.
        if (!surroundings.account) return;
        Account account = surroundings.account(file->Universe().Definition());
        connection.UseAccount(account.user, account.password);
    }
};

// The callback hears of the failure before the error goes on to the caller, which still has to end
// the refresh.
void Connect(Source& source, int seconds, const RefreshSurroundings& surroundings) try {
    source.connection.Open(seconds);
} catch (const DatabaseError&) {
    if (surroundings.accountRefused) surroundings.accountRefused(source.file->Universe().Definition());
    throw;
}

// Of the data provider's limit and the universe's, the smaller one holds.
template <class Number>
Number Smaller(Number limit, const QueryControl& control) {
    // 0 means no limit on either side. With a control of 500, a limit of 200 stays 200, and a
    // limit of 0 becomes 500; if the control is off, the limit is returned as it is.
    if (!control.isOn || control.value <= 0) return limit;
    auto other = static_cast<Number>(control.value);
    return limit ? std::min(limit, other) : other;
}

// Data providers have no limit of characters, so 0 is passed and the universe alone decides.
// mostSeconds bounds the answer and the fetching separately, not their sum.
QueryLimits LimitsOf(const DataProviderDefinition& provider, const UniverseDefinition& universe) {
    return {.rows = Smaller(provider.mostRows, universe[Control::rows]),
            .characters = Smaller(std::size_t{0}, universe[Control::textLength]),
            .secondsToAnswer = Smaller(provider.mostSeconds, universe[Control::answerTime]),
            .secondsToFetch = Smaller(provider.mostSeconds, universe[Control::fetchTime])};
}

std::string SqlOf(const DataProviderDefinition& provider, const Universe& universe,
                  const QuerySurroundings& surroundings) {
    // SQL text of the data provider's own goes before its queries, which then have no part in the
    // text.
    return provider.sql.empty() ? querySql(universe, provider.queries, surroundings) : provider.sql;
}

// Whatever fails for a data provider names it.
template <class Work>
auto For(const DataProviderDefinition& provider, Work work) {
    // Catches runtime_error and what derives from it; other exceptions pass through without the
    // name.
    try {
        return work();
    } catch (const std::runtime_error& error) {
        throw RefreshError("Data provider \"" + provider.name + "\": " + error.what());
    }
}

}  // namespace

void refresh(const std::vector<std::shared_ptr<DataProvider>>& providers,
             const RefreshSurroundings& surroundings) {
    // Lives as long as this call, so connections are shared within one refresh but not kept for
    // the next.
    std::map<std::string, Source> sources;
    std::vector<ResultSet> results;
    for (const std::shared_ptr<DataProvider>& provider : providers) {
        const DataProviderDefinition& definition = provider->Definition();
        results.push_back(For(definition, [&] {
            auto source = sources.find(definition.universe);
            if (source == sources.end()) {
                // Builds the Source in place on the first use of a universe name. If that throws,
                // nothing is added to the map.
                source = sources
                             .try_emplace(definition.universe, surroundings.universe(definition.universe),
                                          surroundings)
                             .first;
            }
            auto& [file, connection] = source->second;
            const Universe& universe = file->Universe();
            QueryLimits limits = LimitsOf(definition, universe.Definition());
            Connect(source->second, limits.secondsToAnswer, surroundings);
            // A copy for this data provider, because the next line depends on its connection: the
            // next one may belong to a database with another quotation mark. It comes after
            // Connect, as the names are read through the connection.
            QuerySurroundings asked = surroundings.query;
            asked.isEscaping = readSqlNames(connection).mark == "`";  // the connection may be a new one
            return connection.Read(SqlOf(definition, universe, asked), limits,
                                   queryColumns(universe, definition.queries));
        }));
    }
    // Taken once, so that all data providers of a refresh carry the same time.
    DateTime now = presentTime();
    // The first pass added one result per data provider in the same order, so equal places belong
    // together. Getting here means that no query failed.
    for (std::size_t place = 0; place < providers.size(); ++place) {
        providers[place]->TakeRows(std::move(results[place]), now);
    }
}

std::string sqlOf(const DataProvider& provider, const RefreshSurroundings& surroundings) {
    const DataProviderDefinition& definition = provider.Definition();
    // The universe is fetched even if the data provider has its own SQL, so a universe that can't
    // be opened is reported here too.
    return For(definition, [&] {
        return SqlOf(definition, surroundings.universe(definition.universe)->Universe(), surroundings.query);
    });
}

}  // namespace mavik
