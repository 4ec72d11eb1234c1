#include "reporting/application/refreshes.h"

namespace mavik {

namespace {

RefreshSurroundings SurroundingsOf(Application& application) {
    RefreshSurroundings surroundings;
    surroundings.universe = [&](const std::string& name) { return application.universes.Open(name); };
    surroundings.account = application.accountOf;
    surroundings.accountRefused = application.onAccountRefused;
    surroundings.query.readDate = application.readDate;
    surroundings.query.valuesOf = [&](const std::string& name) -> std::optional<std::vector<std::string>> {
        std::shared_ptr<Variable> variable = application.variables.Find(name);
        if (!variable) return std::nullopt;
        return variable->values;
    };
    return surroundings;
}

bool Refresh(Application& application, const std::vector<std::shared_ptr<DataProvider>>& providers) try {
    refresh(providers, SurroundingsOf(application));
    return true;
} catch (const RefreshError& error) {
    application.log.Write(error.what());
    return false;
}

}  // namespace

bool refreshDocument(Application& application, std::shared_ptr<Document> document) {
    application.Tell(ApplicationEvent::beforeRefresh);
    bool isDone = Refresh(application, document->DataProviders());
    application.Tell(ApplicationEvent::afterRefresh);
    return isDone;
}

bool refreshDataProvider(Application& application, std::shared_ptr<DataProvider> provider) {
    return Refresh(application, {std::move(provider)});
}

std::string sqlText(Application& application, const DataProvider& provider) try {
    return sqlOf(provider, SurroundingsOf(application));
} catch (const RefreshError& error) {
    application.log.Write(error.what());
    return {};
}

}  // namespace mavik
