// The objects of a document for macros that run in an editor.

#include <exception>
#include <memory>
#include <utility>

#include "platform/text.h"
#include "reporting/application/unattended_application.h"
#include "runner/object_model.h"
#include "scriptagent/agent/script_agent.h"
#include "scriptagent/environment/orxi.h"
#include "scriptagent/model/active_objects.h"
#include "scriptagent/model/exchange.h"
#include "scriptagent/model/script_types.h"
#include "scriptagent/values/formatted_value.h"
#include "scriptagent/values/script_values.h"

namespace {

// Gives macros in an editor a document inside an unattended application of its own, and passes log
// lines, written files and script output on to the editor's host. The agent is declared after the
// application, and is therefore destroyed before it.
class EditedDocument : public ObjectModel {
public:
    EditedDocument(const ObjectModelHost& editorHost, const char* document);
    ~EditedDocument() override;
    void ShareObjects(bool shared) override;
    void BeforeRun(const std::string& macroFolder) override;

private:
    static void Print(ORXI_TEXT kind, const char* text, std::uint32_t length);

    // Print is a plain function without an object, so it finds the host through this pointer. Only
    // one document can be served at a time.
    static inline EditedDocument* current = nullptr;
    bool isShared = true;

    ObjectModelHost host;
    reporting::UnattendedApplication application;
    ScriptAgent agent;       // runs the scripts that a macro starts
    ORXI_HOST scriptHost{};  // with their output
};

EditedDocument::EditedDocument(const ObjectModelHost& editorHost, const char* document)
    : host(editorHost), application("quillon", document, "") {
    application.log.onLine = [this](const reporting::LogLine& line) {
        // Lines with another code than 0 are not shown in the editor.
        if (line.code == 0) host.showError(platform::fromUtf8(line.text) + "\r\n");
    };
    application.onFileWritten = [this](const std::string& path) {
        host.showOutput(platform::fromUtf8("Written: " + path) + "\r\n");
    };
    application.readers = scriptReaders();
    application.formatter = scriptFormatter();
    // Set before the document is opened, so that events raised by opening it reach the agent too.
    application.onEvent = [this](reporting::ApplicationEvent event) { agent.RunEventMacro(event, ""); };
    agent.onQuit = host.haltMacros;
    application.OpenDocument();
    // An exception here destroys the members but doesn't run the destructor, so nothing that the
    // destructor undoes may be set up earlier unless the members clean it up themselves.
    if (ORX_ERROR error = registerScriptTypes(host.engine))
        throw std::runtime_error("The engine doesn't take the objects: error " + std::to_string(error) + ".");
    // Must be set before the host gets Print, which uses it without a test.
    current = this;
    scriptHost.print = Print;
    OrxiInitHost(&scriptHost);
}

EditedDocument::~EditedDocument() {
    forgetEngine(host.engine);
    // The application outlives the agent during destruction, so an event raised then must not call
    // it.
    application.onEvent = nullptr;
    // Output is detached before the pointer that Print needs is cleared.
    OrxiInitHost(nullptr);
    current = nullptr;
}

void EditedDocument::ShareObjects(bool shared) {
    // The exchange returns the former state, so a repeated request does nothing. The first request
    // to share does nothing either, as the state starts as shared.
    if (std::exchange(isShared, shared) == shared) return;
    if (shared)
        shareObjects(host.engine);
    else
        withdrawObjects(host.engine);
}

void EditedDocument::BeforeRun(const std::string& macroFolder) {
    agent.StopScriptEnvironment();  // as it finds scripts in the folder that it was started with
    application.directories.Set(reporting::Directory::scripts, macroFolder);
    application.BeginAnew();  // as each run of reporter does
    exchangeSettings() = {};
    application.WorkWithoutDocumentIn(macroFolder);
    try {
        // A document that can't be opened is only reported. The macro can still run, and the
        // active objects are bound in either case.
        application.OpenDocument();
    } catch (const std::exception& failure) {
        host.showError(platform::fromUtf8(failure.what()) + "\r\n");
    }
    bindActiveObjects();
}

// The text is taken by its length, so it needs no closing null.
void EditedDocument::Print(ORXI_TEXT kind, const char* text, std::uint32_t length) {
    (kind == ORXI_OUTPUT ? current->host.showOutput : current->host.showError)(std::string(text, length));
}

}  // namespace

extern "C" __attribute__((visibility("default"))) ObjectModel* OpenObjectModel(const ObjectModelHost& host,
                                                                               const char* document);

// Turns a failed constructor into a message and null, as the caller on the other side of the C
// linkage gets no exception from it.
ObjectModel* OpenObjectModel(const ObjectModelHost& host, const char* document) try {
    return new EditedDocument(host, document);
} catch (const std::exception& failure) {
    host.showError(platform::fromUtf8(failure.what()) + "\r\n");
    return nullptr;
}
