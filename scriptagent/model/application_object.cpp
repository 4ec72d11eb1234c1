/*
 * Gives scripts the application as an object. The rows of Members bind the names that scripts use
 * to the methods here, which fetch the application anew with CurrentApplication; opening scripts
 * is left to ScriptFileObject. If there is no application, reading gives an empty text, 0 or null,
 * and changing does nothing. The methods keep nothing in this object: exchange settings live in
 * exchangeSettings(), and child objects are created on request.
 */
#include "scriptagent/model/application_object.h"

#include <iterator>

#include "scriptagent/agent/script_agent.h"
#include "scriptagent/model/commands_object.h"
#include "scriptagent/model/documents_object.h"
#include "scriptagent/model/exchange.h"
#include "scriptagent/model/script_constants.h"
#include "scriptagent/model/script_files_object.h"
#include "scriptagent/model/toolbars_object.h"
#include "scriptagent/model/variables_object.h"
#include "scriptagent/model/windows_object.h"
#include "scriptagent/values/script_values.h"

namespace {

constexpr int32_t userMode = 0, repositoryMode = 1;

// Two groups with separate numbering: modes for ExchangeMode, and directories for
// GetInstallDirectory. The directory numbers are indexes into the array below, so
// UniverseDirectory, 3, picks its fourth entry, and a new directory needs a number that matches
// its position there.
constexpr ScriptConstant constants[] = {{"UserMode", userMode},   {"RepositoryMode", repositoryMode},
                                        {"TamrelDirectory", 0},   {"DocumentDirectory", 1},
                                        {"TemplateDirectory", 2}, {"UniverseDirectory", 3},
                                        {"ScriptsDirectory", 4}};

// By the constants above.
constexpr reporting::Directory directories[] = {
    reporting::Directory::installation, reporting::Directory::documents, reporting::Directory::templates,
    reporting::Directory::universes, reporting::Directory::scripts};

}  // namespace

// A property that can be changed has two rows of the same name, one to read and one to set; Name
// and Window have only the first. Quit and Exit are the same method. OpenScript and ReceiveScript
// have a row for a call with a name and one for a call without.
std::vector<OrxRow> ApplicationObject::Members() {
    return {
        OrxPropertyGet<&ApplicationObject::Name>("Name").Default(),
        OrxMethod<&ApplicationObject::GetInstallDirectory>("GetInstallDirectory"),
        OrxMethod<&ApplicationObject::Quit>("Quit"),
        OrxMethod<&ApplicationObject::Quit>("Exit"),
        OrxPropertyGet<&ApplicationObject::Window>("Window"),
        OrxPropertyGet<&ApplicationObject::ExchangeRepository>("ExchangeRepository"),
        OrxPropertySet<&ApplicationObject::SetExchangeRepository>("ExchangeRepository"),
        OrxPropertyGet<&ApplicationObject::ExchangeMode>("ExchangeMode"),
        OrxPropertySet<&ApplicationObject::SetExchangeMode>("ExchangeMode"),
        OrxPropertyGet<&ApplicationObject::Documents>("Documents"),
        OrxPropertyGet<&ApplicationObject::Commands>("Commands"),
        OrxPropertyGet<&ApplicationObject::Toolbars>("Toolbars"),
        OrxPropertyGet<&ApplicationObject::Scripts>("Scripts"),
        OrxPropertyGet<&ApplicationObject::Variables>("Variables"),
        OrxPropertyGet<&ApplicationObject::Visible>("Visible"),
        OrxPropertySet<&ApplicationObject::SetVisible>("Visible"),
        OrxPropertyGet<&ApplicationObject::Interactive>("Interactive"),
        OrxPropertySet<&ApplicationObject::SetInteractive>("Interactive"),
        OrxMethod<&ApplicationObject::OpenScript>("OpenScript"),
        OrxMethod<&ApplicationObject::OpenChosenScript>("OpenScript"),
        OrxMethod<&ApplicationObject::ReceiveScript>("ReceiveScript"),
        OrxMethod<&ApplicationObject::ReceiveScripts>("ReceiveScript"),
        OrxMethod<&ApplicationObject::LoginAs>("LoginAs"),
    };
}

ORX_ERROR registerApplicationConstants(orxInstance* engine) {
    return registerConstants(engine, constants);
}

OrxText ApplicationObject::Name(orxContext* context) {
    reporting::Application* application = CurrentApplication(context);
    return application ? scriptText(application->Name()) : OrxText();
}

OrxText ApplicationObject::GetInstallDirectory(int32_t selector, orxContext* context) {
    reporting::Application* application = CurrentApplication(context);
    if (!application) return OrxText();
    // Scripts can pass any number. 4 gives the scripts folder, while -1 and 5 fall back to index
    // 0, the installation folder, without an error.
    bool isKnown = selector >= 0 && selector < int32_t(std::size(directories));
    return scriptFileName(application->directories.Path(directories[isKnown ? selector : 0]));
}

// Goes to the script agent and not to the application: it is the script that ends, and its run
// gives ScriptServices::hasQuit.
void ApplicationObject::Quit(orxContext* context) {
    if (CurrentApplication(context)) ScriptAgent::Current()->Quit();
}

// Each read creates a new object, as for the collections below, and the application isn't handed
// to it.
WindowObject* ApplicationObject::Window(orxContext* context) {
    return CurrentApplication(context) ? new WindowObject : nullptr;
}

OrxText ApplicationObject::ExchangeRepository(orxContext* context) {
    return CurrentApplication(context) ? scriptText(exchangeSettings().repository) : OrxText();
}

// Stored as given, apart from the conversion by applicationText; scriptText is applied when it is
// read back.
void ApplicationObject::SetExchangeRepository(const char* name, orxContext* context) {
    if (CurrentApplication(context)) exchangeSettings().repository = applicationText(name);
}

// Without an application the result equals UserMode.
int32_t ApplicationObject::ExchangeMode(orxContext* context) {
    return CurrentApplication(context) ? exchangeSettings().mode : 0;
}

void ApplicationObject::SetExchangeMode(int32_t mode, orxContext* context) {
    if (!CurrentApplication(context)) return;
    // Only 0 and 1 pass. Another number is reported to the script, and the former mode stays.
    if (mode != userMode && mode != repositoryMode) return ReportScriptError(context, "Invalid value ");
    exchangeSettings().mode = mode;
}

DocumentsObject* ApplicationObject::Documents(orxContext* context) {
    return CurrentApplication(context) ? new DocumentsObject : nullptr;
}

CommandsObject* ApplicationObject::Commands(orxContext* context) {
    return CurrentApplication(context) ? new CommandsObject : nullptr;
}

ToolbarsObject* ApplicationObject::Toolbars(orxContext* context) {
    return CurrentApplication(context) ? new ToolbarsObject : nullptr;
}

ScriptFilesObject* ApplicationObject::Scripts(orxContext* context) {
    return CurrentApplication(context) ? new ScriptFilesObject : nullptr;
}

VariablesObject* ApplicationObject::Variables(orxContext* context) {
    return CurrentApplication(context) ? new VariablesObject : nullptr;
}

int32_t ApplicationObject::Visible(orxContext* context) {
    reporting::Application* application = CurrentApplication(context);
    return application && application->window.isVisible;
}

void ApplicationObject::SetVisible(int32_t visible, orxContext* context) {
    reporting::Application* application = CurrentApplication(context);
    if (!application) return;
    application->window.isVisible = visible != 0;
    // Runs after the new value is in place, and also if it equals the old one.
    application->window.Changed();
}

int32_t ApplicationObject::Interactive(orxContext* context) {
    reporting::Application* application = CurrentApplication(context);
    return application && application->isInteractive;
}

// Any number but 0 means true: a script that sets -1 reads 1 back.
void ApplicationObject::SetInteractive(int32_t interactive, orxContext* context) {
    if (reporting::Application* application = CurrentApplication(context))
        application->isInteractive = interactive != 0;
}

// The name must not be null, as its first character is read at once. An empty name is treated like
// a call without one.
ScriptFileObject* ApplicationObject::OpenScript(const char* name, orxContext* context) {
    if (!*name) return OpenChosenScript(context);
    return ScriptFileObject::Named(name, "Unable to open this script ", context);
}

ScriptFileObject* ApplicationObject::OpenChosenScript(orxContext* context) {
    return ScriptFileObject::Chosen(context);
}

void ApplicationObject::ReceiveScript(const char* name, orxContext* context) {
    constexpr ExchangeFailures failures{"Cannot reach document exchange module ",
                                        "Unable to receive this script ", "Error during execution "};
    reporting::Application* application = CurrentApplication(context);
    if (!application) return;
    ExchangeRequest request = scriptToReceive(*application, applicationText(name));
    // The result is null on success, or else the text that the script gets as its error.
    if (const char* failure = exchange(*application, request, failures)) ReportScriptError(context, failure);
}

// Takes the same path as a call with a name, so failures are reported alike.
void ApplicationObject::ReceiveScripts(orxContext* context) {
    ReceiveScript("", context);
}

// The numbers for Login are one higher than the script's modes: 0 becomes 1, and 1 becomes 2, as
// does any other number. The result is 1 if Login succeeded and else 0; a refused login isn't
// reported as a script error here.
int32_t ApplicationObject::LoginAs(const char* user, const char* password, int32_t mode,
                                   orxContext* context) {
    reporting::Application* application = CurrentApplication(context);
    constexpr int withoutRepository = 1, withRepository = 2;
    return application && application->Login(applicationText(user), applicationText(password),
                                             mode ? withRepository : withoutRepository);
}
