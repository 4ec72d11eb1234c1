#pragma once

#include <string>

#include "reporting/application/edited_script.h"
#include "scriptagent/agent/script_services.h"

// The scripts that a document keeps. What can't be done throws a runtime_error with the reason.
class KeptScripts {
public:
    KeptScripts(reporting::Application& owner, ScriptServices& agent) : application(owner), services(agent) {}

    ScriptServices::Names Names();
    std::string Text(const std::string& name);
    std::string LatestText(const std::string& name);  // with what was saved before the power went
    void Keep(const std::string& path);
    void Edit(const std::string& name);            // returns when quillon has ended
    std::string TakeOut(const std::string& name);  // gives the new file

private:
    reporting::Document& Document() { return *application.documents.Active(); }
    void TakeLeft(reporting::EditedScript& script);
    void TakeLeft(const std::string& name);
    std::string FileOf(const std::string& name, const std::string& text);
    std::string KeepReplaced(const std::string& name, const std::string& newText);
    bool EditInQuillon(reporting::EditedScript& script);
    // Each brings what quillon has saved into the document. False: that had it already.
    bool TakeSaved(reporting::EditedScript& script);
    bool TakeOrKeepAside(reporting::EditedScript& script);          // it is in a file when this throws
    static std::string KeepAside(reporting::EditedScript& script);  // tells where, in a line to add
    void Store(const std::string& name, const std::string& text);
    void Save();

    reporting::Application& application;
    ScriptServices& services;
};
