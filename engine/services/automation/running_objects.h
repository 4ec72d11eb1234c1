#pragma once

#include "services/automation/servers.h"

// The objects of this process that GetObject finds. Null: there is none.

orxObjectHolder orxFindRunningClass(std::string_view className);
orxObjectHolder orxFindRunningFile(const std::string& nativePath);
