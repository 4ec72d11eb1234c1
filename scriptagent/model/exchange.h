#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "reporting/application/application.h"
#include "reporting/application/request_recorder.h"

// Sending documents and scripts to other users or to the repository, and receiving them.

// All scripts share these settings, until the application ends or begins anew.
struct ExchangeSettings {
    std::int32_t mode = 1;  // 0: between users, 1: through the repository
    std::string repository;
};
ExchangeSettings& exchangeSettings();

// A request to the exchange module.
struct ExchangeRequest {
    std::string_view operation;                 // "send" or "receive"
    reporting::RequestRecorder::Values values;  // behind the mode, in their order
};

ExchangeRequest documentToSend(const std::string& document, std::string_view users, bool isNotified = false,
                               std::int32_t format = 0);  // a format other than 0 to 2 is taken for 0
ExchangeRequest scriptToSend(const std::string& script, std::string_view users);
// An empty name means all of them.
ExchangeRequest documentToReceive(const reporting::Application& application, const std::string& name);
ExchangeRequest scriptToReceive(const reporting::Application& application, const std::string& name);

// The errors for the script.
struct ExchangeFailures {
    const char* unreachable;  // there is no exchange module
    const char* refused;      // the module has nothing to exchange with; null: that isn't reported
    const char* failed;
};
// Returns one of these errors. Null: success.
const char* exchange(reporting::Application& application, const ExchangeRequest& request,
                     const ExchangeFailures& failures);
