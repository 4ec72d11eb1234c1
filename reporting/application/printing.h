#pragma once

#include <memory>
#include <string>
#include <vector>

#include "reporting/application/application.h"

namespace reporting {

// Prints reports into a file: a PDF, RTF or text file when the name ends so, or else a web page with the
// reports below each other. Without a name it is a new one in the folder "printed" of the documents folder.
// False: it can't be written, and the log tells why.
bool printReports(Application& application, Document& document,
                  const std::vector<std::shared_ptr<Report>>& reports, const std::string& fileName = "");

}  // namespace reporting
