/*
 * Lets scripts read, evaluate, refresh, save and close one document. Each call fetches the
 * document anew through Wrapped and gives up with an empty result when that yields null.
 * Refreshing and saving also need a right, checked before anything is changed. The three ways to
 * save differ in how they find the path and all end in SaveTo, which turns a file failure into a
 * log entry and a script error. Activate and Close keep the application's documents and the shared
 * activeObjects in step.
 */
#include "scriptagent/model/zu_document.h"

#include <algorithm>
#include <filesystem>

#include "outside/mavik/application/refreshes.h"
#include "outside/mavik/documents/formula.h"
#include "outside/mavik/documents/formula_error.h"
#include "outside/mavik/documents/report_table.h"
#include "scriptagent/model/active_objects.h"
#include "scriptagent/model/script_values.h"
#include "scriptagent/model/zu_data_providers.h"
#include "scriptagent/model/zu_reports.h"

using mavik::Summary;

std::vector<OrxRow> ZuDocument::Members() {
    std::vector<OrxRow> rows;
    // Adds the reading and the writing row under one name. The field is a template argument,
    // because the rows need it at compile time, hence the spelled-out operator calls below.
    auto addSummaryText = [&]<std::string Summary::*field>(const char* name) {
        rows.push_back(OrxPropertyGet<&ZuDocument::SummaryText<field>>(name));
        rows.push_back(OrxPropertySet<&ZuDocument::SetSummaryText<field>>(name));
    };
    addSummaryText.operator()<&Summary::author>("Author");
    addSummaryText.operator()<&Summary::subject>("Subject");
    addSummaryText.operator()<&Summary::comments>("Comments");
    addSummaryText.operator()<&Summary::keywords>("Keywords");
    addSummaryText.operator()<&Summary::title>("Title");
    rows.push_back(OrxPropertyGet<&ZuDocument::SummaryDate<&Summary::lastPrinted>>("LastPrintDate"));
    rows.push_back(OrxPropertyGet<&ZuDocument::SummaryDate<&Summary::lastSaved>>("LastSaveDate"));
    rows.push_back(OrxPropertyGet<&ZuDocument::Name>("Name").Default());
    rows.push_back(OrxPropertyGet<&ZuDocument::FullName>("FullName"));
    rows.push_back(OrxPropertyGet<&ZuDocument::Path>("Path"));
    rows.push_back(OrxPropertyGet<&ZuDocument::Saved>("Saved"));
    rows.push_back(OrxMethod<&ZuDocument::Evaluate>("Evaluate"));
    rows.push_back(OrxMethod<&ZuDocument::Activate>("Activate"));
    rows.push_back(OrxMethod<&ZuDocument::Refresh>("Refresh"));
    rows.push_back(OrxMethod<&ZuDocument::Close>("Close"));
    rows.push_back(OrxMethod<&ZuDocument::Save>("Save"));
    // SaveAs has two rows under one name, one with a file name and one without, which asks the
    // user.
    rows.push_back(OrxMethod<&ZuDocument::SaveAs>("SaveAs"));
    rows.push_back(OrxMethod<&ZuDocument::SaveAsChosen>("SaveAs"));
    rows.push_back(OrxPropertyGet<&ZuDocument::Reports>("Reports"));
    rows.push_back(OrxPropertyGet<&ZuDocument::DataProviders>("DataProviders"));
    return rows;
}

// Wraps the document and makes it the active one at once, so whoever gets an object this way also
// changes what is active.
ZuDocument* ZuDocument::Activated(const std::shared_ptr<mavik::Document>& wrapped, orxContext* context) {
    auto* object = new ZuDocument(wrapped);
    object->Activate(context);
    return object;
}

// ---- Properties

template <std::string Summary::*field>
OrxText ZuDocument::SummaryText(orxContext* context) {
    auto existing = Wrapped(context);
    return existing ? scriptText(existing->About().*field) : OrxText();
}

template <std::string Summary::*field>
void ZuDocument::SetSummaryText(const char* text, orxContext* context) {
    auto existing = Wrapped(context);
    if (!existing) return;
    // Works on a copy and hands the whole summary back, so the change passes through SetAbout and
    // the other fields keep their values.
    Summary summary = existing->About();
    summary.*field = applicationText(text);
    existing->SetAbout(std::move(summary));
}

template <std::optional<mavik::DateTime> Summary::*field>
OrxText ZuDocument::SummaryDate(orxContext* context) {
    auto existing = Wrapped(context);
    // A missing document and a date that was never set end the same way, as an empty text.
    const auto date = existing ? existing->About().*field : std::nullopt;
    return date ? scriptText(mavik::toText(*date)) : OrxText();
}

OrxText ZuDocument::Name(orxContext* context) {
    auto existing = Wrapped(context);
    return existing ? scriptText(existing->Name()) : OrxText();
}

OrxText ZuDocument::FullName(orxContext* context) {
    auto existing = Wrapped(context);
    if (!existing) return OrxText();
    // A document without a path has not been saved to a file yet. The script gets the error, and
    // the method still goes on to return the empty path.
    if (existing->Path().empty()) ReportScriptError(context, "Invalid object ");
    return scriptText(existing->Path());
}

OrxText ZuDocument::Path(orxContext* context) {
    auto existing = Wrapped(context);
    if (!existing) return OrxText();
    if (existing->Path().empty()) ReportScriptError(context, "Invalid object ");
    // Cuts off the file name: /reports/2020/sales gives /reports/2020.
    return scriptText(std::filesystem::path(existing->Path()).parent_path().native());
}

// A missing document counts as not saved, so 0 does not prove that there are changes.
int32_t ZuDocument::Saved(orxContext* context) {
    auto existing = Wrapped(context);
    return existing && !existing->IsModified();
}

ZuReports* ZuDocument::Reports(orxContext* context) {
    auto existing = Wrapped(context);
    return existing ? new ZuReports(existing) : nullptr;
}

ZuDataProviders* ZuDocument::DataProviders(orxContext* context) {
    auto existing = Wrapped(context);
    return existing ? new ZuDataProviders(existing) : nullptr;
}

// ---- Methods

ORX_VARIANT ZuDocument::Evaluate(const char* formula, orxContext* context) {
    auto existing = Wrapped(context);
    if (!existing) return nullVariant();
    try {
        return scriptValue(
            mavik::Formula(applicationText(formula)).Evaluate(mavik::formulaColumns(*existing)));
    } catch (const mavik::FormulaError& error) {
        ReportScriptError(context, error.what());
        return nullVariant();
    }
}

// Two places record the active document: the application's list and the objects that scripts see
// as active. Both are updated here.
void ZuDocument::Activate(orxContext* context) {
    auto existing = Wrapped(context);
    if (!existing) return;
    if (mavik::Application* application = CurrentApplication(context))
        application->documents.Activate(existing);
    activeObjects().ShowDocument(existing);
}

void ZuDocument::Refresh(orxContext* context) {
    // The error number goes with a missing right as well as with a failed refresh.
    constexpr int refreshRight = 5, refreshError = 2013;
    auto existing = Wrapped(context);
    if (!existing || !HasRight(refreshRight, context, "No rights (RefreshDocument)", refreshError)) return;
    if (!mavik::refreshDocument(*CurrentApplication(context), existing))
        ReportScriptError(context, "Command failed ", refreshError);
}

// The order matters: the shared active objects let go first, then the application closes the
// document, and last this object forgets it.
void ZuDocument::Close(orxContext* context) {
    auto existing = Wrapped(context);
    mavik::Application* application = CurrentApplication(context);
    if (!existing || !application) return;
    ActiveObjects& active = activeObjects();
    // When another document is the active one, it stays so.
    if (active.document.lock() == existing) active.document.reset();
    active.report.reset();
    active.dataProvider.reset();
    application->documents.Close(existing);
    // The local pointer may still hold the document at this point, so the link is cut by hand and
    // does not wait for the document to end.
    document.reset();
}

static constexpr int saveRight = 6;
static constexpr const char* noSaveRight = "No rights (SaveDocumentAndSaveAs) ";

void ZuDocument::Save(orxContext* context) {
    auto existing = Wrapped(context);
    if (!existing || !HasRight(saveRight, context, noSaveRight)) return;
    // Without a path there is nowhere to write, so the user is asked for one, as in SaveAs without
    // a name.
    if (existing->Path().empty()) return SaveAsChosen(context);
    SaveTo(existing->Path(), "Command failed ", context);
}

void ZuDocument::SaveAs(const char* name, orxContext* context) {
    // Reads the first character, so the name must not be null; an empty one means the user shall
    // choose.
    if (!*name) return SaveAsChosen(context);
    auto existing = Wrapped(context);
    if (!existing || !HasRight(saveRight, context, noSaveRight)) return;
    std::string path = applicationText(name);
    // Scripts may write paths with backslashes: Sales\May becomes Sales/May before the path is
    // worked out.
    std::ranges::replace(path, '\\', '/');
    // PathOf gets the kind of file and the documents directory along with the name, and its result
    // is what SaveTo writes to.
    SaveTo(CurrentApplication(context)->directories.PathOf(path, mavik::FileKind::document,
                                                           mavik::Directory::documents),
           "Command failed (SaveDocumentAs) ", context);
}

// Checks the document and the right itself, because scripts can call it directly and SaveAs comes
// here before any check.
void ZuDocument::SaveAsChosen(orxContext* context) {
    auto existing = Wrapped(context);
    if (!existing || !HasRight(saveRight, context, noSaveRight)) return;
    mavik::Application& application = *CurrentApplication(context);
    std::string folder = application.directories.Path(mavik::Directory::documents);
    std::string path = application.fileDialogs->AskToSave({mavik::FileKind::document}, folder, "Untitled");
    // An empty path means that no file was chosen; nothing is saved and no error is raised.
    if (!path.empty()) SaveTo(path, "Command failed", context);
}

// The document and the application are used without a test, so call this after Wrapped and
// HasRight have succeeded, as the three callers do.
void ZuDocument::SaveTo(const std::string& path, const char* failureText, orxContext* context) {
    mavik::Application& application = *CurrentApplication(context);
    try {
        application.documents.Save(*Wrapped(context), path);
    } catch (const mavik::FileError& failure) {
        // The details go to the log, while the script gets the fixed text of the calling method.
        // Failures other than FileError pass through to the caller.
        application.log.Write(failure.what());
        ReportScriptError(context, failureText);
    }
}

// Picks the words for a script when a document cannot be opened. Faults without a text of their
// own get the general one, so a new kind of fault needs no change here.
const char* openFailureText(const mavik::FileError& failure) {
    switch (failure.Fault()) {
        case mavik::FileFault::missing: return "Unable to find this document. ";
        case mavik::FileFault::writeProtected: return "This document is write protected. ";
        case mavik::FileFault::notPermitted: return "Not authorized to open this document. ";
        case mavik::FileFault::damaged: return "Corrupted file. ";
        case mavik::FileFault::diskFull: return "Disk is full. ";
        default: return "Unable to open this document. ";
    }
}
