#pragma once

#include <functional>
#include <string>

#include "orx.h"

// The objects of an application for macros in the editor. Its library exports the function "OpenObjectModel".
class ObjectModel {
public:
    virtual ~ObjectModel() = default;
    // Whether macros that are compiled from now on have the objects. At first they do.
    virtual void ShareObjects(bool shared) = 0;
    // Called before each macro that isn't run by another one, with its folder in UTF-8. Opens the document
    // anew, and finds scripts in that folder.
    virtual void BeforeRun(const std::string& macroFolder) = 0;
};

// What the editor provides for the objects. Texts are in code page 1252.
struct ObjectModelHost {
    orxInstance* engine;
    std::function<void(const std::string&)> showOutput, showError;
    std::function<void()> haltMacros;
};

// Creates an ObjectModel for a document, which the caller deletes before the engine. Null: the document can't
// be opened, and showError was called. The path is in UTF-8, and empty when macros open documents themselves.
using OpenObjectModelFunction = ObjectModel* (*)(const ObjectModelHost& host, const char* document);
