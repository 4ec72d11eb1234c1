#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "reporting/application/module_object.h"
#include "reporting/files/directories.h"

namespace reporting {

// Sending documents to users, a repository or a scheduler is the work of servers that this suite doesn't
// have. What they are asked for is written down instead: each request is one readable file of the folder
// "requests" in the documents folder, with a line for each value in its order.
class RequestRecorder : public ModuleObject {
public:
    using Values = std::vector<std::pair<std::string, std::string>>;

    explicit RequestRecorder(const Directories& suiteDirectories) : directories(suiteDirectories) {}

    // Gives the path of the new file, such as ".../requests/send 3.txt"; empty: it couldn't be written.
    std::string Record(std::string_view kind, const Values& values) const;

private:
    const Directories& directories;
};

}  // namespace reporting
