#pragma once

namespace reporting {

class Application;

// Adds the modules that come with the application itself: "DX" and "BATCHCLIENT", whose objects are
// RequestRecorders, and "TEMPLATEMGR" with its TemplateManager.
void addOwnModules(Application& application);

}  // namespace reporting
