#include "scriptagent/model/active_objects.h"

#include "reporting/application/application.h"

ActiveObjects& activeObjects() {
    static ActiveObjects objects;
    return objects;
}

void ActiveObjects::ShowDocument(const std::shared_ptr<reporting::Document>& shown) {
    document = reportOwner = shown;
    report.reset();
    if (shown && !shown->Reports().empty()) report = shown->Reports().front();
}

void ActiveObjects::Bind() {
    reporting::Application* application = reporting::Application::Current();
    std::shared_ptr<reporting::Document> active = application ? application->documents.Active() : nullptr;
    ShowDocument(active);
    dataProvider.reset();
    if (active && !active->DataProviders().empty()) dataProvider = active->DataProviders().front();
}
