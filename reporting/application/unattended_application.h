#pragma once

#include <string>

#include "reporting/application/application.h"

namespace reporting {

// An application without a user, which runs scripts on documents. Scripts name their files, and databases get
// the stored passwords. Failures go to the log.
class UnattendedApplication : public Application {
public:
    // Documents and universes are searched in the folder of the document, or in the current folder without
    // one.
    UnattendedApplication(std::string applicationName, const std::string& document,
                          const std::string& scriptFolder);

    // Opens the document of the constructor, if any, as the active one. Throws a FileError.
    void OpenDocument();
    // Closes all documents and resets what scripts can change.
    void BeginAnew();
    // Searches documents and universes in this folder, unless the constructor got a document.
    void WorkWithoutDocumentIn(const std::string& folder);

private:
    void UseFolder(const std::string& folder);

    std::string documentPath;  // empty: there is none
};

}  // namespace reporting
