#include "designer/designer_application.h"

#include <QStandardPaths>
#include <stdexcept>

#include "designeragent/agent/designer_agent.h"
#include "outside/mavik/application/settings.h"

static const char* const foldersSection = "folders";
static const char* const universesKey = "universes";

DesignerApplication::DesignerApplication() : Application("plinth") {
    settings.Load();
    recentFiles.length = settings.recentFileCount;
    std::string folder = mavik::Settings(foldersSection).Text(universesKey).value_or("");
    if (folder.empty())
        folder = QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation).toStdString();
    directories.Set(mavik::Directory::universes, folder);

    // The list of universes and the lists of values, which this program has itself.
    auto answerNothing = [](mavik::AgentMessage&) { return false; };
    modules.Add("hollet", answerNothing);
    modules.Add("yeb", answerNothing);
    modules.Add("UNVDESIGNER", answerDesignerMessage);
}

void DesignerApplication::StartModules() {
    mavik::AgentMessage start{.module = "UNVDESIGNER", .kind = mavik::MessageKind::start};
    if (!modules.Send(start)) throw std::runtime_error("The universe designer's agent can't be started.");
    for (const char* component : {"hollet", "yeb"}) {
        if (!modules.IsAvailable(component))
            throw std::runtime_error(std::string("The component ") + component + " can't be started.");
    }
}

void DesignerApplication::SetUniversesFolder(const std::string& path) {
    directories.Set(mavik::Directory::universes, path);
    mavik::Settings folders(foldersSection);
    folders.Set(universesKey, directories.Path(mavik::Directory::universes));
    // The folder holds for this run also when it can't be kept.
    (void)folders.Save();
}

void DesignerApplication::SaveSettings() {
    recentFiles.length = settings.recentFileCount;
    settings.Save();
}
