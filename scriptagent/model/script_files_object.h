#pragma once

#include <string>
#include <vector>

#include "scriptagent/model/script_object.h"

class ScriptFileObject;

// The script files of the application.
class ScriptFilesObject : public ScriptObject {
public:
    static constexpr const char* className = "ZuScripts";
    static std::vector<OrxRow> Members();

    ScriptFileObject* Open(const char* name, orxContext* context);
    ScriptFileObject* OpenChosen(orxContext* context);
    void Receive(const char* name, orxContext* context);
    void ReceiveAll(orxContext* context);
};

class ScriptFileObject : public ScriptObject {
public:
    static constexpr const char* className = "ZuScript";
    static std::vector<OrxRow> Members();

    explicit ScriptFileObject(std::string scriptPath) : path(std::move(scriptPath)) {}
    // Null: there is no such file, which the macro gets as an error of that text.
    static ScriptFileObject* Named(const char* name, const char* failure, orxContext* context);
    static ScriptFileObject* Chosen(orxContext* context);  // null: the user chose none

    OrxText Name();
    void Send(orxContext* context);
    void SendTo(const char* users, orxContext* context);
    void Execute(orxContext* context);

private:
    std::string path;
};
