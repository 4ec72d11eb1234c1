#pragma once

#include <string>

#include "reporting/application/application.h"
#include "scriptagent/agent/script_services.h"

// The scripts in a document. Errors are thrown as a runtime_error.
class KeptScripts {
public:
    KeptScripts(reporting::Application& owner, ScriptServices& agent) : application(owner), services(agent) {}

    ScriptServices::Names Names();
    std::string Text(const std::string& name);
    void Keep(const std::string& path);
    void Edit(const std::string& name);            // returns when quillon has ended
    std::string TakeOut(const std::string& name);  // returns the new file

private:
    reporting::Document& Document() { return *application.documents.Active(); }
    std::string FileOf(const std::string& name, const std::string& text);
    std::string KeepReplaced(const std::string& name, const std::string& newText);
    void StoreEdited(const std::string& name, const std::string& former, const std::string& file);
    void Store(const std::string& name, const std::string& text);
    void Save();

    reporting::Application& application;
    ScriptServices& services;
};
