#pragma once

#include <string>
#include <vector>

#include "scriptagent/model/script_object.h"

class ZuScript;

// The script files of the application.
class ZuScripts : public ScriptObject {
public:
    static constexpr const char* className = "ZuScripts";
    static std::vector<OrxRow> Members();

    ZuScript* Open(const char* name, orxContext* context);
    ZuScript* OpenChosen(orxContext* context);
    void Receive(const char* name, orxContext* context);
    void ReceiveAll(orxContext* context);
};

class ZuScript : public ScriptObject {
public:
    static constexpr const char* className = "ZuScript";
    static std::vector<OrxRow> Members();

    explicit ZuScript(std::string scriptPath) : path(std::move(scriptPath)) {}
    static ZuScript* Chosen(orxContext* context);  // null: the user chose none

    OrxText Name();
    void Send(orxContext* context);
    void SendTo(const char* users, orxContext* context);
    void Execute(orxContext* context);

private:
    std::string path;
};
