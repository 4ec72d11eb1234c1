#pragma once

#include "services/automation/servers.h"

// The objects of this process that GetObject finds. Null: there is none.

ObjectHolder findRunningClass(std::string_view className);
ObjectHolder findRunningFile(const std::string& nativePath);
