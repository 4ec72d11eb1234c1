#pragma once

#include <string>
#include <vector>

#include "reporting/connections/named_connection.h"

namespace reporting {

// A connection by its parts, as a form shows them.
struct ConnectionEdit {
    ConnectionEdit() = default;
    explicit ConnectionEdit(const NamedConnection& connection);

    std::string name{};
    std::string driver{}, dataSource{};  // one of them; the machine knows the source by its name
    std::string file{};                  // of a database that no server has
    std::string server{}, port{}, database{};
    std::string user{}, password{};
    bool keepsPassword = false;
    std::string attributes{};  // further ones of the ODBC text: "ENCODING=UTF8;TIMEOUT=5"
    std::string parameters{};  // a line each: "NO_DISTINCT=Yes"

    bool operator==(const ConnectionEdit&) const = default;

    // Throws a std::runtime_error that says what is missing or can't be.
    NamedConnection Result(const std::vector<std::string>& installedDrivers) const;
};

}  // namespace reporting
