#pragma once

#include <memory>

#include "reporting/application/application.h"
#include "reporting/documents/document.h"

// Bring new rows from the databases, with the application's universes, and its variables for prompts. False:
// all rows stay as they were, and the log tells the reason.
namespace reporting {

// Tells the application's events before and after.
bool refreshDocument(Application& application, std::shared_ptr<Document> document);
bool refreshDataProvider(Application& application, std::shared_ptr<DataProvider> provider);

// The SQL text that a refresh would run. Empty on failure, with the reason in the log.
std::string sqlText(Application& application, DataProvider& provider);

}  // namespace reporting
