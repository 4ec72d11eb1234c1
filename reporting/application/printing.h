#pragma once

#include <memory>
#include <string>
#include <vector>

#include "reporting/application/application.h"

namespace reporting {

// Prints reports to a file. Its extension chooses the format; without one, it is a web page. Without a name,
// it is a new file in the folder "printed" of the documents folder. Returns false, with the reason in the
// log, when the file can't be written.
bool printReports(Application& application, Document& document,
                  const std::vector<std::shared_ptr<Report>>& reports, const std::string& fileName = "");

}  // namespace reporting
