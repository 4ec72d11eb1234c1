#include "services/sql/connection_table.h"

#include <atomic>

#include "core/instance/instance.h"
#include "platform/text.h"

// One serves all instances, to the end of the process.
static SQLHENV environment(const platform::Odbc& odbc) {
    static orxLock lock;
    static SQLHENV shared = nullptr;
    orxLockGuard guard(lock);
    if (!shared && !platform::odbcSucceeded(odbc.AllocEnv(&shared))) shared = nullptr;
    return shared;
}

bool orxSqlConnectionTable::LoadOdbc() {
    if (hasSoughtOdbc) return odbc.has_value();
    hasSoughtOdbc = true;
    ORX_LIBRARY library =
        instance.LoadDll(platform::odbcLibrary);  // kept: the environment outlives the instance
    if (!library) return false;
    platform::Odbc found;
    if (platform::bindOdbc(found, [&](const char* name) { return instance.GetDllProc(library, name); }))
        odbc = found;
    else
        instance.FreeDll(library);
    return odbc.has_value();
}

int32_t orxSqlConnectionTable::Open(const std::string& text, std::string& completedText) {
    static std::atomic<int32_t> lastNumber = SQL_NO_DATA;
    SQLHENV shared = environment(*odbc);
    if (!shared || connections.size() == capacity) return SQL_ERROR;
    auto connection = std::make_unique<orxSqlConnection>(*odbc);
    SQLRETURN result = connection->Open(shared, text, completedText);
    if (!platform::odbcSucceeded(result)) {
        current = 0;
        refused = std::move(connection);
        return result;
    }
    current = ++lastNumber;
    connections[current] = std::move(connection);
    return current;
}

orxSqlConnection* orxSqlConnectionTable::Find(int32_t number) {
    auto found = connections.find(number);
    if (found == connections.end()) return nullptr;
    found->second->errors.clear();
    return found->second.get();
}

orxSqlConnection* orxSqlConnectionTable::Choose(int32_t number) {
    orxSqlConnection* connection = Find(number);
    if (connection) current = number;
    return connection;
}

int32_t orxSqlConnectionTable::Close(int32_t number) {
    orxSqlConnection* connection = Choose(number);
    if (!connection) return SQL_ERROR;
    SQLRETURN result = connection->Close();
    connections.erase(number);
    return result;
}

SQLRETURN orxSqlConnectionTable::NextDataSource(std::string& name) const {
    SQLCHAR source[orxLongestSqlText] = "", description[orxLongestSqlText] = "";
    SQLSMALLINT sourceLength = 0, descriptionLength = 0;
    SQLRETURN result = odbc->DataSources(environment(*odbc), SQL_FETCH_NEXT, source, sizeof source,
                                         &sourceLength, description, sizeof description, &descriptionLength);
    name = platform::fromUtf8(reinterpret_cast<char*>(source));
    return result;
}

orxSqlConnection* orxSqlConnectionTable::Current() {
    if (current == 0) return refused.get();
    auto found = connections.find(current);
    return found == connections.end() ? nullptr : found->second.get();
}
