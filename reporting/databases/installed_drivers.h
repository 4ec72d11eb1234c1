#pragma once

#include <string>
#include <vector>

#include "reporting/databases/connection_text.h"

namespace reporting {

// The names by which connections may call for a driver. Systems also list drivers whose library they lack,
// and these are left out.
std::vector<std::string> installedDrivers();

// Databases that the machine's ODBC knows by name.
std::vector<std::string> dataSources();
std::string driverOf(const ConnectionText& text);  // empty: there is no such source
std::string placeOf(const ConnectionText& text);   // where it leads: "127.0.0.1, port 3306"

bool suitsFile(const std::string& driver, const std::string& path);  // by what the file holds

}  // namespace reporting
