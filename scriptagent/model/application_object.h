/*
 * Declares the root object of the script model. Scripts start here and follow its properties to
 * the documents, commands, toolbars, scripts and variables, while the paired getters and setters
 * expose settings and the remaining calls act on the application itself. Members() returns the
 * rows that describe the class to the script engine.
 */
#pragma once

#include <vector>

#include "scriptagent/model/script_object.h"

// The class names these types only as pointers, so forward declarations are enough here. Code that
// uses a returned object must include that object's own header.
class CommandsObject;
class DocumentsObject;
class ScriptFileObject;
class ScriptFilesObject;
class ToolbarsObject;
class VariablesObject;
class WindowObject;

// The application, from which scripts reach all other objects.
class ApplicationObject : public ScriptObject {
public:
    static constexpr const char* className = "ZuApplication";
    static std::vector<OrxRow> Members();

    // Text goes to scripts as OrxText and comes from them as const char*.
    OrxText Name(orxContext* context);
    OrxText GetInstallDirectory(int32_t selector, orxContext* context);
    void Quit(orxContext* context);
    WindowObject* Window(orxContext* context);
    OrxText ExchangeRepository(orxContext* context);
    void SetExchangeRepository(const char* name, orxContext* context);
    int32_t ExchangeMode(orxContext* context);
    void SetExchangeMode(int32_t mode, orxContext* context);
    DocumentsObject* Documents(orxContext* context);
    CommandsObject* Commands(orxContext* context);
    ToolbarsObject* Toolbars(orxContext* context);
    ScriptFilesObject* Scripts(orxContext* context);
    VariablesObject* Variables(orxContext* context);
    int32_t Visible(orxContext* context);
    void SetVisible(int32_t visible, orxContext* context);
    int32_t Interactive(orxContext* context);
    void SetInteractive(int32_t interactive, orxContext* context);
    ScriptFileObject* OpenScript(const char* name, orxContext* context);
    ScriptFileObject* OpenChosenScript(orxContext* context);
    void ReceiveScript(const char* name, orxContext* context);
    void ReceiveScripts(orxContext* context);
    int32_t LoginAs(const char* user, const char* password, int32_t mode, orxContext* context);
};

// The constants beside it. ORX_ERROR: 0 for success.
ORX_ERROR registerApplicationConstants(orxInstance* engine);
