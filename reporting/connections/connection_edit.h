#pragma once

#include <string>
#include <vector>

#include "reporting/connections/named_connection.h"

namespace reporting {

// The fields of a connection in its form.
struct ConnectionEdit {
    ConnectionEdit() = default;
    explicit ConnectionEdit(const NamedConnection& connection);

    std::string name{};
    std::string driver{}, dataSource{};  // only one of them is set; the data source is an ODBC DSN
    std::string file{};                  // of a database without a server
    std::string server{}, port{}, database{};
    std::string user{}, password{};
    bool keepsPassword = false;
    std::string attributes{};  // the other attributes of the connection string: "ENCODING=UTF8;TIMEOUT=5"
    std::string parameters{};  // a line each: "NO_DISTINCT=Yes"

    bool operator==(const ConnectionEdit&) const = default;

    // Throws a std::runtime_error that names the missing or invalid field.
    NamedConnection Result(const std::vector<std::string>& installedDrivers) const;
};

}  // namespace reporting
