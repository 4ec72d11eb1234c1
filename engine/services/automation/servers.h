#pragma once

#include <memory>
#include <string>

#include "core/orx_automation.h"

struct ObjectRelease {
    void operator()(OrxObject* object) const { object->DropReference(); }
};
using ObjectHolder = std::unique_ptr<OrxAutomationObject, ObjectRelease>;

// Shared libraries for classes of automation objects, from the user's settings. They stay loaded.

std::string serverLibrary(std::string_view className);  // empty: the class is unknown
// Null: the class is unknown, or its library can't be loaded or has no such class.
ObjectHolder makeServerObject(std::string_view className);

// The class for files with the extension of this one. Empty: there is none.
std::string classOfDocument(std::string_view file);
