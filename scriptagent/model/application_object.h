#pragma once

#include <vector>

#include "scriptagent/model/script_object.h"

class ZuCommands;
class ZuDocuments;
class ZuScript;
class ZuScripts;
class ZuToolbars;
class ZuVariables;
class ZuWindow;

// The application: the root of all that scripts see.
class ZuApplication : public ScriptObject {
public:
    static constexpr const char* className = "ZuApplication";
    static std::vector<OrxRow> Members();

    OrxText Name(orxContext* context);
    OrxText GetInstallDirectory(int32_t selector, orxContext* context);
    void Quit(orxContext* context);
    ZuWindow* Window(orxContext* context);
    OrxText ExchangeRepository(orxContext* context);
    void SetExchangeRepository(const char* name, orxContext* context);
    int32_t ExchangeMode(orxContext* context);
    void SetExchangeMode(int32_t mode, orxContext* context);
    ZuDocuments* Documents(orxContext* context);
    ZuCommands* Commands(orxContext* context);
    ZuToolbars* Toolbars(orxContext* context);
    ZuScripts* Scripts(orxContext* context);
    ZuVariables* Variables(orxContext* context);
    int32_t Visible(orxContext* context);
    void SetVisible(int32_t visible, orxContext* context);
    int32_t Interactive(orxContext* context);
    void SetInteractive(int32_t interactive, orxContext* context);
    ZuScript* OpenScript(const char* name, orxContext* context);
    ZuScript* OpenChosenScript(orxContext* context);
    void ReceiveScript(const char* name, orxContext* context);
    void ReceiveScripts(orxContext* context);
    int32_t LoginAs(const char* user, const char* password, int32_t mode, orxContext* context);
};

// The constants beside it. ORX_ERROR: 0 for success.
ORX_ERROR registerApplicationConstants(orxInstance* engine);
