/*
 * Lets scripts read, evaluate, refresh, save, print, export, send and close a document. Methods
 * first get the document through a check that it still exists, then test the user's right where
 * one is needed, and only then hand the work to the application. The forms that differ in their
 * arguments are thin and meet in shared steps: SaveTo for saving, ExportAsHtml for web pages and
 * SendRequest for sending. Activate and Close also keep the active objects, which all script
 * objects share, in step with the application's documents. Failures mostly become script errors,
 * with details in the log, but the web page exports return a number instead.
 */
#include "scriptagent/model/document_object.h"

#include <algorithm>
#include <filesystem>

#include "reporting/application/exporting.h"
#include "reporting/application/printing.h"
#include "reporting/application/refreshes.h"
#include "reporting/documents/formula.h"
#include "reporting/documents/report_table.h"
#include "reporting/files/file_error.h"
#include "scriptagent/model/active_objects.h"
#include "scriptagent/model/data_providers_object.h"
#include "scriptagent/model/element_names.h"
#include "scriptagent/model/exchange.h"
#include "scriptagent/model/formula_text.h"
#include "scriptagent/model/reports_object.h"
#include "scriptagent/model/vennick_option_object.h"
#include "scriptagent/model/windows_object.h"
#include "scriptagent/values/script_values.h"

using reporting::Summary;

// One template serves all the summary texts, with the field as its argument, so a further text
// needs only its two rows here. Several methods stand under the same name with different
// arguments. The rows of Long spell out the option types of ExportSheetsAsHtml, nine or ten of
// them, as they can't be deduced from a call.
std::vector<OrxRow> DocumentObject::Members() {
    using Long = int32_t;
    return {
        OrxPropertyGet<&DocumentObject::SummaryText<&Summary::author>>("Author"),
        OrxPropertySet<&DocumentObject::SetSummaryText<&Summary::author>>("Author"),
        OrxPropertyGet<&DocumentObject::SummaryText<&Summary::subject>>("Subject"),
        OrxPropertySet<&DocumentObject::SetSummaryText<&Summary::subject>>("Subject"),
        OrxPropertyGet<&DocumentObject::SummaryText<&Summary::comments>>("Comments"),
        OrxPropertySet<&DocumentObject::SetSummaryText<&Summary::comments>>("Comments"),
        OrxPropertyGet<&DocumentObject::SummaryText<&Summary::keywords>>("Keywords"),
        OrxPropertySet<&DocumentObject::SetSummaryText<&Summary::keywords>>("Keywords"),
        OrxPropertyGet<&DocumentObject::SummaryText<&Summary::title>>("Title"),
        OrxPropertySet<&DocumentObject::SetSummaryText<&Summary::title>>("Title"),
        OrxPropertyGet<&DocumentObject::SummaryDate<&Summary::lastPrinted>>("LastPrintDate"),
        OrxPropertyGet<&DocumentObject::SummaryDate<&Summary::lastSaved>>("LastSaveDate"),
        OrxPropertyGet<&DocumentObject::Name>("Name").Default(),
        OrxPropertyGet<&DocumentObject::FullName>("FullName"),
        OrxPropertyGet<&DocumentObject::Path>("Path"),
        OrxPropertyGet<&DocumentObject::Saved>("Saved"),
        OrxMethod<&DocumentObject::Evaluate>("Evaluate"),
        OrxMethod<&DocumentObject::Activate>("Activate"),
        OrxMethod<&DocumentObject::Refresh>("Refresh"),
        OrxMethod<&DocumentObject::Close>("Close"),
        OrxMethod<&DocumentObject::Save>("Save"),
        OrxMethod<&DocumentObject::SendTo>("Send"),
        OrxMethod<&DocumentObject::SendAndNotify>("Send"),
        OrxMethod<&DocumentObject::SendInFormat>("Send"),
        OrxMethod<&DocumentObject::Send>("Send"),
        OrxMethod<&DocumentObject::SaveAs>("SaveAs"),
        OrxMethod<&DocumentObject::SaveAsChosen>("SaveAs"),
        OrxMethod<&DocumentObject::PrintOut>("Print"),
        OrxMethod<&DocumentObject::PrintTo>("PrintOut"),
        OrxMethod<&DocumentObject::PrintOut>("PrintOut"),
        OrxMethod<&DocumentObject::PrintOut>("PrintDialog"),
        OrxPropertyGet<&DocumentObject::Reports>("Reports"),
        OrxPropertyGet<&DocumentObject::DataProviders>("DataProviders"),
        OrxPropertyGet<&DocumentObject::Windows>("Windows"),
        OrxMethod<&DocumentObject::ExportSheetsIn<Long, Long, Long, Long, Long, Long, Long, Long, Long>>(
            "ExportSheetsAsHtml"),
        OrxMethod<&DocumentObject::ExportSheets<Long, Long, Long, Long, Long, Long, Long, Long, Long>>(
            "ExportSheetsAsHtml"),
        OrxMethod<&DocumentObject::ExportSheets<Long, Long, Long, Long, Long, Long, Long, Long, Long, Long>>(
            "ExportSheetsAsHtml"),
        OrxPropertyGet<&DocumentObject::VennickOption>("VennickOption"),
        OrxMethod<&DocumentObject::LuskSave>("LuskSave"),
    };
}

// Wraps the document and makes it the active one in the same step. The caller gets a plain pointer
// to the new object.
DocumentObject* DocumentObject::Activated(const std::shared_ptr<reporting::Document>& wrapped,
                                          orxContext* context) {
    auto* object = new DocumentObject(wrapped);
    object->Activate(context);
    return object;
}

// ---- Properties

template <std::string Summary::*field>
OrxText DocumentObject::SummaryText(orxContext* context) {
    auto existing = Wrapped(context);
    return existing ? scriptText(existing->About().*field) : OrxText();
}

template <std::string Summary::*field>
void DocumentObject::SetSummaryText(const char* text, orxContext* context) {
    auto existing = Wrapped(context);
    if (!existing) return;
    // The summary is set as a whole, so one field is changed in a copy and the other fields keep
    // their values.
    Summary summary = existing->About();
    summary.*field = applicationText(text);
    existing->SetAbout(std::move(summary));
}

template <std::optional<reporting::DateTime> Summary::*field>
OrxText DocumentObject::SummaryDate(orxContext* context) {
    auto existing = Wrapped(context);
    // A date that was never set gives an empty text, just as a missing document does.
    const auto date = existing ? existing->About().*field : std::nullopt;
    return date ? scriptText(reporting::toText(*date)) : OrxText();
}

OrxText DocumentObject::Name(orxContext* context) {
    auto existing = Wrapped(context);
    return existing ? scriptText(existing->Name()) : OrxText();
}

OrxText DocumentObject::FullName(orxContext* context) {
    auto existing = Wrapped(context);
    if (!existing) return OrxText();
    // A document that was never saved has no path. The error is reported and the empty path is
    // still turned into the result.
    if (existing->Path().empty()) ReportScriptError(context, "Invalid object ");
    return scriptFileName(existing->Path());
}

OrxText DocumentObject::Path(orxContext* context) {
    auto existing = Wrapped(context);
    if (!existing) return OrxText();
    if (existing->Path().empty()) ReportScriptError(context, "Invalid object ");
    // Only the folder is given: for "/work/sales.doc" the result is "/work", without a slash at
    // its end.
    return scriptFileName(std::filesystem::path(existing->Path()).parent_path().native());
}

// Gives 1 for an unchanged document, and 0 for a changed one or one that is gone.
int32_t DocumentObject::Saved(orxContext* context) {
    auto existing = Wrapped(context);
    return existing && !existing->IsModified();
}

ReportsObject* DocumentObject::Reports(orxContext* context) {
    auto existing = Wrapped(context);
    return existing ? new ReportsObject(existing) : nullptr;
}

DataProvidersObject* DocumentObject::DataProviders(orxContext* context) {
    auto existing = Wrapped(context);
    return existing ? new DataProvidersObject(existing) : nullptr;
}

WindowsObject* DocumentObject::Windows(orxContext* context) {
    auto existing = Wrapped(context);
    return existing ? new WindowsObject(existing) : nullptr;
}

VennickOptionObject* DocumentObject::VennickOption(orxContext* context) {
    auto existing = Wrapped(context);
    return existing ? new VennickOptionObject(existing) : nullptr;
}

// ---- Methods

ORX_VARIANT DocumentObject::Evaluate(const char* formula, orxContext* context) {
    auto existing = Wrapped(context);
    if (!existing) return nullValue();
    try {
        reporting::FormulaColumns columns = reporting::formulaColumns(*existing);
        reporting::Value value = reporting::Formula(formulaText(formula)).Evaluate(columns);
        // A formula without a value gives an empty variant, which scripts can tell from the null
        // value returned after an error.
        if (std::holds_alternative<std::monostate>(value)) return emptyVariant();
        // Basic scripts have -1 for True and 0 for False, so a truth value is turned into that
        // number before the conversion.
        if (const bool* truth = std::get_if<bool>(&value)) value = std::int64_t{*truth ? -1 : 0};
        return scriptValue(value);
    } catch (const std::runtime_error& error) {
        // The script gets the message of the formula's own error, since its author is the one who
        // can correct the formula.
        ReportScriptError(context, error.what());
        return nullValue();
    }
}

void DocumentObject::Activate(orxContext* context) {
    auto existing = Wrapped(context);
    if (!existing) return;
    // Two places hold the active document: the application's list and the active objects of the
    // scripts. The second is updated even if there is no application.
    if (reporting::Application* application = CurrentApplication(context))
        application->documents.Activate(existing);
    ActiveObjects active = activeObjects();
    active.ShowDocument(existing);
    setActiveObjects(active);
}

// A missing right and a failed refresh both pass the number 2013, so only their texts tell them
// apart.
void DocumentObject::Refresh(orxContext* context) {
    constexpr int refreshRight = 5, refreshError = 2013;
    auto existing = Wrapped(context);
    if (!existing || !HasRight(refreshRight, context, "No rights (RefreshDocument)", refreshError)) return;
    if (!reporting::refreshDocument(*CurrentApplication(context), existing))
        ReportScriptError(context, "Command failed ", refreshError);
}

void DocumentObject::Close(orxContext* context) {
    auto existing = Wrapped(context);
    reporting::Application* application = CurrentApplication(context);
    if (!existing || !application) return;
    ActiveObjects active = activeObjects();
    // When a script closes some other document, the active one stays. The report and the data
    // provider are cleared in either case.
    if (active.document.lock() == existing) active.document.reset();
    active.report.reset();
    active.dataProvider.reset();
    // The active objects let go of the document before it is closed, so they don't lead to a
    // closed one.
    setActiveObjects(active);
    application->documents.Close(existing);
    // From here on this object is empty, even if something else still holds the document, and
    // later calls from the script find nothing.
    document.reset();
}

// ---- Saving

static constexpr int saveRight = 6;
static constexpr const char* noSaveRight = "No rights (SaveDocumentAndSaveAs) ";

void DocumentObject::Save(orxContext* context) {
    auto existing = Wrapped(context);
    if (!existing || !HasRight(saveRight, context, noSaveRight)) return;
    // Without a path there is nowhere to save to yet, so the user is asked for one.
    if (existing->Path().empty()) return SaveNew(context);
    SaveTo(existing->Path(), "Command failed ", context);
}

// Asks the user for the file.
void DocumentObject::SaveNew(orxContext* context) {
    SaveAsChosen(context);
    auto existing = Wrapped(context);
    // SaveAsChosen returns nothing, so the path tells how it went. One that is still empty means
    // that nothing was saved, for instance because the dialog was cancelled, which SaveAsChosen
    // itself doesn't report.
    if (existing && existing->Path().empty()) ReportScriptError(context, "Command failed ");
}

void DocumentObject::SaveAs(const char* name, orxContext* context) {
    // An empty name is a request for the dialog, not an error.
    if (!*name) return SaveAsChosen(context);
    auto existing = Wrapped(context);
    if (!existing || !HasRight(saveRight, context, noSaveRight)) return;
    std::optional<std::string> file = FileName(name, context);
    // Without a value there is no usable name, and nothing is saved.
    if (!file) return;
    SaveTo(CurrentApplication(context)->directories.PathOf(*file, reporting::FileKind::document,
                                                           reporting::Directory::documents),
           "Command failed (SaveDocumentAs) ", context);
}

void DocumentObject::SaveAsChosen(orxContext* context) {
    auto existing = Wrapped(context);
    if (!existing || !HasRight(saveRight, context, noSaveRight)) return;
    reporting::Application& application = *CurrentApplication(context);
    std::string folder = application.directories.Path(reporting::Directory::documents);
    std::string path =
        application.fileDialogs->AskToSave({reporting::FileKind::document}, folder, "Untitled");
    // An empty path means that the user chose no file. That ends the call without an error here,
    // though SaveNew turns it into one.
    if (!path.empty()) SaveTo(path, "Command failed", context);
}

// Callers must have checked the document and the right to save, as neither is tested here. The
// result tells LuskSave whether to go on, and the other callers ignore it.
bool DocumentObject::SaveTo(const std::string& path, const char* failureText, orxContext* context) {
    reporting::Application& application = *CurrentApplication(context);
    try {
        const std::shared_ptr<reporting::Document> saved = Wrapped(context);
        // Saving to the document's present path skips this check. For any other path it runs
        // before the file is written, and a refusal is handled below like a failed save.
        if (path != saved->Path()) reporting::refuseLinkOutOfFolder(application, path);
        application.documents.Save(*saved, path);
        return true;
    } catch (const reporting::FileError& failure) {
        // The log gets the cause, the script the text chosen by the caller. Only file errors are
        // caught, and others pass on to the caller.
        application.log.Write(failure.what());
        ReportScriptError(context, failureText);
        return false;
    }
}

// Formats 1 and 2 also write a web page or a text beside the document's file.
void DocumentObject::LuskSave(int32_t format, orxContext* context) {
    constexpr const char* failureText = "Command failed ";
    constexpr int32_t asHtml = 1, asText = 2;
    auto existing = Wrapped(context);
    if (!existing || !HasRight(saveRight, context, noSaveRight)) return;
    if (existing->Path().empty()) SaveNew(context);
    // The path is tested again because SaveNew may have ended without a file. The document itself
    // must be saved before anything is written beside it.
    if (existing->Path().empty() || !SaveTo(existing->Path(), failureText, context)) return;
    // Any other format, such as 0, is complete once the document is saved.
    if (format != asHtml && format != asText) return;
    try {
        std::filesystem::path beside = existing->Path();
        // Keeps the folder and the name and changes only the ending, so the new file lies next to
        // the document. A file from an earlier call has the same path.
        beside.replace_extension(
            reporting::extensionOf(format == asHtml ? reporting::FileKind::html : reporting::FileKind::text));
        // Takes all the reports, unlike ExportAsHtml, where the script can choose some.
        reporting::exportReports(
            *CurrentApplication(context), *existing, existing->Reports(),
            format == asHtml ? reporting::ReportFormat::html : reporting::ReportFormat::text, beside);
    } catch (const std::exception& failure) {
        CurrentApplication(context)->log.Write(failure.what());
        ReportScriptError(context, failureText);
    }
}

// ---- Printing and web pages

void DocumentObject::PrintOut(orxContext* context) {
    PrintTo("", context);
}

void DocumentObject::PrintTo(const char* file, orxContext* context) {
    constexpr int printRight = 7, printError = 2014;
    auto existing = Wrapped(context);
    if (!existing || !HasRight(printRight, context, "No rights (PrintDocument) ", printError)) return;
    std::optional<std::string> name = FileName(file, context);
    if (!name) return;
    // A document without reports counts as a failure, and the printing isn't started at all.
    bool isPrinted =
        !existing->Reports().empty() &&
        reporting::printReports(*CurrentApplication(context), *existing, existing->Reports(), *name);
    if (!isPrinted) ReportScriptError(context, "Unable to print the document ", printError);
}

// The web page exports return this number to the script on failure and 0 on success, so a script
// has to look at the result: not every failure raises an error.
static constexpr int32_t exportFailed = 2032;

// The options are accepted so that existing calls fit, but have no names and no effect. Only the
// folder, the name and the list of sheets count.
template <typename... Options>
int32_t DocumentObject::ExportSheetsIn(const char* folder, const char* name, const char* sheets, Options...,
                                       orxContext* context) {
    constexpr std::string_view installation = "$ZU_FOLDER_ON_SERVER$";
    if (!Wrapped(context)) return exportFailed;
    const reporting::Application& application = *CurrentApplication(context);
    const reporting::Directories& directories = application.directories;
    std::optional<std::string> asked = FileName(folder, context), file = FileName(name, context);
    if (!asked || !file) return exportFailed;
    // Only the first place where the marker stands is replaced. "$ZU_FOLDER_ON_SERVER$/web"
    // becomes the installation folder followed by "/web".
    if (std::size_t place = asked->find(installation); place != asked->npos)
        asked->replace(place, installation.size(), directories.Path(reporting::Directory::installation));
    // A relative folder is put under the documents folder. The operator drops the left side if the
    // right one is absolute, so an absolute folder is used as it is.
    std::filesystem::path path =
        std::filesystem::path(directories.Path(reporting::Directory::documents)) / *asked;
    try {
        // Comes before the folders are created, so a refused path leaves nothing behind on the
        // disk.
        reporting::refuseLinkOutOfFolder(application, path);
    } catch (const reporting::FileError& refusal) {
        application.log.Write(refusal.what());
        return exportFailed;
    }
    std::error_code failure;
    // Creates missing parent folders too, and a folder that already exists is no failure. With the
    // error code as an argument, problems of the file system are put there and not thrown.
    std::filesystem::create_directories(path, failure);
    if (failure) {
        ReportScriptError(context, "Cannot create the specified Directory (to deep!)");
        return exportFailed;
    }
    return ExportAsHtml(path / reporting::withExtension(*file, reporting::FileKind::html), sheets, context);
}

// Like ExportSheetsIn, but without a folder, so PathOf places the file with the documents folder
// as its base. The options are ignored here too.
template <typename... Options>
int32_t DocumentObject::ExportSheets(const char* name, const char* sheets, Options..., orxContext* context) {
    if (!Wrapped(context)) return exportFailed;
    // Nobody is asked for a name here, unlike in SaveAs, so an empty one is an error.
    if (!*name) {
        ReportScriptError(context, "Cannot create the specified file");
        return exportFailed;
    }
    std::optional<std::string> file = FileName(name, context);
    if (!file) return exportFailed;
    return ExportAsHtml(CurrentApplication(context)->directories.PathOf(*file, reporting::FileKind::html,
                                                                        reporting::Directory::documents),
                        sheets, context);
}

// Callers must have checked that the document exists. The sheets are a list of report names in one
// text.
int32_t DocumentObject::ExportAsHtml(const std::string& path, const char* sheets, orxContext* context) {
    auto existing = Wrapped(context);
    std::vector<std::string> names = reporting::splitValues(applicationText(sheets));
    std::vector<std::shared_ptr<reporting::Report>> chosen;
    // An empty list means all the reports.
    if (names.empty()) chosen = existing->Reports();
    auto nameOf = [](const auto& report) { return report->name; };
    for (const std::string& name : names) {
        // The name is first matched against the names the document has, and the result of that is
        // then looked up. The reports keep the order of the script's list, and one that is named
        // twice is exported twice.
        auto found =
            std::ranges::find(existing->Reports(), nameMeant(name, existing->Reports(), nameOf), nameOf);
        if (found != existing->Reports().end())
            chosen.push_back(*found);
        else
            CurrentApplication(context)->log.Write("The document has no report \"" + name + "\".");
    }
    // Unknown names are only logged and the rest is exported. The call fails if no report is left:
    // of "A" and "B", with only "A" in the document, "A" is still written.
    if (chosen.empty()) return exportFailed;
    try {
        reporting::exportReports(*CurrentApplication(context), *existing, chosen,
                                 reporting::ReportFormat::html, path);
        return 0;
    } catch (const std::exception& failure) {
        // The script sees only the number for failure, so the cause has to go to the log.
        CurrentApplication(context)->log.Write(failure.what());
        return exportFailed;
    }
}

// ---- Sending

void DocumentObject::Send(orxContext* context) {
    auto existing = Wrapped(context);
    // With no users named, the request carries an empty text for them. The refusal text also
    // differs from that of the forms with users.
    if (existing) SendRequest(documentToSend(existing->Name(), ""), "No rights (SendDocument) ", context);
}

// The shorter forms fill in what is missing and pass the call on: this one adds 0 for no notice,
// the next one adds format 0, and SendInFormat builds the request.
void DocumentObject::SendTo(const char* users, orxContext* context) {
    SendAndNotify(users, 0, context);
}

void DocumentObject::SendAndNotify(const char* users, int32_t notify, orxContext* context) {
    SendInFormat(users, notify, 0, context);
}

void DocumentObject::SendInFormat(const char* users, int32_t notify, int32_t format, orxContext* context) {
    auto existing = Existing(document, context, "Invalid object");
    if (!existing) return;
    // Any number but 0 asks for a notice, so the -1 that Basic uses for True works as well as 1.
    SendRequest(documentToSend(existing->Name(), applicationText(users), notify != 0, format),
                "No rights (SendDocumentToUser) ", context);
}

// Both ways of sending end here, so the right is tested in one place. The caller supplies the text
// for a refusal.
void DocumentObject::SendRequest(const ExchangeRequest& request, const char* refusal, orxContext* context) {
    constexpr int sendRight = 13;
    constexpr ExchangeFailures failures{"Cannot reach document exchange module ", "Cannot send document ",
                                        "Error during execution "};
    if (!HasRight(sendRight, context, refusal)) return;
    // A null pointer means success. Otherwise the result is the text of the failure, which is
    // passed to the script.
    if (const char* failure = exchange(*CurrentApplication(context), request, failures))
        ReportScriptError(context, failure);
}
