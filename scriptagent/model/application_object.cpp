#include "scriptagent/model/application_object.h"

#include <filesystem>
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

constexpr ScriptConstant constants[] = {{"UserMode", userMode},   {"RepositoryMode", repositoryMode},
                                        {"TamrelDirectory", 0},   {"DocumentDirectory", 1},
                                        {"TemplateDirectory", 2}, {"UniverseDirectory", 3},
                                        {"ScriptsDirectory", 4}};

// By the constants above.
constexpr mavik::Directory directories[] = {mavik::Directory::installation, mavik::Directory::documents,
                                            mavik::Directory::templates, mavik::Directory::universes,
                                            mavik::Directory::scripts};

}  // namespace

std::vector<OrxRow> ZuApplication::Members() {
    return {
        OrxPropertyGet<&ZuApplication::Name>("Name").Default(),
        OrxMethod<&ZuApplication::GetInstallDirectory>("GetInstallDirectory"),
        OrxMethod<&ZuApplication::Quit>("Quit"),
        OrxMethod<&ZuApplication::Quit>("Exit"),
        OrxPropertyGet<&ZuApplication::Window>("Window"),
        OrxPropertyGet<&ZuApplication::ExchangeRepository>("ExchangeRepository"),
        OrxPropertySet<&ZuApplication::SetExchangeRepository>("ExchangeRepository"),
        OrxPropertyGet<&ZuApplication::ExchangeMode>("ExchangeMode"),
        OrxPropertySet<&ZuApplication::SetExchangeMode>("ExchangeMode"),
        OrxPropertyGet<&ZuApplication::Documents>("Documents"),
        OrxPropertyGet<&ZuApplication::Commands>("Commands"),
        OrxPropertyGet<&ZuApplication::Toolbars>("Toolbars"),
        OrxPropertyGet<&ZuApplication::Scripts>("Scripts"),
        OrxPropertyGet<&ZuApplication::Variables>("Variables"),
        OrxPropertyGet<&ZuApplication::Visible>("Visible"),
        OrxPropertySet<&ZuApplication::SetVisible>("Visible"),
        OrxPropertyGet<&ZuApplication::Interactive>("Interactive"),
        OrxPropertySet<&ZuApplication::SetInteractive>("Interactive"),
        OrxMethod<&ZuApplication::OpenScript>("OpenScript"),
        OrxMethod<&ZuApplication::OpenChosenScript>("OpenScript"),
        OrxMethod<&ZuApplication::ReceiveScript>("ReceiveScript"),
        OrxMethod<&ZuApplication::ReceiveScripts>("ReceiveScript"),
        OrxMethod<&ZuApplication::LoginAs>("LoginAs"),
    };
}

ORX_ERROR registerApplicationConstants(orxInstance* engine) {
    return registerConstants(engine, constants);
}

OrxText ZuApplication::Name(orxContext* context) {
    mavik::Application* application = CurrentApplication(context);
    return application ? scriptText(application->Name()) : OrxText();
}

OrxText ZuApplication::GetInstallDirectory(int32_t selector, orxContext* context) {
    mavik::Application* application = CurrentApplication(context);
    if (!application) return OrxText();
    bool isKnown = selector >= 0 && selector < int32_t(std::size(directories));
    return scriptText(application->directories.Path(directories[isKnown ? selector : 0]));
}

void ZuApplication::Quit(orxContext* context) {
    if (CurrentApplication(context)) ScriptAgent::Current()->Quit();
}

ZuWindow* ZuApplication::Window(orxContext* context) {
    return CurrentApplication(context) ? new ZuWindow : nullptr;
}

OrxText ZuApplication::ExchangeRepository(orxContext* context) {
    return CurrentApplication(context) ? scriptText(exchangeSettings().repository) : OrxText();
}

void ZuApplication::SetExchangeRepository(const char* name, orxContext* context) {
    if (CurrentApplication(context)) exchangeSettings().repository = applicationText(name);
}

int32_t ZuApplication::ExchangeMode(orxContext* context) {
    return CurrentApplication(context) ? exchangeSettings().mode : 0;
}

void ZuApplication::SetExchangeMode(int32_t mode, orxContext* context) {
    if (!CurrentApplication(context)) return;
    if (mode != userMode && mode != repositoryMode) return ReportScriptError(context, "Invalid value ");
    exchangeSettings().mode = mode;
}

ZuDocuments* ZuApplication::Documents(orxContext* context) {
    return CurrentApplication(context) ? new ZuDocuments : nullptr;
}

ZuCommands* ZuApplication::Commands(orxContext* context) {
    return CurrentApplication(context) ? new ZuCommands : nullptr;
}

ZuToolbars* ZuApplication::Toolbars(orxContext* context) {
    return CurrentApplication(context) ? new ZuToolbars : nullptr;
}

ZuScripts* ZuApplication::Scripts(orxContext* context) {
    return CurrentApplication(context) ? new ZuScripts : nullptr;
}

ZuVariables* ZuApplication::Variables(orxContext* context) {
    return CurrentApplication(context) ? new ZuVariables : nullptr;
}

int32_t ZuApplication::Visible(orxContext* context) {
    mavik::Application* application = CurrentApplication(context);
    return application && application->window.isVisible;
}

void ZuApplication::SetVisible(int32_t visible, orxContext* context) {
    mavik::Application* application = CurrentApplication(context);
    if (!application) return;
    application->window.isVisible = visible != 0;
    application->window.Changed();
}

int32_t ZuApplication::Interactive(orxContext* context) {
    mavik::Application* application = CurrentApplication(context);
    return application && application->isInteractive;
}

void ZuApplication::SetInteractive(int32_t interactive, orxContext* context) {
    if (mavik::Application* application = CurrentApplication(context))
        application->isInteractive = interactive != 0;
}

ZuScript* ZuApplication::OpenScript(const char* name, orxContext* context) {
    if (!*name) return OpenChosenScript(context);
    mavik::Application* application = CurrentApplication(context);
    if (!application) return nullptr;
    std::string path =
        application->directories.PathOf(filePath(name), mavik::FileKind::script, mavik::Directory::scripts);
    if (std::filesystem::is_regular_file(path)) return new ZuScript(path);
    ReportScriptError(context, "Unable to open this script ");
    return nullptr;
}

ZuScript* ZuApplication::OpenChosenScript(orxContext* context) {
    return ZuScript::Chosen(context);
}

void ZuApplication::ReceiveScript(const char* name, orxContext* context) {
    constexpr ExchangeFailures failures{"Cannot reach document exchange module ",
                                        "Unable to receive this script ", "Error during execution "};
    mavik::Application* application = CurrentApplication(context);
    if (!application) return;
    ExchangeRequest request = scriptToReceive(*application, applicationText(name));
    if (const char* failure = exchange(*application, request, failures)) ReportScriptError(context, failure);
}

void ZuApplication::ReceiveScripts(orxContext* context) {
    ReceiveScript("", context);
}

int32_t ZuApplication::LoginAs(const char* user, const char* password, int32_t mode, orxContext* context) {
    mavik::Application* application = CurrentApplication(context);
    constexpr int withoutRepository = 1, withRepository = 2;
    return application && application->Login(applicationText(user), applicationText(password),
                                             mode ? withRepository : withoutRepository);
}
