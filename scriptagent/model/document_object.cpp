#include "scriptagent/model/document_object.h"

#include <algorithm>
#include <filesystem>

#include "reporting/application/printing.h"
#include "reporting/application/refreshes.h"
#include "reporting/documents/exports/export_file.h"
#include "reporting/documents/formula.h"
#include "reporting/documents/formula_error.h"
#include "reporting/documents/report_table.h"
#include "reporting/files/file_error.h"
#include "scriptagent/model/active_objects.h"
#include "scriptagent/model/data_providers_object.h"
#include "scriptagent/model/exchange.h"
#include "scriptagent/model/reports_object.h"
#include "scriptagent/model/vennick_option_object.h"
#include "scriptagent/model/windows_object.h"
#include "scriptagent/values/script_values.h"

using mavik::Summary;

std::vector<OrxRow> ZuDocument::Members() {
    using Long = int32_t;
    return {
        OrxPropertyGet<&ZuDocument::SummaryText<&Summary::author>>("Author"),
        OrxPropertySet<&ZuDocument::SetSummaryText<&Summary::author>>("Author"),
        OrxPropertyGet<&ZuDocument::SummaryText<&Summary::subject>>("Subject"),
        OrxPropertySet<&ZuDocument::SetSummaryText<&Summary::subject>>("Subject"),
        OrxPropertyGet<&ZuDocument::SummaryText<&Summary::comments>>("Comments"),
        OrxPropertySet<&ZuDocument::SetSummaryText<&Summary::comments>>("Comments"),
        OrxPropertyGet<&ZuDocument::SummaryText<&Summary::keywords>>("Keywords"),
        OrxPropertySet<&ZuDocument::SetSummaryText<&Summary::keywords>>("Keywords"),
        OrxPropertyGet<&ZuDocument::SummaryText<&Summary::title>>("Title"),
        OrxPropertySet<&ZuDocument::SetSummaryText<&Summary::title>>("Title"),
        OrxPropertyGet<&ZuDocument::SummaryDate<&Summary::lastPrinted>>("LastPrintDate"),
        OrxPropertyGet<&ZuDocument::SummaryDate<&Summary::lastSaved>>("LastSaveDate"),
        OrxPropertyGet<&ZuDocument::Name>("Name").Default(),
        OrxPropertyGet<&ZuDocument::FullName>("FullName"),
        OrxPropertyGet<&ZuDocument::Path>("Path"),
        OrxPropertyGet<&ZuDocument::Saved>("Saved"),
        OrxMethod<&ZuDocument::Evaluate>("Evaluate"),
        OrxMethod<&ZuDocument::Activate>("Activate"),
        OrxMethod<&ZuDocument::Refresh>("Refresh"),
        OrxMethod<&ZuDocument::Close>("Close"),
        OrxMethod<&ZuDocument::Save>("Save"),
        OrxMethod<&ZuDocument::SendTo>("Send"),
        OrxMethod<&ZuDocument::SendAndNotify>("Send"),
        OrxMethod<&ZuDocument::SendInFormat>("Send"),
        OrxMethod<&ZuDocument::Send>("Send"),
        OrxMethod<&ZuDocument::SaveAs>("SaveAs"),
        OrxMethod<&ZuDocument::SaveAsChosen>("SaveAs"),
        OrxMethod<&ZuDocument::PrintOut>("Print"),
        OrxMethod<&ZuDocument::PrintTo>("PrintOut"),
        OrxMethod<&ZuDocument::PrintOut>("PrintOut"),
        OrxMethod<&ZuDocument::PrintOut>("PrintDialog"),
        OrxPropertyGet<&ZuDocument::Reports>("Reports"),
        OrxPropertyGet<&ZuDocument::DataProviders>("DataProviders"),
        OrxPropertyGet<&ZuDocument::Windows>("Windows"),
        OrxMethod<&ZuDocument::ExportSheetsIn<Long, Long, Long, Long, Long, Long, Long, Long, Long>>(
            "ExportSheetsAsHtml"),
        OrxMethod<&ZuDocument::ExportSheets<Long, Long, Long, Long, Long, Long, Long, Long, Long>>(
            "ExportSheetsAsHtml"),
        OrxMethod<&ZuDocument::ExportSheets<Long, Long, Long, Long, Long, Long, Long, Long, Long, Long>>(
            "ExportSheetsAsHtml"),
        OrxPropertyGet<&ZuDocument::VennickOption>("VennickOption"),
        OrxMethod<&ZuDocument::LuskSave>("LuskSave"),
    };
}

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
    Summary summary = existing->About();
    summary.*field = applicationText(text);
    existing->SetAbout(std::move(summary));
}

template <std::optional<mavik::DateTime> Summary::*field>
OrxText ZuDocument::SummaryDate(orxContext* context) {
    auto existing = Wrapped(context);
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
    if (existing->Path().empty()) ReportScriptError(context, "Invalid object ");
    return scriptText(existing->Path());
}

OrxText ZuDocument::Path(orxContext* context) {
    auto existing = Wrapped(context);
    if (!existing) return OrxText();
    if (existing->Path().empty()) ReportScriptError(context, "Invalid object ");
    return scriptText(std::filesystem::path(existing->Path()).parent_path().native());
}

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

ZuWindows* ZuDocument::Windows(orxContext* context) {
    auto existing = Wrapped(context);
    return existing ? new ZuWindows(existing) : nullptr;
}

ZuVennickOption* ZuDocument::VennickOption(orxContext* context) {
    auto existing = Wrapped(context);
    return existing ? new ZuVennickOption(existing) : nullptr;
}

// ---- Methods

ORX_VARIANT ZuDocument::Evaluate(const char* formula, orxContext* context) {
    auto existing = Wrapped(context);
    if (!existing) return nullVariant();
    try {
        mavik::Value value =
            mavik::Formula(applicationText(formula)).Evaluate(mavik::formulaColumns(*existing));
        if (std::holds_alternative<std::monostate>(value)) return emptyVariant();
        if (const bool* truth = std::get_if<bool>(&value)) value = std::int64_t{*truth ? -1 : 0};
        return scriptValue(value);
    } catch (const mavik::FormulaError& error) {
        ReportScriptError(context, error.what());
        return nullVariant();
    }
}

void ZuDocument::Activate(orxContext* context) {
    auto existing = Wrapped(context);
    if (!existing) return;
    if (mavik::Application* application = CurrentApplication(context))
        application->documents.Activate(existing);
    activeObjects().ShowDocument(existing);
}

void ZuDocument::Refresh(orxContext* context) {
    constexpr int refreshRight = 5, refreshError = 2013;
    auto existing = Wrapped(context);
    if (!existing || !HasRight(refreshRight, context, "No rights (RefreshDocument)", refreshError)) return;
    if (!mavik::refreshDocument(*CurrentApplication(context), existing))
        ReportScriptError(context, "Command failed ", refreshError);
}

void ZuDocument::Close(orxContext* context) {
    auto existing = Wrapped(context);
    mavik::Application* application = CurrentApplication(context);
    if (!existing || !application) return;
    ActiveObjects& active = activeObjects();
    if (active.document.lock() == existing) active.document.reset();
    active.report.reset();
    active.dataProvider.reset();
    application->documents.Close(existing);
    document.reset();
}

// ---- Saving

static constexpr int saveRight = 6;
static constexpr const char* noSaveRight = "No rights (SaveDocumentAndSaveAs) ";

void ZuDocument::Save(orxContext* context) {
    auto existing = Wrapped(context);
    if (!existing || !HasRight(saveRight, context, noSaveRight)) return;
    if (existing->Path().empty()) return SaveNew(context);
    SaveTo(existing->Path(), "Command failed ", context);
}

// The user has to say where, and may change his mind.
void ZuDocument::SaveNew(orxContext* context) {
    SaveAsChosen(context);
    auto existing = Wrapped(context);
    if (existing && existing->Path().empty()) ReportScriptError(context, "Command failed ");
}

void ZuDocument::SaveAs(const char* name, orxContext* context) {
    if (!*name) return SaveAsChosen(context);
    auto existing = Wrapped(context);
    if (!existing || !HasRight(saveRight, context, noSaveRight)) return;
    SaveTo(CurrentApplication(context)->directories.PathOf(filePath(name), mavik::FileKind::document,
                                                           mavik::Directory::documents),
           "Command failed (SaveDocumentAs) ", context);
}

void ZuDocument::SaveAsChosen(orxContext* context) {
    auto existing = Wrapped(context);
    if (!existing || !HasRight(saveRight, context, noSaveRight)) return;
    mavik::Application& application = *CurrentApplication(context);
    std::string folder = application.directories.Path(mavik::Directory::documents);
    std::string path = application.fileDialogs->AskToSave({mavik::FileKind::document}, folder, "Untitled");
    if (!path.empty()) SaveTo(path, "Command failed", context);
}

bool ZuDocument::SaveTo(const std::string& path, const char* failureText, orxContext* context) {
    mavik::Application& application = *CurrentApplication(context);
    try {
        application.documents.Save(*Wrapped(context), path);
        return true;
    } catch (const mavik::FileError& failure) {
        application.log.Write(failure.what());
        ReportScriptError(context, failureText);
        return false;
    }
}

// Formats 1 and 2 write it as a web page or a text, too, into a file beside its own.
void ZuDocument::LuskSave(int32_t format, orxContext* context) {
    constexpr const char* failureText = "Command failed ";
    constexpr int32_t asHtml = 1, asText = 2;
    auto existing = Wrapped(context);
    if (!existing || !HasRight(saveRight, context, noSaveRight)) return;
    if (existing->Path().empty()) SaveNew(context);
    if (existing->Path().empty() || !SaveTo(existing->Path(), failureText, context)) return;
    if (format != asHtml && format != asText) return;
    try {
        std::filesystem::path beside = existing->Path();
        beside.replace_extension(
            mavik::extensionOf(format == asHtml ? mavik::FileKind::html : mavik::FileKind::text));
        mavik::exportReports(*existing, existing->Reports(),
                             format == asHtml ? mavik::ReportFormat::html : mavik::ReportFormat::text, beside,
                             CurrentApplication(context)->formatValue);
    } catch (const std::exception& failure) {
        CurrentApplication(context)->log.Write(failure.what());
        ReportScriptError(context, failureText);
    }
}

// ---- Printing and web pages

void ZuDocument::PrintOut(orxContext* context) {
    PrintTo("", context);
}

void ZuDocument::PrintTo(const char* file, orxContext* context) {
    constexpr int printRight = 7, printError = 2014;
    auto existing = Wrapped(context);
    if (!existing || !HasRight(printRight, context, "No rights (PrintDocument) ", printError)) return;
    bool isPrinted =
        !existing->Reports().empty() &&
        mavik::printReports(*CurrentApplication(context), *existing, existing->Reports(), filePath(file));
    if (!isPrinted) ReportScriptError(context, "Unable to print the document ", printError);
}

static constexpr int32_t exportFailed = 2032;

template <typename... Options>
int32_t ZuDocument::ExportSheetsIn(const char* folder, const char* name, const char* sheets, Options...,
                                   orxContext* context) {
    constexpr std::string_view installation = "$ZU_FOLDER_ON_SERVER$";
    if (!Wrapped(context)) return exportFailed;
    const mavik::Directories& directories = CurrentApplication(context)->directories;
    std::string asked = filePath(folder);
    if (std::size_t place = asked.find(installation); place != asked.npos)
        asked.replace(place, installation.size(), directories.Path(mavik::Directory::installation));
    std::filesystem::path path = directories.Path(mavik::Directory::documents);
    std::error_code failure;
    std::filesystem::create_directories(path /= asked, failure);
    if (failure) {
        ReportScriptError(context, "Cannot create the specified Directory (to deep!)");
        return exportFailed;
    }
    return ExportAsHtml(path / mavik::withExtension(filePath(name), mavik::FileKind::html), sheets, context);
}

template <typename... Options>
int32_t ZuDocument::ExportSheets(const char* name, const char* sheets, Options..., orxContext* context) {
    if (!Wrapped(context)) return exportFailed;
    if (!*name) {
        ReportScriptError(context, "Cannot create the specified file");
        return exportFailed;
    }
    return ExportAsHtml(CurrentApplication(context)->directories.PathOf(filePath(name), mavik::FileKind::html,
                                                                        mavik::Directory::documents),
                        sheets, context);
}

int32_t ZuDocument::ExportAsHtml(const std::string& path, const char* sheets, orxContext* context) {
    auto existing = Wrapped(context);
    std::vector<std::string> names = splitValues(applicationText(sheets));
    std::vector<std::shared_ptr<mavik::Report>> chosen;
    if (names.empty()) chosen = existing->Reports();
    for (const std::string& name : names) {
        auto found = std::ranges::find_if(existing->Reports(),
                                          [&](const auto& report) { return report->name == name; });
        if (found != existing->Reports().end())
            chosen.push_back(*found);
        else
            CurrentApplication(context)->log.Write("The document has no report \"" + name + "\".");
    }
    if (chosen.empty()) return exportFailed;
    try {
        mavik::exportReports(*existing, chosen, mavik::ReportFormat::html, path,
                             CurrentApplication(context)->formatValue);
        return 0;
    } catch (const std::exception& failure) {
        CurrentApplication(context)->log.Write(failure.what());
        return exportFailed;
    }
}

// ---- Sending

void ZuDocument::Send(orxContext* context) {
    auto existing = Wrapped(context);
    if (existing) SendRequest(documentToSend(existing->Name(), ""), "No rights (SendDocument) ", context);
}

void ZuDocument::SendTo(const char* users, orxContext* context) {
    SendAndNotify(users, 0, context);
}

void ZuDocument::SendAndNotify(const char* users, int32_t notify, orxContext* context) {
    SendInFormat(users, notify, 0, context);
}

void ZuDocument::SendInFormat(const char* users, int32_t notify, int32_t format, orxContext* context) {
    auto existing = Existing(Document(), context, "Invalid object");
    if (!existing) return;
    SendRequest(documentToSend(existing->Name(), applicationText(users), notify != 0, format),
                "No rights (SendDocumentToUser) ", context);
}

void ZuDocument::SendRequest(const ExchangeRequest& request, const char* refusal, orxContext* context) {
    constexpr int sendRight = 13;
    constexpr ExchangeFailures failures{"Cannot reach document exchange module ", "Cannot send document ",
                                        "Error during execution "};
    if (!HasRight(sendRight, context, refusal)) return;
    if (const char* failure = exchange(*CurrentApplication(context), request, failures))
        ReportScriptError(context, failure);
}
