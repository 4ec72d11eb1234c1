/*
 * Gives scripts the application itself: its name, folders, visibility, login and the way to its
 * documents and variables. Each property and method behind the rows first asks CurrentApplication
 * and, without one, returns an empty text, 0 or null, or does nothing. Most settings live in the
 * application, but the exchange mode and repository are kept here, shared by all objects of this
 * class. The named constants are registered separately with the engine and match the numbers these
 * methods take.
 */
#include "scriptagent/model/zu_application.h"

#include <iterator>

#include "scriptagent/agent/script_agent.h"
#include "scriptagent/model/zu_documents.h"
#include "scriptagent/model/zu_variables.h"

namespace {

// SetExchangeMode accepts just these two values, and scripts get them by name from the table
// below.
constexpr int32_t userMode = 0, repositoryMode = 1;

// The values of the directory constants are positions in the list of directories that follows, so
// both must change together: TemplateDirectory is 2, and position 2 there holds the templates.
constexpr struct {
    const char* name;
    int32_t value;
} constants[] = {{"UserMode", userMode},   {"RepositoryMode", repositoryMode}, {"TamrelDirectory", 0},
                 {"DocumentDirectory", 1}, {"TemplateDirectory", 2},           {"UniverseDirectory", 3},
                 {"ScriptsDirectory", 4}};

// By the constants above.
constexpr mavik::Directory directories[] = {mavik::Directory::installation, mavik::Directory::documents,
                                            mavik::Directory::templates, mavik::Directory::universes,
                                            mavik::Directory::scripts};

// They last as long as the process, whatever scripts come and go.
int32_t exchangeMode = repositoryMode;
// Empty until a script sets it.
std::string exchangeRepository;

}  // namespace

// Quit and Exit are two names for one method. A property that can be written needs two rows with
// the same name, one to get and one to set.
std::vector<OrxRow> ZuApplication::Members() {
    std::vector<OrxRow> rows;
    rows.push_back(OrxPropertyGet<&ZuApplication::Name>("Name").Default());
    rows.push_back(OrxMethod<&ZuApplication::GetInstallDirectory>("GetInstallDirectory"));
    rows.push_back(OrxMethod<&ZuApplication::Quit>("Quit"));
    rows.push_back(OrxMethod<&ZuApplication::Quit>("Exit"));
    rows.push_back(OrxPropertyGet<&ZuApplication::ExchangeRepository>("ExchangeRepository"));
    rows.push_back(OrxPropertySet<&ZuApplication::SetExchangeRepository>("ExchangeRepository"));
    rows.push_back(OrxPropertyGet<&ZuApplication::ExchangeMode>("ExchangeMode"));
    rows.push_back(OrxPropertySet<&ZuApplication::SetExchangeMode>("ExchangeMode"));
    rows.push_back(OrxPropertyGet<&ZuApplication::Documents>("Documents"));
    rows.push_back(OrxPropertyGet<&ZuApplication::Variables>("Variables"));
    rows.push_back(OrxPropertyGet<&ZuApplication::Visible>("Visible"));
    rows.push_back(OrxPropertySet<&ZuApplication::SetVisible>("Visible"));
    rows.push_back(OrxPropertyGet<&ZuApplication::Interactive>("Interactive"));
    rows.push_back(OrxPropertySet<&ZuApplication::SetInteractive>("Interactive"));
    rows.push_back(OrxMethod<&ZuApplication::LoginAs>("LoginAs"));
    return rows;
}

// Returns 0 when all constants were registered, otherwise the first error.
ORX_ERROR registerApplicationConstants(orxInstance* engine) {
    constexpr int16_t everywhere = 1;
    ORX_ERROR error = 0;
    for (const auto& [name, value] : constants) {
        // After a failure the loop runs on but registers nothing more, so the first error is not
        // overwritten.
        if (!error) error = OrxRegisterConst(engine, name, ORX_DATATYPE_LONG, everywhere, &value);
    }
    return error;
}

OrxText ZuApplication::Name(orxContext* context) {
    mavik::Application* application = CurrentApplication(context);
    return application ? scriptText(application->Name()) : OrxText();
}

OrxText ZuApplication::GetInstallDirectory(int32_t selector, orxContext* context) {
    mavik::Application* application = CurrentApplication(context);
    if (!application) return OrxText();
    // A selector outside 0 to 4 is no error: -1 or 5 falls back to position 0, the installation
    // directory. The limit follows the size of the list.
    bool isKnown = selector >= 0 && selector < int32_t(std::size(directories));
    return scriptText(application->directories.Path(directories[isKnown ? selector : 0]));
}

void ZuApplication::Quit(orxContext* context) {
    // The application is asked for just to see that there is one; the agent does the quitting.
    if (CurrentApplication(context)) ScriptAgent::Current()->Quit();
}

OrxText ZuApplication::ExchangeRepository(orxContext* context) {
    return CurrentApplication(context) ? scriptText(exchangeRepository) : OrxText();
}

// The name is stored without any check, and it stays for scripts that run later in the same
// process.
void ZuApplication::SetExchangeRepository(const char* name, orxContext* context) {
    if (CurrentApplication(context)) exchangeRepository = applicationText(name);
}

int32_t ZuApplication::ExchangeMode(orxContext* context) {
    return CurrentApplication(context) ? exchangeMode : 0;
}

void ZuApplication::SetExchangeMode(int32_t mode, orxContext* context) {
    if (!CurrentApplication(context)) return;
    // A refused value leaves the earlier mode in force.
    if (mode != userMode && mode != repositoryMode) return ReportScriptError(context, "Invalid value ");
    exchangeMode = mode;
}

// Each read makes a new object, so two reads give two objects for the same documents.
ZuDocuments* ZuApplication::Documents(orxContext* context) {
    return CurrentApplication(context) ? new ZuDocuments : nullptr;
}

ZuVariables* ZuApplication::Variables(orxContext* context) {
    return CurrentApplication(context) ? new ZuVariables : nullptr;
}

int32_t ZuApplication::Visible(orxContext* context) {
    mavik::Application* application = CurrentApplication(context);
    // The test of the pointer comes first, so a missing application reads as not visible. The
    // result is 0 or 1.
    return application && application->window.isVisible;
}

void ZuApplication::SetVisible(int32_t visible, orxContext* context) {
    mavik::Application* application = CurrentApplication(context);
    if (!application) return;
    // Any value but 0 shows the window, which also covers a script's True given as -1. The window
    // is told of the change afterwards, so it sees the new value.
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

// Returns 1 or 0 for success or failure; a refused login reports no script error here.
int32_t ZuApplication::LoginAs(const char* user, const char* password, int32_t mode, orxContext* context) {
    mavik::Application* application = CurrentApplication(context);
    // The login takes 1 or 2 where scripts pass 0 or another number: mode 0 becomes 1, and modes 1
    // and 7 both become 2.
    constexpr int withoutRepository = 1, withRepository = 2;
    return application && application->Login(applicationText(user), applicationText(password),
                                             mode ? withRepository : withoutRepository);
}
