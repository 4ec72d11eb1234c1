#pragma once

#include <string>

namespace reporting {

// The logged-in user, if there is one.
struct LoginState {
    std::string user = {}, password = {};
    bool isOnline = false;        // this program works with the repository
    bool mayStartOnline = false;  // and may start other programs online
};

// Checks the users of a repository. The suite has no implementation: without one, every login is refused.
class LoginService {
public:
    virtual ~LoginService() = default;
    virtual bool Login(const std::string& user, const std::string& password,
                       int kind) = 0;  // 1 or 2, as the caller says

    virtual LoginState State() const { return {}; }
    virtual void AskForUser() {}      // logs in again as another user
    virtual void ChangePassword() {}  // of the logged-in user
};

}  // namespace reporting
