#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "reporting/application/modules.h"
#include "reporting/files/directories.h"

namespace reporting {

// Records requests to send documents to users, a repository or a scheduler, as the suite has no such servers.
// Each request becomes a text file in the folder "requests" of the documents folder, with a line for each
// value.
class RequestRecorder : public ModuleObject {
public:
    using Values = std::vector<std::pair<std::string, std::string>>;

    explicit RequestRecorder(const Directories& suiteDirectories) : directories(suiteDirectories) {}

    // Returns the path of the new file, such as ".../requests/send 3.txt"; empty: it couldn't be written.
    std::string Record(std::string_view kind, const Values& values) const;

private:
    const Directories& directories;
};

}  // namespace reporting
