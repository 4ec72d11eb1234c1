#pragma once

#include <memory>
#include <string>

#include "core/orx_automation.h"

struct ObjectRelease {
    void operator()(OrxObject* object) const { object->DropReference(); }
};
using ObjectHolder = std::unique_ptr<OrxAutomationObject, ObjectRelease>;

// Shared libraries that the user's settings name for classes of automation objects. One that was loaded stays
// as long as the process.

std::string serverLibrary(std::string_view className);  // empty: the class is unknown
// Null: the class is unknown, or its library can't be loaded or doesn't make it.
ObjectHolder makeServerObject(std::string_view className);

// The class whose objects load files with the extension of this one; empty: none.
std::string classOfDocument(std::string_view file);
