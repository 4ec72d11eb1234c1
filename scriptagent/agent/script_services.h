#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "outside/mavik/application/module_object.h"
#include "outside/mavik/documents/document.h"

// What the script agent does for the application around it. The application gets it as the result of a
// message of kind `start` to the module "SCRIPTER". Texts are in UTF-8.
class ScriptServices : public mavik::ModuleObject {
public:
    using Names = std::vector<std::string>;

    // Results of runs; others of 2000 and more are errors that the script's objects reported.
    enum Result : std::int32_t {
        done = 0,
        notWritten = 2000,  // the script's text, to a temporary file
        notStarted = 2001,  // the macro engine
        failed = 2012,
        hasQuit = 2015,  // the script ended itself with Quit or Exit
        scriptError = 2056,
    };

    // Scripts kept inside documents. False: it couldn't be done.
    virtual bool StoreScript(const std::string& text, mavik::Document* document, const std::string& name) = 0;
    virtual bool LoadScript(std::string& text, mavik::Document* document, const std::string& name) = 0;
    virtual bool DeleteScripts(mavik::Document* document) = 0;
    virtual bool ListDocumentScripts(mavik::Document* document, Names& names) = 0;

    // Scripts of the scripts folder.
    virtual bool SaveScriptFile(const std::string& text, const std::string& name) = 0;
    virtual bool LoadScriptFile(std::string& text, const std::string& name) = 0;
    virtual bool ListScriptFiles(Names& names) = 0;

    virtual std::int32_t RunScriptFile(const std::string& path) = 0;
    virtual std::int32_t RunScriptProcedure(const std::string& text, const std::string& procedure) = 0;
    std::int32_t RunScriptMain(const std::string& text) { return RunScriptProcedure(text, "main"); }
    virtual bool ListScriptProcedures(const std::string& text,
                                      Names& names) = 0;  // false: it doesn't compile

    virtual bool StartScriptEnvironment() = 0;
    virtual bool StopScriptEnvironment() = 0;  // false: a script runs
};
