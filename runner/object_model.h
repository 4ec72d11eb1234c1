#pragma once

#include <functional>
#include <string>

#include "orx.h"

// An application whose objects macros see while they are written and debugged. Its library exports the
// function "OpenObjectModel", and is loaded when somebody asks for it.
class ObjectModel {
public:
    virtual ~ObjectModel() = default;
    // Whether macros have the objects that are compiled from now on, as they do at first.
    virtual void ShareObjects(bool shared) = 0;
    // Called for each macro that no other one runs, with its folder in UTF-8: it finds the document as its
    // file has it, and the scripts beside itself.
    virtual void BeforeRun(const std::string& macroFolder) = 0;
};

// What the editor does for the objects. Texts are in code page 1252.
struct ObjectModelHost {
    orxInstance* engine;
    std::function<void(const std::string&)> showOutput, showError;
    std::function<void()> haltMacros;
};

// Gives an ObjectModel over the document, which the caller deletes before the engine ends; null: it can't be
// opened, and showError was told why. Its path is in UTF-8, and empty where macros open documents themselves.
using OpenObjectModelFunction = ObjectModel* (*)(const ObjectModelHost& host, const char* document);
