#pragma once

#include <string>

namespace mavik {

// Knows the users of a repository. The suite has none of its own, so a login without such a service is
// refused.
class LoginService {
public:
    virtual ~LoginService() = default;
    virtual bool Login(const std::string& user, const std::string& password,
                       int kind) = 0;  // 1 or 2, as whoever logs in says
};

}  // namespace mavik
