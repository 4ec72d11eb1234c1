#include "reporting/application/application.h"

#include <csignal>
#include <utility>

namespace reporting {

namespace {

Application* current = nullptr;

}  // namespace

Application::Application(std::string applicationName) : modules(*this), name(std::move(applicationName)) {
    current = this;
    window.caption = name;
    std::signal(SIGXFSZ, SIG_IGN);  // a write beyond the file size limit fails like one on a full disk
}

Application::~Application() {
    if (current == this) current = nullptr;
}

Application* Application::Current() {
    return current;
}

bool Application::Login(const std::string& user, const std::string& password, int kind) {
    return loginService && loginService->Login(user, password, kind);
}

std::shared_ptr<const UniverseFile> Application::UniverseOf(DataProvider& provider) {
    std::string folder;
    for (const std::shared_ptr<Document>& document : documents.All()) {
        if (document->FindDataProvider(provider.Definition().id).get() == &provider)
            folder = document->Folder();
    }
    std::shared_ptr<const UniverseFile> universe = universes.Open(provider.Definition().universe, folder);
    provider.FindItemsIn(universe->Universe());
    return universe;
}

void Application::RaiseEvent(ApplicationEvent event) {
    if (!onEvent || isRaisingEvent) return;
    isRaisingEvent = true;
    onEvent(event);
    isRaisingEvent = false;
}

void Application::RaiseEventFor(const std::shared_ptr<Document>& document, ApplicationEvent event) {
    std::shared_ptr<Document> former = documents.Active();
    if (documents.IsOpen(document)) documents.Activate(document);  // a macro may have closed it
    RaiseEvent(event);
    if (documents.IsOpen(former)) documents.Activate(former);
}

}  // namespace reporting
