#include "services/sql/connection_table.h"

#include <atomic>
#include <vector>

#include "core/instance/instance.h"
#include "core/threads/thread_block.h"
#include "platform/text.h"

// Both serve all instances, to the end of the process.
static constinit ReentrantLock environmentLock;
static SQLHENV environment(const platform::Odbc& odbc) {
    static SQLHENV shared = nullptr;
    LockGuard guard(environmentLock);
    if (!shared && !platform::odbcSucceeded(odbc.AllocEnv(&shared))) shared = nullptr;
    return shared;
}

bool SqlConnectionTable::LoadOdbc() {
    LockGuard guard(lock);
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

// A halted macro leaves a database that doesn't answer to the thread that asks it.
int32_t SqlConnectionTable::Open(const std::string& text, std::string& completedText) {
    static std::atomic<int32_t> lastNumber = SQL_NO_DATA;
    SQLHENV shared = environment(*odbc);
    auto isFull = [this] { return connections.size() >= capacity; };
    {
        LockGuard guard(lock);
        if (!shared) return SQL_ERROR;
        std::erase_if(connections, [](const auto& entry) { return entry.second->IsLost(); });
        if (isFull()) return RefuseAnother();
    }
    struct Outcome {
        std::string completedText;
        SQLRETURN result = SQL_ERROR;
    };
    auto connection = std::make_shared<SqlConnection>(*odbc);
    auto outcome = std::make_shared<Outcome>();
    CallLocksPause othersWork;
    bool isOver =
        doUnlessHalted([=] { outcome->result = connection->Open(shared, text, outcome->completedText); });
    if (!isOver) return SQL_ERROR;
    if (!platform::odbcSucceeded(outcome->result)) {
        LockGuard guard(lock);
        current = 0;
        former = connection;
        return outcome->result;
    }
    completedText = outcome->completedText;
    LockGuard guard(lock);
    if (isFull()) return RefuseAnother();
    current = ++lastNumber;
    connections[current] = std::move(connection);
    return current;
}

int32_t SqlConnectionTable::Refuse(const std::string& state, const std::string& reason) {
    LockGuard guard(lock);
    current = 0;
    former = std::make_shared<SqlConnection>(*odbc);
    former->errors.push_back({state, 0, reason});
    return SQL_ERROR;
}

int32_t SqlConnectionTable::RefuseAnother() {
    return Refuse("S1000", std::to_string(capacity) + " databases are open already: SQLClose closes one");
}

std::shared_ptr<SqlConnection> SqlConnectionTable::Find(int32_t number) {
    LockGuard guard(lock);
    auto found = connections.find(number);
    return found == connections.end() ? nullptr : found->second;
}

std::shared_ptr<SqlConnection> SqlConnectionTable::Choose(int32_t number) {
    LockGuard guard(lock);
    std::shared_ptr<SqlConnection> connection = Find(number);
    if (connection) current = number;
    return connection;
}

int32_t SqlConnectionTable::Close(int32_t number) {
    std::shared_ptr<SqlConnection> connection = Choose(number);
    if (!connection) return SQL_ERROR;
    if (connection->lock.IsMine()) return SQL_ERROR;
    LongLock others(connection->lock);
    {
        LockGuard guard(lock);
        if (!connections.erase(number)) return SQL_ERROR;  // another thread was faster
    }
    if (connection->IsLost()) return SQL_ERROR;
    auto result = std::make_shared<SQLRETURN>(SQL_ERROR);
    CallLocksPause othersWork;
    return doUnlessHalted([connection, result] { *result = connection->Close(); }) ? *result : SQL_ERROR;
}

void SqlConnectionTable::CloseButKeepErrors(int32_t number) {
    std::shared_ptr<SqlConnection> connection = Find(number);
    Close(number);
    LockGuard guard(lock);
    current = 0;
    former = std::move(connection);
}

void SqlConnectionTable::CloseAll() {
    std::vector<int32_t> numbers;
    {
        LockGuard guard(lock);
        for (const auto& [number, connection] : connections) numbers.push_back(number);
    }
    for (int32_t number : numbers) Close(number);
}

SQLRETURN SqlConnectionTable::NextDataSource(std::string& name) const {
    SQLCHAR source[longestSqlText] = "", description[longestSqlText] = "";
    SQLSMALLINT sourceLength = 0, descriptionLength = 0;
    LockGuard guard(environmentLock);
    SQLRETURN result = odbc->DataSources(environment(*odbc), SQL_FETCH_NEXT, source, sizeof source,
                                         &sourceLength, description, sizeof description, &descriptionLength);
    name = reinterpret_cast<char*>(source);
    return result;
}

std::shared_ptr<SqlConnection> SqlConnectionTable::Current() {
    LockGuard guard(lock);
    return current == 0 ? former : Find(current);
}

SqlUse::SqlUse(std::shared_ptr<SqlConnection> found, bool forgetsErrors) : connection(std::move(found)) {
    if (connection && connection->lock.IsMine()) connection.reset();
    if (!connection) return;
    lock.emplace(connection->lock);
    if (connection->IsLost()) {
        lock.reset();
        connection.reset();
        return;
    }
    if (forgetsErrors) connection->errors.clear();
}
