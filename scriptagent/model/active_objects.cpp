/*
 * Keeps one set of active objects for the process and shares it as globals with each registered
 * engine. An engine joins with shareActiveObjects; after that, setActiveObjects replaces the set
 * and renews only the globals whose object changed. The set holds weak pointers, so it doesn't
 * keep a closed document alive.
 */
#include "scriptagent/model/active_objects.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "reporting/application/application.h"
#include "scriptagent/model/data_provider_object.h"
#include "scriptagent/model/document_object.h"
#include "scriptagent/model/report_object.h"

namespace {

ActiveObjects current;
std::vector<orxInstance*> engines;

// Compares owners without locking, so expired pointers can still be told apart, and two empty ones
// are the same.
template <class Object>
bool isSame(const std::weak_ptr<Object>& one, const std::weak_ptr<Object>& other) {
    return !one.owner_before(other) && !other.owner_before(one);
}

ORX_ERROR shareDocument(orxInstance* engine) {
    return OrxShareObject(engine, "ActiveDocument", new DocumentObject(current.document.lock()));
}

ORX_ERROR shareReport(orxInstance* engine) {
    return OrxShareObject(engine, "ActiveReport",
                          new ReportObject(current.reportOwner.lock(), current.report.lock()));
}

ORX_ERROR shareDataProvider(orxInstance* engine) {
    return OrxShareObject(engine, "ActiveDataProvider", new DataProviderObject(current.dataProvider.lock()));
}

}  // namespace

void ActiveObjects::ShowDocument(const std::shared_ptr<reporting::Document>& shown) {
    document = reportOwner = shown;
    report.reset();
    if (shown && !shown->Reports().empty()) report = shown->Reports().front();
    // A provider of the shown document stays active. Otherwise the first one is taken, or none if
    // the document has none.
    if (!shown || std::ranges::count(shown->DataProviders(), dataProvider.lock())) return;
    dataProvider.reset();
    if (!shown->DataProviders().empty()) dataProvider = shown->DataProviders().front();
}

const ActiveObjects& activeObjects() {
    return current;
}

void setActiveObjects(const ActiveObjects& objects) {
    // Comes first, because the share functions read from current and not from objects.
    const ActiveObjects former = std::exchange(current, objects);
    for (orxInstance* engine : engines) {
        if (!isSame(former.document, objects.document)) shareDocument(engine);
        if (!isSame(former.report, objects.report)) shareReport(engine);
        if (!isSame(former.dataProvider, objects.dataProvider)) shareDataProvider(engine);
    }
}

void bindActiveObjects() {
    reporting::Application* application = reporting::Application::Current();
    std::shared_ptr<reporting::Document> active = application ? application->documents.Active() : nullptr;
    ActiveObjects objects;
    objects.ShowDocument(active);
    setActiveObjects(objects);
}

ORX_ERROR shareActiveObjects(orxInstance* engine) {
    // Listed before the globals are registered, so forgetEngine is due even if that fails.
    engines.push_back(engine);
    ORX_ERROR error = shareDocument(engine);
    if (!error) error = shareReport(engine);
    return error ? error : shareDataProvider(engine);
}

// Has to come before the engine is gone, as setActiveObjects uses each pointer in the list.
void forgetEngine(orxInstance* engine) {
    std::erase(engines, engine);
}
