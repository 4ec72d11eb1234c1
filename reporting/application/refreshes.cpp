/*
 * Fetches new rows for data providers and shows the SQL of their queries. A refresh runs in two
 * phases: readRows first reads the rows of each provider, opening the connection of its universe
 * and building the SQL on the way, and only when all have succeeded does refreshAll hand the rows
 * over. Providers of the same universe share one Source, and so its file and connection, for the
 * length of a refresh. Runtime errors on the way become RefreshErrors with the provider's name,
 * which the outer functions log and turn into false or an empty text.
 */
#include "reporting/application/refreshes.h"

#include <algorithm>
#include <map>
#include <numeric>
#include <stdexcept>

#include "platform/lists_in_words.h"
#include "reporting/connections/connection_passwords.h"
#include "reporting/connections/known_servers.h"
#include "reporting/databases/capabilities.h"
#include "reporting/databases/connection.h"
#include "reporting/databases/query/query_error.h"
#include "reporting/databases/query/query_sql.h"
#include "reporting/databases/query/route_finder.h"
#include "reporting/files/universe_file.h"
#include "reporting/universe/sql_tables.h"
#include "reporting/universe/sql_text.h"

namespace reporting {

namespace {

using DataProviders = std::vector<std::shared_ptr<DataProvider>>;

// The error of a universe or database, with the name of the data provider.
class RefreshError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

// Runs `work` and returns its result. Since refreshAll and sqlText catch nothing but RefreshError,
// work that can fail has to run in here; an exception that is no runtime_error passes through
// both.
template <class Work>
auto withProviderName(const DataProviderDefinition& provider, Work work) {
    try {
        return work();
    } catch (const std::runtime_error& error) {
        throw RefreshError("Data provider \"" + provider.name + "\": " + error.what());
    }
}

// A universe with its connection, which the data providers of one refresh share.
struct Source {
    // Must stay before `connection`, whose initialiser reads the universe from it: members are
    // initialised in the order of their declaration.
    std::shared_ptr<const UniverseFile> file;
    Connection connection;

    Source(std::shared_ptr<const UniverseFile> universeFile, const Application& application)
        : file(std::move(universeFile)),
          connection(file->Universe().Definition().connectionText, file->Folder()) {
        connection.UseName(file->Universe().Definition().connectionName);
        // Without this callback, no account is set here. With it, the account has to be in place
        // before connect opens the connection.
        if (!application.accountOf) return;
        Account account = application.accountOf(file->DefinitionWithPath());
        connection.UseAccount(account.user, account.password);
    }
};

// Opens the connection within the time limit for the answer, but never waits longer than
// `longestLogin`. 0 seconds means no limit, so it also leads to `longestLogin`. A DatabaseError is
// reported to `onAccountRefused` and then goes on to the caller, so the refresh still fails.
void connect(Source& source, const Application& application, int mostSeconds) try {
    source.connection.Open(mostSeconds ? std::min(mostSeconds, Connection::longestLogin)
                                       : Connection::longestLogin);
} catch (const DatabaseError&) {
    if (application.onAccountRefused) application.onAccountRefused(source.file->DefinitionWithPath());
    throw;
}

void logUnreadLinks(const Application& application, const UniverseFile& universe) {
    for (const LinkedFile& linked : universe.linkedFiles) {
        if (!linked.problem.empty()) application.log.Write(linked.problem);
    }
}

// The smaller one of the limits of data provider and universe.
template <class Number>
Number smaller(Number limit, const QueryControl& control) {
    // Zero stands for no limit, so it must not win as the smaller number. With a control of 500, a
    // limit of 200 stays 200 and a limit of 0 becomes 500; with the control off or not positive,
    // the limit stays as it is.
    if (!control.isOn || control.value <= 0) return limit;
    auto other = static_cast<Number>(control.value);
    return limit ? std::min(limit, other) : other;
}

QueryLimits limitsOf(const DataProviderDefinition& provider, const UniverseDefinition& universe) {
    // The provider has one limit in seconds, which applies to the answer and to the fetching
    // separately. The limit of characters comes from the universe alone, hence the 0 that leaves
    // it to the control.
    return {.rows = smaller(provider.mostRows, universe[Control::rows]),
            .characters = smaller(std::size_t{0}, universe[Control::textLength]),
            .secondsToAnswer = smaller(provider.mostSeconds, universe[Control::answerTime]),
            .secondsToFetch = smaller(provider.mostSeconds, universe[Control::fetchTime])};
}

QuerySurroundings surroundingsOf(const Application& application) {
    QuerySurroundings surroundings;
    surroundings.readers = application.readers;
    // Looks variables up when the query asks for them, not now. The lambda refers to the
    // application, which must outlive the surroundings. A missing variable gives no answer,
    // whereas an empty one answers with an empty text.
    surroundings.answerTo = [&](const std::string& name) {
        std::shared_ptr<Variable> variable = application.variables.Find(name);
        return variable ? std::optional(variable->text) : std::nullopt;
    };
    return surroundings;
}

// Logs a chosen context that the universe doesn't have, since queries ignore it.
void logUnknownContext(const Application& application, const Universe& universe) {
    if (universe.Contexts().Count() == 0) return;
    std::shared_ptr<Variable> variable = application.variables.Find(contextVariable);
    auto isKnown = [&](const std::string& name) { return universe.Contexts().FindIgnoringCase(name); };
    // The variable can hold several names, and one that the universe has is enough to log nothing.
    if (!variable || variable->text.empty() || std::ranges::any_of(splitValues(variable->text), isKnown))
        return;
    std::vector<std::string> names;
    for (const Context* context : universe.Contexts()) names.push_back((*context)->name);
    application.log.Write("The universe \"" + universe.Definition().name + "\" has no context \"" +
                          variable->text + "\". It has " + platform::namesText(names) + ".");
}

// Some drivers need a SELECT, and take a comment at the end for a second query.
std::string textForDrivers(const std::string& sql) {
    const std::string query(withoutLastComment(sql));
    const std::vector<SqlToken> tokens = tokenizeSql(query);
    if (tokens.empty() || !tokens.front().IsWord("values")) return query;
    // Puts a list of values into a SELECT: "values (1), (2);" becomes "SELECT * FROM (values (1),
    // (2)) AS listed". The semicolon and blanks at the end have to go, since they would stand
    // inside the parentheses.
    return "SELECT * FROM (" + query.substr(0, query.find_last_not_of("; \t\r\n") + 1) + ") AS listed";
}

// Removes rows beyond the limit of the universe. False: there are none.
bool cutRows(ResultSet& rows, std::size_t most) {
    if (rows.RowCount() <= most) return false;
    // Lists the rows to keep in their present order. For a limit of 2 and 3 rows it is 0, 1, which
    // leaves out the last row; each column gets the same list, so the rows stay aligned.
    std::vector<std::size_t> first(most);
    std::iota(first.begin(), first.end(), std::size_t{0});
    for (ResultColumn& column : rows.columns) column.Reorder(first);
    return true;
}

// An object that the query sorts by, but doesn't show; null: there is none.
const Object* findSortLeftOut(const Universe& universe, const DataProviderDefinition& provider) {
    // SQL of the provider's own has no sorts to look at. Otherwise the provider must have at least
    // one query, and the sorts of the first one count.
    if (!provider.sql.empty()) return nullptr;
    const Query& query = provider.queries.front();
    for (const Sort& sort : query.sorts) {
        if (!has(query.results, sort.object)) return universe.Objects().Find(sort.object);
    }
    return nullptr;
}

void requireItems(const DataProviderDefinition& provider, const Universe& universe) {
    // Looks items up by their ids, so a renamed object is still found. The path serves to name a
    // missing one to the user.
    for (const KnownItem& item : provider.items) {
        if (!universe.Exists({item.isCondition ? ElementKind::condition : ElementKind::object, item.id}))
            throw QueryError("The universe \"" + universe.Definition().name + "\" no longer has " +
                             item.path + ".");
    }
}

// The provider's own SQL comes back unchanged. `asked` is the product that the query is for, or
// null when there is no connection, as in sqlText.
std::string sqlOf(const Application& application, const DataProviderDefinition& provider,
                  const Universe& universe, const DatabaseProduct* asked) {
    if (!provider.sql.empty()) return provider.sql;
    QuerySurroundings surroundings = surroundingsOf(application);
    surroundings.asked = asked;
    return querySql(universe, provider.queries, surroundings);
}

struct NewRows {
    ResultSet rows;
    bool areCut = false;
};

NewRows readRows(Application& application, DataProvider& dataProvider,
                 std::map<std::string, Source>& sources) {
    const DataProviderDefinition& provider = dataProvider.Definition();
    const std::shared_ptr<const UniverseFile> file = application.UniverseOf(dataProvider);
    auto source = sources.find(provider.universe);
    // The first provider of a universe creates the Source, and later ones in the same refresh find
    // it. This also keeps the notes about links and contexts from being logged once per provider.
    if (source == sources.end()) {
        source = sources.try_emplace(provider.universe, file, application).first;
        logUnreadLinks(application, *source->second.file);
        logUnknownContext(application, source->second.file->Universe());
    }
    Source& used = source->second;
    const Universe& universe = used.file->Universe();
    QueryLimits limits = limitsOf(provider, universe.Definition());
    // Only a limit that the universe has lowered needs the extra row. If the provider allows 5000
    // rows and the universe 1000, 1001 are requested: when 1001 arrive, there are more, and
    // cutRows goes back to 1000. A provider's own limit of 500 stays 500, and reaching it isn't
    // reported.
    bool isRowLimitOfUniverse = limits.rows != provider.mostRows;
    if (isRowLimitOfUniverse) ++limits.rows;  // which tells whether there are more
    // Missing items and unknown servers are found before a connection is opened and an account is
    // sent to it.
    requireItems(provider, universe);
    requireKnownServer(used.file->DefinitionWithPath());
    connect(used, application, limits.secondsToAnswer);
    // The names that suit this connection go into a copy, because other providers share the
    // universe and it is const. The SQL comes from the copy, while the columns of the result are
    // described by the original.
    Universe asked;
    asked.Restore(universe.TakeSnapshot());
    useNamesOf(asked, namesFor(asked, used.connection));
    const std::string sql = sqlOf(application, provider, asked, &used.connection.Product());
    NewRows read{used.connection.Read(textForDrivers(sql), limits, queryColumns(universe, provider.queries))};
    std::string start = "Data provider \"" + provider.name + "\": ";
    // Subtracts the extra row again. Without a limit of the universe nothing was added, so cutRows
    // must not run.
    read.areCut = isRowLimitOfUniverse && cutRows(read.rows, limits.rows - 1);
    if (read.areCut) {
        application.log.Write(start + "There are more rows than the " + std::to_string(limits.rows - 1) +
                              " that the universe allows. Totals of its columns lack the others.");
    }
    if (const Object* sort = findSortLeftOut(universe, provider)) {
        application.log.Write(start + "Its rows aren't sorted by \"" + (*sort)->name +
                              "\", which isn't among the results.");
    }
    return read;
}

// All of the data providers get new rows, or each stays as it was.
bool refreshAll(Application& application, const DataProviders& providers) try {
    // Lives until the end of the refresh, so its connections serve all of the providers and then
    // close together.
    std::map<std::string, Source> sources;
    std::vector<NewRows> results;
    for (const std::shared_ptr<DataProvider>& provider : providers) {
        results.push_back(withProviderName(provider->Definition(),
                                           [&] { return readRows(application, *provider, sources); }));
    }
    // One time for all, so that the providers of a refresh carry the same date.
    DateTime now = presentTime();
    // Reached only when each provider has been read, and `results` has the same order as
    // `providers`. An error before this point leaves all of the old rows in place.
    for (std::size_t i = 0; i < providers.size(); ++i) {
        providers[i]->TakeRows(std::move(results[i].rows), now, results[i].areCut);
    }
    return true;
} catch (const RefreshError& error) {
    // Also notes the failure for providers whose rows were read, since these rows are dropped too.
    for (const std::shared_ptr<DataProvider>& provider : providers) provider->NoteFailedRefresh();
    application.log.Write(error.what());
    return false;
}

}  // namespace

bool refreshDocument(Application& application, std::shared_ptr<Document> document) {
    application.RaiseEventFor(document, ApplicationEvent::beforeRefresh);
    bool isDone = refreshAll(application, document->DataProviders());
    // Raised after a failed refresh as well, as refreshAll returns false for a RefreshError
    // instead of throwing it.
    application.RaiseEventFor(document, ApplicationEvent::afterRefresh);
    return isDone;
}

bool refreshDataProvider(Application& application, std::shared_ptr<DataProvider> provider) {
    return refreshAll(application, {std::move(provider)});
}

std::string sqlText(Application& application, DataProvider& provider) try {
    const DataProviderDefinition& definition = provider.Definition();
    // Needs no universe, so this text is available even when the universe file can't be opened.
    if (!definition.sql.empty()) return definition.sql;
    return withProviderName(definition, [&] {
        const std::shared_ptr<const UniverseFile> file = application.UniverseOf(provider);
        requireItems(definition, file->Universe());
        // Works without a connection: the names are those of the universe and no product is given,
        // so the text can differ from what a refresh sends.
        return sqlOf(application, definition, file->Universe(), nullptr);
    });
} catch (const RefreshError& error) {
    application.log.Write(error.what());
    return {};
}

}  // namespace reporting
