#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace mavik {

// Sending documents to users, a repository or a scheduler is the work of servers that this suite doesn't
// have. What they are asked for is written down instead: each request is one readable file of the folder
// "requests", with a line for each value in its order.
//
// Gives the path of the new file, such as "requests/send 3.txt"; empty: it couldn't be written.
std::string recordRequest(const std::string& documentsFolder, std::string_view kind,
                          const std::vector<std::pair<std::string, std::string>>& values);

}  // namespace mavik
