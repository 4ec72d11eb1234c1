#include "scriptagent/model/documents_object.h"

#include "scriptagent/model/exchange.h"
#include "scriptagent/values/script_values.h"

#include <filesystem>

#include "reporting/files/file_error.h"
#include "scriptagent/model/document_object.h"

static const char* failureText(mavik::FileFault fault) {
    switch (fault) {
        case mavik::FileFault::missing: return "Unable to find this document. ";
        case mavik::FileFault::writeProtected: return "This document is write protected. ";
        case mavik::FileFault::notPermitted: return "Not authorized to open this document. ";
        case mavik::FileFault::damaged: return "Corrupted file. ";
        case mavik::FileFault::diskFull: return "Disk is full. ";
        default: return "Unable to open this document. ";
    }
}

std::vector<OrxRow> ZuDocuments::Members() {
    return {
        OrxPropertyGet<&ZuDocuments::Count>("Count"),
        OrxPropertyGet<&ZuDocuments::ItemByName>("Item").Default(),
        OrxPropertyGet<&ZuDocuments::ItemByNumber>("Item").Default(),
        OrxMethod<&ZuDocuments::OpenChosen>("Open"),
        OrxMethod<&ZuDocuments::Open>("Open"),
        OrxMethod<&ZuDocuments::ReceiveAll>("Receive"),
        OrxMethod<&ZuDocuments::Receive>("Receive"),
        OrxMethod<&ZuDocuments::Add>("Add"),
        OrxPropertyGet<&ZuDocuments::ItemByValue>("Item").Default(),
    };
}

ZuDocument* ZuDocuments::ItemByValue(ORX_VARIANT position, orxContext* context) {
    return itemAt(*this, position, context);
}

int32_t ZuDocuments::Count(orxContext* context) {
    mavik::Application* application = CurrentApplication(context);
    return application ? int32_t(application->documents.All().size()) : 0;
}

ZuDocument* ZuDocuments::ItemByName(const char* name, orxContext* context) {
    mavik::Application* application = CurrentApplication(context);
    if (!application) return nullptr;
    std::shared_ptr<mavik::Document> found = application->documents.Find(applicationText(name));
    if (!found) ReportScriptError(context, "Invalid document name ");
    return found ? ZuDocument::Activated(found, context) : nullptr;
}

ZuDocument* ZuDocuments::ItemByNumber(int32_t number, orxContext* context) {
    mavik::Application* application = CurrentApplication(context);
    if (!application) return nullptr;
    const auto& all = application->documents.All();
    bool exists = number > 0 && std::size_t(number) <= all.size();
    if (!exists) ReportScriptError(context, "Invalid document index ");
    return exists ? ZuDocument::Activated(all[std::size_t(number) - 1], context) : nullptr;
}

ZuDocument* ZuDocuments::OpenChosen(orxContext* context) {
    mavik::Application* application = CurrentApplication(context);
    if (!application) return nullptr;
    std::string folder = application->directories.Path(mavik::Directory::documents);
    std::string path = application->fileDialogs->AskToOpen({mavik::FileKind::document}, folder);
    return path.empty() ? nullptr : OpenFile(path, "Unable to open this document ", context);
}

ZuDocument* ZuDocuments::Open(const char* name, orxContext* context) {
    mavik::Application* application = CurrentApplication(context);
    if (!application) return nullptr;
    if (!*name) return OpenChosen(context);
    std::string path = application->directories.PathOf(filePath(name), mavik::FileKind::document,
                                                       mavik::Directory::documents);
    if (!std::filesystem::exists(path)) path = filePath(name);
    return OpenFile(path, nullptr, context);
}

// Without a text of its own, the failure tells its reason.
ZuDocument* ZuDocuments::OpenFile(const std::string& path, const char* text, orxContext* context) {
    try {
        return ZuDocument::Activated(CurrentApplication(context)->documents.Open(path), context);
    } catch (const mavik::FileError& failure) {
        CurrentApplication(context)->log.Write(failure.what());
        ReportScriptError(context, text ? text : failureText(failure.Fault()));
        return nullptr;
    }
}

static constexpr int receiveRight = 82;

void ZuDocuments::ReceiveAll(orxContext* context) {
    if (HasRight(receiveRight, context, "No rights ")) Exchange("", context);
}

void ZuDocuments::Receive(const char* name, orxContext* context) {
    if (HasRight(receiveRight, context, "No rights (ReceiveDocument) "))
        Exchange(applicationText(name), context);
}

void ZuDocuments::Exchange(const std::string& name, orxContext* context) {
    constexpr ExchangeFailures failures{"Cannot reach document exchange module ", "No DocumentExchange ",
                                        "Error during execution "};
    mavik::Application& application = *CurrentApplication(context);
    if (const char* failure = exchange(application, documentToReceive(application, name), failures))
        ReportScriptError(context, failure);
}

ZuDocument* ZuDocuments::Add(orxContext* context) {
    mavik::Application* application = CurrentApplication(context);
    return application ? new ZuDocument(application->documents.Create()) : nullptr;
}
