#pragma once

#include <memory>
#include <string>

#include "core/orx_automation.h"

struct ObjectRelease {
    void operator()(OrxObject* object) const { object->DropReference(); }
};
using ObjectHolder = std::unique_ptr<OrxAutomationObject, ObjectRelease>;

// The objects of this process that GetObject finds. Null: there is none.

ObjectHolder findRunningClass(std::string_view className);
ObjectHolder findRunningFile(const std::string& nativePath);
