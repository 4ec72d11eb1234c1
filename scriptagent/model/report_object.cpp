#include "scriptagent/model/report_object.h"

#include <algorithm>
#include <exception>
#include <filesystem>

#include "reporting/application/module_use.h"
#include "reporting/application/printing.h"
#include "reporting/application/template_manager.h"
#include "reporting/documents/report_table.h"
#include "scriptagent/model/active_objects.h"
#include "scriptagent/model/lost_letters.h"
#include "scriptagent/values/script_values.h"

using mavik::FileKind, mavik::ReportFormat;

static constexpr const char* noReport = "Invalid object";

std::vector<OrxRow> ZuReport::Members() {
    using Long = int32_t;
    using Text = const char*;
    return {
        OrxPropertyGet<&ZuReport::Name>("Name").Default(),
        OrxPropertySet<&ZuReport::SetName>("Name"),
        OrxMethod<&ZuReport::Activate>("Activate"),
        OrxMethod<&ZuReport::Delete>("Delete"),
        OrxMethod<&ZuReport::PrintOut>("Print"),
        OrxMethod<&ZuReport::PrintOut>("PrintOut"),
        OrxMethod<&ZuReport::PrintTo>("PrintOut"),
        OrxMethod<&ZuReport::ExportAsHtmlIn<Long, Long, Long, Long, Long, Long, Long, Long, Text, Text, Text,
                                            Text>>("ExportAsHtml"),
        OrxMethod<&ZuReport::ExportAsHtmlIn<Long, Long, Long, Long, Long, Long, Long, Long>>("ExportAsHtml"),
        OrxMethod<&ZuReport::ExportAsHtml<Long, Long, Long, Long, Long, Long, Long, Long>>("ExportAsHtml"),
        OrxMethod<&ZuReport::ExportAsHtml<Long, Long, Long, Long, Long, Long, Long, Long, Long>>(
            "ExportAsHtml"),
        OrxMethod<&ZuReport::ExportAsTextIn>("ExportAsText"),
        OrxMethod<&ZuReport::ExportAsText>("ExportAsText"),
        OrxMethod<&ZuReport::ExportAsRtfIn>("ExportAsRtf"),
        OrxMethod<&ZuReport::ExportAsRtf>("ExportAsRtf"),
        OrxMethod<&ZuReport::ApplyChosenTemplate>("ApplyTemplate"),
        OrxMethod<&ZuReport::ApplyTemplate>("ApplyTemplate"),
        OrxMethod<&ZuReport::ApplyTemplateTo>("ApplyTemplate"),
        OrxMethod<&ZuReport::ForceCompute>("ForceCompute"),
        OrxMethod<&ZuReport::Duplicate>("Duplicate"),
        OrxMethod<&ZuReport::AddComplexFilter>("AddComplexFilter"),
    };
}

ZuReport* ZuReport::Activated(const std::shared_ptr<mavik::Document>& owner,
                              const std::shared_ptr<mavik::Report>& wrapped, orxContext* context) {
    auto* object = new ZuReport(owner, wrapped);
    object->Activate(context);
    return object;
}

ZuReport::Wrapped ZuReport::Find(orxContext* context, const char* text) const {
    Wrapped wrapped{Document().lock(), Report().lock()};
    if (!wrapped) ReportScriptError(context, text);
    return wrapped;
}

OrxText ZuReport::Name(orxContext* context) {
    Wrapped wrapped = Find(context, noReport);
    return wrapped ? scriptText(wrapped.report->name) : OrxText();
}

void ZuReport::SetName(const char* name, orxContext* context) {
    Wrapped wrapped = Find(context, noReport);
    if (!wrapped) return;
    mavik::Report changed = *wrapped.report;
    changed.name = applicationText(name);
    if (changed.name.empty()) return ReportScriptError(context, "A report needs a name.");
    bool isTaken = std::ranges::any_of(wrapped.document->Reports(), [&](const auto& other) {
        return other != wrapped.report && other->name == changed.name;
    });
    if (isTaken)
        return ReportScriptError(context, ("There is another report named " + changed.name + '.').c_str());
    wrapped.document->ChangeReport(*wrapped.report, std::move(changed));
}

void ZuReport::Activate(orxContext* context) {
    Wrapped wrapped = Find(context, noReport);
    if (!wrapped) return;
    activeObjects().report = wrapped.report;
    activeObjects().reportOwner = wrapped.document;
}

void ZuReport::Delete(orxContext* context) {
    Wrapped wrapped = Find(context, noReport);
    if (!wrapped) return;
    if (activeObjects().report.lock() == wrapped.report) activeObjects().report.reset();
    wrapped.document->RemoveReport(*wrapped.report);
    report.reset();
}

ZuReport* ZuReport::Duplicate(orxContext* context) {
    Wrapped wrapped = Find(context);
    if (!wrapped) return nullptr;
    mavik::Report copy = *wrapped.report;
    copy.name = wrapped.document->UnusedReportName(copy.name);
    return new ZuReport(wrapped.document, wrapped.document->AddReport(std::move(copy)));
}

void ZuReport::AddComplexFilter(const char* column, const char* formula, orxContext* context) {
    Wrapped wrapped = Find(context);
    if (!wrapped) return;
    try {
        mavik::filterReport(
            *wrapped.document, *wrapped.report,
            {applicationText(column), formulaMeant(*CurrentApplication(context), applicationText(formula))});
    } catch (const std::runtime_error& error) {
        ReportScriptError(context, error.what());
    }
}

// Nothing is kept that could be out of date: a report computes its rows whenever somebody looks at them.
void ZuReport::ForceCompute(orxContext* context) {
    Find(context);
}

// ---- Printing

void ZuReport::PrintOut(orxContext* context) {
    Print("", "Invalid object (print) ", context);
}

void ZuReport::PrintTo(const char* file, orxContext* context) {
    Print(file, "Invalid object ", context);
}

void ZuReport::Print(const char* file, const char* missing, orxContext* context) {
    constexpr int printRight = 7;
    Wrapped wrapped = Find(context, missing);
    if (!wrapped || !HasRight(printRight, context, "No rights (print) ")) return;
    if (!mavik::printReports(*CurrentApplication(context), *wrapped.document, {wrapped.report},
                             filePath(file)))
        ReportScriptError(context, "Command failed ");
}

// ---- Exports

static std::string pathInDocuments(const char* name, FileKind kind) {
    return mavik::Application::Current()->directories.PathOf(filePath(name), kind,
                                                             mavik::Directory::documents);
}

static std::string pathIn(const char* folder, const char* name, FileKind kind) {
    std::filesystem::path path = mavik::Application::Current()->directories.Path(mavik::Directory::documents);
    path = path / filePath(folder) / filePath(name);
    if (!path.has_extension()) path += mavik::extensionOf(kind);
    return path;
}

template <typename... Options>
int32_t ZuReport::ExportAsHtmlIn(const char* folder, const char* name, Options..., orxContext* context) {
    return ExportTo(pathIn(folder, name, FileKind::html), ReportFormat::html,
                    {.noRight = "No rights (SaveAsHtml) "}, context);
}

template <typename... Options>
int32_t ZuReport::ExportAsHtml(const char* name, Options..., orxContext* context) {
    return ExportTo(pathInDocuments(name, FileKind::html), ReportFormat::html, {}, context);
}

int32_t ZuReport::ExportAsTextIn(const char* folder, const char* name, orxContext* context) {
    return ExportTo(pathIn(folder, name, FileKind::text), ReportFormat::text, {}, context);
}

int32_t ZuReport::ExportAsText(const char* name, orxContext* context) {
    return ExportTo(pathInDocuments(name, FileKind::text), ReportFormat::text, {}, context);
}

int32_t ZuReport::ExportAsRtfIn(const char* folder, const char* name, orxContext* context) {
    return ExportTo(pathIn(folder, name, FileKind::rtf), ReportFormat::rtf,
                    {"Invalid object: ExportAsRtf ", "No rights: ExportAsRtf (SaveDocumentAndSaveAs) "},
                    context);
}

int32_t ZuReport::ExportAsRtf(const char* name, orxContext* context) {
    return ExportTo(pathInDocuments(name, FileKind::rtf), ReportFormat::rtf,
                    {.noRight = "No rights (ExportAsRtf) "}, context);
}

int32_t ZuReport::ExportTo(const std::string& path, ReportFormat format, const ExportTexts& texts,
                           orxContext* context) {
    constexpr int exportRight = 6;
    Wrapped wrapped = Find(context, texts.noReport);
    if (!wrapped || !HasRight(exportRight, context, texts.noRight)) return 0;
    try {
        mavik::exportReports(*wrapped.document, {wrapped.report}, format, path,
                             CurrentApplication(context)->formatValue);
        return 1;
    } catch (const std::exception& failure) {
        CurrentApplication(context)->log.Write(failure.what());
        return 0;
    }
}

// ---- Templates

void ZuReport::ApplyChosenTemplate(orxContext* context) {
    if (!Find(context)) return;
    mavik::Application& application = *CurrentApplication(context);
    std::string path = application.fileDialogs->AskToOpen(
        {FileKind::formatTemplate}, application.directories.Path(mavik::Directory::templates));
    if (!path.empty()) TakeTemplate(path, false, context);
}

void ZuReport::ApplyTemplate(const char* name, orxContext* context) {
    ApplyTemplateTo(name, 0, context);
}

void ZuReport::ApplyTemplateTo(const char* name, int32_t isAdded, orxContext* context) {
    if (!Find(context)) return;
    TakeTemplate(CurrentApplication(context)->directories.PathOf(filePath(name), FileKind::formatTemplate,
                                                                 mavik::Directory::templates),
                 isAdded != 0, context);
}

void ZuReport::TakeTemplate(const std::string& path, bool isAdded, orxContext* context) {
    using Command = mavik::TemplateManager::Command;
    Wrapped wrapped = Find(context);
    if (!std::filesystem::is_regular_file(path)) return ReportScriptError(context, "File does not exist ");
    mavik::ModuleUse<mavik::TemplateManager> templates(*CurrentApplication(context), "TEMPLATEMGR");
    if (templates)
        templates->Run(isAdded ? Command::add : Command::replace, path, *wrapped.document, *wrapped.report);
}
