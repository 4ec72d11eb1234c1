#pragma once

#include <memory>
#include <string>
#include <vector>

#include "reporting/application/application.h"

namespace mavik {

// Prints reports into a file: a web page with the pages below each other, or a text or RTF file when the name
// says so. Without a name it is one of the document's name in the folder "printed" of the documents folder.
// False: it can't be written, and the log tells why.
bool printReports(Application& application, Document& document,
                  const std::vector<std::shared_ptr<Report>>& reports, const std::string& fileName = "");

}  // namespace mavik
