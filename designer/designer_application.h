#pragma once

#include "designeragent/settings/designer_settings.h"
#include "platform/recent_files.h"
#include "reporting/application/application.h"

// The designer as an application of the suite, with the user's settings.
class DesignerApplication : public reporting::Application {
public:
    DesignerApplication();

    void StartModules();  // throws a runtime_error that names the part that is missing

    void SetUniversesFolder(const std::string& path);
    std::error_code SaveSettings();  // and applies them

    // Asks the user for the password of a universe's database. Nothing: cancelled.
    std::function<std::optional<std::string>(const reporting::UniverseDefinition&)> askForPassword;

    DesignerSettings settings;
    platform::RecentFiles recentFiles{"designer files"};

private:
    reporting::Account AccountFor(const reporting::UniverseDefinition& universe);
};
