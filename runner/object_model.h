#pragma once

#include <functional>
#include <string>

#include "orx.h"

// An application whose objects macros see while they are written and debugged. Its library exports the
// function "OpenObjectModel", and is loaded when somebody asks for it.
class ObjectModel {
public:
    virtual ~ObjectModel() = default;
    // Called for each macro that no other one runs: it finds the document as its file has it.
    virtual void BeforeRun() = 0;
};

// What the editor does for the objects. Texts are in code page 1252.
struct ObjectModelHost {
    orxInstance* engine;
    std::function<void(const std::string&)> showOutput, showError;
    std::function<void()> haltMacros;
};

// Gives an ObjectModel over the document, which the caller deletes before the engine ends; null: it can't be
// opened, and showError was told why. Both paths are in UTF-8.
using OpenObjectModelFunction = ObjectModel* (*)(const ObjectModelHost& host, const char* document,
                                                 const char* scriptFolder);
