#pragma once

#include <functional>
#include <memory>
#include <stdexcept>
#include <string>
#include <vector>

#include "reporting/databases/query/select_statement.h"
#include "reporting/documents/data_provider.h"

namespace mavik {

class UniverseFile;

// Rows couldn't be brought. The text tells which data provider failed, and what the universe or the database
// says.
class RefreshError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

struct Account {
    std::string user, password;
};

// What data providers need of the application.
struct RefreshSurroundings {
    // The universe of that name; throws when it can't be opened.
    std::function<std::shared_ptr<const UniverseFile>(const std::string& name)> universe;
    // For the database of a universe, beside what its connection says.
    std::function<Account(const UniverseDefinition&)> account;
    std::function<void(const UniverseDefinition&)> accountRefused;  // nobody could connect with it
    QuerySurroundings query;
};

// Brings new rows from the databases for all of the data providers, or else throws a RefreshError and leaves
// each as it was.
void refresh(const std::vector<std::shared_ptr<DataProvider>>& providers,
             const RefreshSurroundings& surroundings);

// The SQL text that a refresh would run. Throws a RefreshError when there is none.
std::string sqlOf(const DataProvider& provider, const RefreshSurroundings& surroundings);

}  // namespace mavik
