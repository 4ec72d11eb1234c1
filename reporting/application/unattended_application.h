#pragma once

#include <string>

#include "reporting/application/application.h"

namespace reporting {

// An application that runs scripts over the documents of a folder without a user: scripts name their files,
// and databases get the passwords that the user keeps. Failures go to the log.
class UnattendedApplication : public Application {
public:
    // Documents and universes are looked for beside the document, or where the program was started without
    // one. Scripts have a folder of their own.
    UnattendedApplication(std::string applicationName, const std::string& document,
                          const std::string& scriptFolder);

    // Makes it the active document, if there is one. Throws a FileError.
    void OpenDocument();
    // Closes all documents, and forgets what scripts have set.
    void BeginAnew();
    // The folder for scripts that were started without a document.
    void WorkWithoutDocumentIn(const std::string& folder);

private:
    void UseFolder(const std::string& folder);

    std::string documentPath;  // empty: there is none
};

}  // namespace reporting
