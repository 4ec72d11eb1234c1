#pragma once

#include <memory>

#include "reporting/application/application.h"
#include "reporting/documents/document.h"

// These read new rows from the databases. Variables of the application answer prompts. If they return false,
// all rows stay as they were, and the log has the reason.
namespace reporting {

// Raises the application's events before and after.
bool refreshDocument(Application& application, std::shared_ptr<Document> document);
bool refreshDataProvider(Application& application, std::shared_ptr<DataProvider> provider);

// The SQL text that a refresh would run. Empty on failure, with the reason in the log.
std::string sqlText(Application& application, DataProvider& provider);

}  // namespace reporting
