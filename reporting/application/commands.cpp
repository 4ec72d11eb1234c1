#include "reporting/application/commands.h"

#include "reporting/application/printing.h"
#include "reporting/application/refreshes.h"

namespace reporting {

namespace {

bool save(Application& application, Document& document) try {
    if (document.Path().empty()) {
        application.log.Write(document.Name() + " has no file yet. Save it under a name first.");
        return false;
    }
    application.documents.Save(document, document.Path());
    return true;
} catch (const std::runtime_error& error) {
    application.log.Write(error.what());
    return false;
}

bool run(Application& application, CommandAction action, const std::shared_ptr<Document>& document) {
    switch (action) {
        case CommandAction::refresh: return refreshDocument(application, document);
        case CommandAction::close: application.documents.Close(document); return true;
        case CommandAction::print: return printReports(application, *document, document->Reports());
        case CommandAction::save: return save(application, *document);
        case CommandAction::none: break;
    }
    return false;
}

}  // namespace

bool executeCommand(Application& application, int id) {
    const CommandEntry* command = findCommand(id);
    if (!command) {
        application.log.Write("There is no command " + std::to_string(id) + '.');
        return false;
    }
    std::string name = command->constant;
    if (command->Right() && !application.rights.IsUsable(command->Right())) {
        application.log.Write("The command " + name + " isn't allowed.");
        return false;
    }
    if (application.onCommand && application.onCommand(id)) return true;
    if (command->action == CommandAction::none) {
        application.log.Write("The command " + name + " needs a program with windows.");
        return false;
    }
    if (std::shared_ptr<Document> document = application.documents.Active()) {
        return run(application, command->action, document);
    }
    application.log.Write("The command " + name + " needs a document, and none is open.");
    return false;
}

}  // namespace reporting
