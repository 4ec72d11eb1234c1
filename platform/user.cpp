#include "platform/user.h"

#include <pwd.h>
#include <unistd.h>

std::string platform::userName() {
    char buffer[4096];
    passwd entry{}, *found = nullptr;
    getpwuid_r(geteuid(), &entry, buffer, sizeof buffer, &found);
    return found ? found->pw_name : "";
}
