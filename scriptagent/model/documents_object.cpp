/*
 * Lets scripts count, find, open, receive and add documents of the current application. A document
 * that is found by name or number, or opened, is returned through DocumentObject::Activated, while
 * Add restores the document that was active before. Both ways of opening end in OpenFile, and both
 * ways of receiving check the right first and end in Exchange. Failures become script errors, and
 * methods that return a document then return null.
 */
#include "scriptagent/model/documents_object.h"

#include "reporting/files/file_error.h"
#include "scriptagent/model/document_object.h"
#include "scriptagent/model/element_names.h"
#include "scriptagent/model/exchange.h"
#include "scriptagent/values/script_values.h"

// Serves OpenFile when its caller gives no text of its own. Faults without a case share the
// general text.
static const char* failureText(reporting::FileFault fault) {
    switch (fault) {
        case reporting::FileFault::missing: return "Unable to find this document. ";
        case reporting::FileFault::writeProtected: return "This document is write protected. ";
        case reporting::FileFault::notPermitted: return "Not authorized to open this document. ";
        case reporting::FileFault::damaged: return "Corrupted file. ";
        case reporting::FileFault::diskFull: return "Disk is full. ";
        default: return "Unable to open this document. ";
    }
}

// Item, Open and Receive have several rows under one name that differ in their arguments:
// OpenChosen and ReceiveAll are the forms without a name.
std::vector<OrxRow> DocumentsObject::Members() {
    return {
        OrxPropertyGet<&DocumentsObject::Count>("Count"),
        OrxPropertyGet<&DocumentsObject::ItemByName>("Item").Default(),
        OrxPropertyGet<&DocumentsObject::ItemByNumber>("Item").Default(),
        OrxMethod<&DocumentsObject::OpenChosen>("Open"),
        OrxMethod<&DocumentsObject::Open>("Open"),
        OrxMethod<&DocumentsObject::ReceiveAll>("Receive"),
        OrxMethod<&DocumentsObject::Receive>("Receive"),
        OrxMethod<&DocumentsObject::Add>("Add"),
        OrxPropertyGet<&DocumentsObject::ItemByValue>("Item").Default(),
    };
}

DocumentObject* DocumentsObject::ItemByValue(ORX_VARIANT position, orxContext* context) {
    return itemAt(*this, position, context);
}

// Without an application the count is 0, so a script's loop up to Count does nothing.
int32_t DocumentsObject::Count(orxContext* context) {
    reporting::Application* application = CurrentApplication(context);
    return application ? int32_t(application->documents.All().size()) : 0;
}

DocumentObject* DocumentsObject::ItemByName(const char* name, orxContext* context) {
    reporting::Application* application = CurrentApplication(context);
    if (!application) return nullptr;
    // A name with question marks is first turned into the one document name that it fits. If
    // several fit, it stays as written, and Find decides.
    std::string meant = nameMeant(applicationText(name), application->documents.All(),
                                  [](const auto& document) { return document->Name(); });
    std::shared_ptr<reporting::Document> found = application->documents.Find(meant);
    if (!found) ReportScriptError(context, "Invalid document name ");
    return found ? DocumentObject::Activated(found, context) : nullptr;
}

DocumentObject* DocumentsObject::ItemByNumber(int32_t number, orxContext* context) {
    reporting::Application* application = CurrentApplication(context);
    if (!application) return nullptr;
    const auto& all = application->documents.All();
    // Scripts count from 1: with three documents, 3 gives all[2], while 0 and 4 are errors. Zero
    // needs the first test, since it would pass the second one and then index before the first
    // document.
    bool exists = number > 0 && std::size_t(number) <= all.size();
    if (!exists) ReportScriptError(context, "Invalid document index ");
    return exists ? DocumentObject::Activated(all[std::size_t(number) - 1], context) : nullptr;
}

DocumentObject* DocumentsObject::OpenChosen(orxContext* context) {
    reporting::Application* application = CurrentApplication(context);
    if (!application) return nullptr;
    std::string folder = application->directories.Path(reporting::Directory::documents);
    std::string path = application->fileDialogs->AskToOpen({reporting::FileKind::document}, folder);
    // An empty path from the dialog ends the call with null and without a script error.
    return path.empty() ? nullptr : OpenFile(path, "Unable to open this document ", context);
}

DocumentObject* DocumentsObject::Open(const char* name, orxContext* context) {
    reporting::Application* application = CurrentApplication(context);
    if (!application) return nullptr;
    // An empty name asks the user, just as Open without an argument does.
    if (!*name) return OpenChosen(context);
    std::optional<std::string> file = FileName(name, context);
    if (!file) return nullptr;
    // The null text makes OpenFile choose the error by the kind of failure, whereas OpenChosen has
    // one fixed text for all of them.
    return OpenFile(
        application->directories.Find(*file, reporting::FileKind::document, reporting::Directory::documents),
        nullptr, context);
}

// Reports an error by the text, or else by the kind of failure.
DocumentObject* DocumentsObject::OpenFile(const std::string& path, const char* text, orxContext* context) {
    // The callers have already checked that there is an application. Only file errors are caught
    // here: the log gets their detailed message, the script the short text. Other exceptions pass
    // on to the caller.
    try {
        return DocumentObject::Activated(CurrentApplication(context)->documents.Open(path), context);
    } catch (const reporting::FileError& failure) {
        CurrentApplication(context)->log.Write(failure.what());
        ReportScriptError(context, text ? text : failureText(failure.Fault()));
        return nullptr;
    }
}

static constexpr int receiveRight = 82;

void DocumentsObject::ReceiveAll(orxContext* context) {
    // The empty name stands for all documents in the request.
    if (HasRight(receiveRight, context, "No rights ")) Exchange("", context);
}

void DocumentsObject::Receive(const char* name, orxContext* context) {
    if (HasRight(receiveRight, context, "No rights (ReceiveDocument) "))
        Exchange(applicationText(name), context);
}

void DocumentsObject::Exchange(const std::string& name, orxContext* context) {
    constexpr ExchangeFailures failures{"Cannot reach document exchange module ", "No DocumentExchange ",
                                        "Error during execution "};
    reporting::Application& application = *CurrentApplication(context);
    // The result is one of the three texts above, or null after success, when nothing is reported.
    if (const char* failure = exchange(application, documentToReceive(application, name), failures))
        ReportScriptError(context, failure);
}

DocumentObject* DocumentsObject::Add(orxContext* context) {
    reporting::Application* application = CurrentApplication(context);
    if (!application) return nullptr;
    // Must be read before Create, so that it is the document that was active until then. It is
    // null if there was none, and then nothing is activated again.
    const std::shared_ptr<reporting::Document> shown = application->documents.Active();
    // Built directly and not through Activated, since the new document isn't meant to become the
    // active one.
    auto* added = new DocumentObject(application->documents.Create());
    if (shown) application->documents.Activate(shown);  // also for commands and other scripts
    return added;
}
