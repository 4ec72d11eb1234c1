#pragma once

#include <string>
#include <vector>

#include "reporting/databases/connection_text.h"

namespace reporting {

// The drivers that connections can name. Systems also list drivers without a library, which are left out.
std::vector<std::string> installedDrivers();

// The ODBC data sources of this machine.
std::vector<std::string> dataSources();
std::string driverOf(const ConnectionText& text);  // empty: the data source doesn't exist
std::string placeOf(const ConnectionText& text);   // for messages: "127.0.0.1, port 3306"

bool suitsFile(const std::string& driver, const std::string& path);  // by the contents of the file

}  // namespace reporting
