#pragma once

#include <string>

namespace reporting {

// The logged-in user, if there is one.
struct LoginState {
    std::string user = {}, password = {};
    bool isOnline = false;        // this program works with the repository
    bool mayStartOnline = false;  // and may start other programs online
};

// Knows the users of a repository. The suite has none of its own, so a login without such a service is
// refused.
class LoginService {
public:
    virtual ~LoginService() = default;
    virtual bool Login(const std::string& user, const std::string& password,
                       int kind) = 0;  // 1 or 2, as the caller says

    virtual LoginState State() const { return {}; }
    virtual void AskForUser() {}      // and logs in again
    virtual void ChangePassword() {}  // of the logged-in user
};

}  // namespace reporting
