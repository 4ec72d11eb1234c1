/*
 * Binds one report of a document to the script engine, so that scripts can rename, copy, delete,
 * filter, print, export and format it. Members that work on the report first turn the object's
 * weak pointers into a locked pair through Find, which reports an error to the script if either is
 * gone. Printing goes through Print and the exports through ExportTo, and both check the user's
 * right and the file name before the reporting library does the work. Template calls end in
 * TakeTemplate. Activating and deleting also update the active objects, which are shared beyond
 * this object.
 */
#include "scriptagent/model/report_object.h"

#include <algorithm>
#include <exception>
#include <filesystem>

#include "reporting/application/exporting.h"
#include "reporting/application/module_use.h"
#include "reporting/application/printing.h"
#include "reporting/application/template_manager.h"
#include "reporting/documents/report_table.h"
#include "scriptagent/model/active_objects.h"
#include "scriptagent/model/element_names.h"
#include "scriptagent/model/formula_text.h"
#include "scriptagent/values/script_values.h"

using reporting::FileKind, reporting::ReportFormat;

static constexpr const char* noReport = "Invalid object";

// Rows with the same script name bind members that differ in their parameters: ExportAsHtml stands
// for four signatures, with or without a folder and with differing option lists. The option types
// are spelled out because a parameter pack that isn't the last parameter can't be deduced. Print
// and PrintOut without a file are the same member.
std::vector<OrxRow> ReportObject::Members() {
    using Long = int32_t;
    using Text = const char*;
    return {
        OrxPropertyGet<&ReportObject::Name>("Name").Default(),
        OrxPropertySet<&ReportObject::SetName>("Name"),
        OrxMethod<&ReportObject::Activate>("Activate"),
        OrxMethod<&ReportObject::Delete>("Delete"),
        OrxMethod<&ReportObject::PrintOut>("Print"),
        OrxMethod<&ReportObject::PrintOut>("PrintOut"),
        OrxMethod<&ReportObject::PrintTo>("PrintOut"),
        OrxMethod<&ReportObject::ExportAsHtmlIn<Long, Long, Long, Long, Long, Long, Long, Long, Text, Text,
                                                Text, Text>>("ExportAsHtml"),
        OrxMethod<&ReportObject::ExportAsHtmlIn<Long, Long, Long, Long, Long, Long, Long, Long>>(
            "ExportAsHtml"),
        OrxMethod<&ReportObject::ExportAsHtml<Long, Long, Long, Long, Long, Long, Long, Long>>(
            "ExportAsHtml"),
        OrxMethod<&ReportObject::ExportAsHtml<Long, Long, Long, Long, Long, Long, Long, Long, Long>>(
            "ExportAsHtml"),
        OrxMethod<&ReportObject::ExportAsTextIn>("ExportAsText"),
        OrxMethod<&ReportObject::ExportAsText>("ExportAsText"),
        OrxMethod<&ReportObject::ExportAsRtfIn>("ExportAsRtf"),
        OrxMethod<&ReportObject::ExportAsRtf>("ExportAsRtf"),
        OrxMethod<&ReportObject::ApplyChosenTemplate>("ApplyTemplate"),
        OrxMethod<&ReportObject::ApplyTemplate>("ApplyTemplate"),
        OrxMethod<&ReportObject::ApplyTemplateTo>("ApplyTemplate"),
        OrxMethod<&ReportObject::ForceCompute>("ForceCompute"),
        OrxMethod<&ReportObject::Duplicate>("Duplicate"),
        OrxMethod<&ReportObject::AddComplexFilter>("AddComplexFilter"),
    };
}

// ReportsObject hands out its reports through this, which is why looking up a report there also
// changes the active one.
ReportObject* ReportObject::Activated(const std::shared_ptr<reporting::Document>& owner,
                                      const std::shared_ptr<reporting::Report>& wrapped,
                                      orxContext* context) {
    auto* object = new ReportObject(owner, wrapped);
    object->Activate(context);
    return object;
}

// The returned pair keeps document and report alive while the caller works on them, so callers
// hold on to it instead of locking again.
ReportObject::Wrapped ReportObject::Find(orxContext* context, const char* text) const {
    Wrapped wrapped{document.lock(), report.lock()};
    if (!wrapped) ReportScriptError(context, text);
    return wrapped;
}

OrxText ReportObject::Name(orxContext* context) {
    Wrapped wrapped = Find(context, noReport);
    return wrapped ? scriptText(wrapped.report->name) : OrxText();
}

void ReportObject::SetName(const char* name, orxContext* context) {
    Wrapped wrapped = Find(context, noReport);
    if (!wrapped) return;
    // The changes go into a copy that reaches the document only at the end, so a refused name
    // leaves the report as it was.
    reporting::Report changed = *wrapped.report;
    changed.name = applicationText(name);
    if (changed.name.empty()) return ReportScriptError(context, "A report needs a name.");
    // The report itself is left out by its address, so a script may set the name that the report
    // already has. Names are compared exactly, so "Sales" and "sales" can stand side by side.
    bool isTaken = std::ranges::any_of(wrapped.document->Reports(), [&](const auto& other) {
        return other != wrapped.report && other->name == changed.name;
    });
    if (isTaken)
        return ReportScriptError(context, ("There is another report named " + changed.name + '.').c_str());
    wrapped.document->ChangeReport(*wrapped.report, std::move(changed));
}

void ReportObject::Activate(orxContext* context) {
    Wrapped wrapped = Find(context, noReport);
    if (!wrapped) return;
    // The active objects are read, changed in two fields and written back as a whole, so that the
    // other fields keep their values.
    ActiveObjects active = activeObjects();
    active.report = wrapped.report;
    active.reportOwner = wrapped.document;
    setActiveObjects(active);
}

void ReportObject::Delete(orxContext* context) {
    Wrapped wrapped = Find(context, noReport);
    if (!wrapped) return;
    ActiveObjects active = activeObjects();
    // A different active report stays active. The active owner is kept in either case.
    if (active.report.lock() == wrapped.report) active.report.reset();
    setActiveObjects(active);
    // The locked pair still owns the report here, so the reference stays valid even when the
    // document lets go of it.
    wrapped.document->RemoveReport(*wrapped.report);
    // From now on Find fails for this object, even if something else still holds the report.
    report.reset();
}

ReportObject* ReportObject::Duplicate(orxContext* context) {
    Wrapped wrapped = Find(context);
    if (!wrapped) return nullptr;
    reporting::Report copy = *wrapped.report;
    // The copy would otherwise share its name with the original, which SetName refuses for two
    // reports of a document.
    copy.name = wrapped.document->UnusedReportName(copy.name);
    return new ReportObject(wrapped.document, wrapped.document->AddReport(std::move(copy)));
}

void ReportObject::AddComplexFilter(const char* column, const char* formula, orxContext* context) {
    Wrapped wrapped = Find(context);
    if (!wrapped) return;
    try {
        auto provider = wrapped.document->FindDataProvider(wrapped.report->dataProvider);
        std::string name = applicationText(column);
        // The column is matched against the provider's columns. Without a provider the text is
        // used as the script wrote it, and the filter is added all the same.
        if (provider) name = nameMeant(name, provider->Rows().columns, &reporting::ResultColumn::Name);
        reporting::filterReport(*wrapped.document, *wrapped.report, {name, formulaText(formula)});
    } catch (const std::runtime_error& error) {
        ReportScriptError(context, error.what());
    }
}

// Does nothing, as the rows of a report are computed on demand.
void ReportObject::ForceCompute(orxContext* context) {
    Find(context);
}

// ---- Printing

void ReportObject::PrintOut(orxContext* context) {
    Print("", "Invalid object (print) ", context);
}

void ReportObject::PrintTo(const char* file, orxContext* context) {
    Print(file, "Invalid object ", context);
}

// Serves PrintOut and PrintTo, which differ in the file and in the text for a missing report. A
// file name that FileName turns down ends the call before anything is printed.
void ReportObject::Print(const char* file, const char* missing, orxContext* context) {
    constexpr int printRight = 7;
    Wrapped wrapped = Find(context, missing);
    if (!wrapped || !HasRight(printRight, context, "No rights (print) ")) return;
    std::optional<std::string> name = FileName(file, context);
    if (!name) return;
    if (!reporting::printReports(*CurrentApplication(context), *wrapped.document, {wrapped.report}, *name))
        ReportScriptError(context, "Command failed ");
}

// ---- Exports

template <typename... Options>
int32_t ReportObject::ExportAsHtmlIn(const char* folder, const char* name, Options..., orxContext* context) {
    // The unnamed options are dropped here: they exist so that script calls with these arguments
    // find a matching signature.
    return ExportTo({folder, name, FileKind::html}, ReportFormat::html,
                    {.noRight = "No rights (SaveAsHtml) "}, context);
}

template <typename... Options>
int32_t ReportObject::ExportAsHtml(const char* name, Options..., orxContext* context) {
    return ExportTo({nullptr, name, FileKind::html}, ReportFormat::html, {}, context);
}

int32_t ReportObject::ExportAsTextIn(const char* folder, const char* name, orxContext* context) {
    return ExportTo({folder, name, FileKind::text}, ReportFormat::text, {}, context);
}

int32_t ReportObject::ExportAsText(const char* name, orxContext* context) {
    return ExportTo({nullptr, name, FileKind::text}, ReportFormat::text, {}, context);
}

int32_t ReportObject::ExportAsRtfIn(const char* folder, const char* name, orxContext* context) {
    return ExportTo({folder, name, FileKind::rtf}, ReportFormat::rtf,
                    {"Invalid object: ExportAsRtf ", "No rights: ExportAsRtf (SaveDocumentAndSaveAs) "},
                    context);
}

int32_t ReportObject::ExportAsRtf(const char* name, orxContext* context) {
    return ExportTo({nullptr, name, FileKind::rtf}, ReportFormat::rtf,
                    {.noRight = "No rights (ExportAsRtf) "}, context);
}

// Without a folder, the directories work out the path from the name and the file kind. With one,
// the parts are joined below the documents directory: folder "monthly" and name "sales" give
// monthly/sales there, plus the extension of the kind. A name that already has an extension keeps
// it.
std::optional<std::string> ReportObject::PathOf(const ExportFile& file, orxContext* context) {
    const reporting::Directories& directories = CurrentApplication(context)->directories;
    std::optional<std::string> name = FileName(file.name, context);
    if (!name) return std::nullopt;
    if (!file.folder) return directories.PathOf(*name, file.kind, reporting::Directory::documents);
    std::optional<std::string> folder = FileName(file.folder, context);
    if (!folder) return std::nullopt;
    std::filesystem::path path = directories.Path(reporting::Directory::documents);
    // An absolute folder or name replaces what stands before it, as the path operator of the
    // standard library does.
    path = path / *folder / *name;
    if (!reporting::hasExtension(path.native())) path += reporting::extensionOf(file.kind);
    return path;
}

// Returns 1 after a finished export and 0 for whatever stopped it, so the script has to look at
// the number.
int32_t ReportObject::ExportTo(const ExportFile& file, ReportFormat format, const ExportTexts& texts,
                               orxContext* context) {
    constexpr int exportRight = 6;
    Wrapped wrapped = Find(context, texts.noReport);
    if (!wrapped || !HasRight(exportRight, context, texts.noRight)) return 0;
    std::optional<std::string> path = PathOf(file, context);
    if (!path) return 0;
    try {
        reporting::exportReports(*CurrentApplication(context), *wrapped.document, {wrapped.report}, format,
                                 *path);
        return 1;
    } catch (const std::exception& failure) {
        // What the export throws goes to the application's log and not to the script, which sees
        // just the 0.
        CurrentApplication(context)->log.Write(failure.what());
        return 0;
    }
}

// ---- Templates

void ReportObject::ApplyChosenTemplate(orxContext* context) {
    // Checked before the dialog opens, so that the user isn't asked for a file that can't be
    // applied.
    if (!Find(context)) return;
    reporting::Application& application = *CurrentApplication(context);
    std::string path = application.fileDialogs->AskToOpen(
        {FileKind::formatTemplate}, application.directories.Path(reporting::Directory::templates));
    // An empty path means that no file was chosen, and the report stays as it is.
    if (!path.empty()) TakeTemplate(path, false, context);
}

void ReportObject::ApplyTemplate(const char* name, orxContext* context) {
    ApplyTemplateTo(name, 0, context);
}

void ReportObject::ApplyTemplateTo(const char* name, int32_t isAdded, orxContext* context) {
    // Find comes first, so a missing report is reported before the name is looked at.
    std::optional<std::string> file = Find(context) ? FileName(name, context) : std::nullopt;
    if (!file) return;
    TakeTemplate(CurrentApplication(context)->directories.Find(*file, FileKind::formatTemplate,
                                                               reporting::Directory::templates),
                 isAdded != 0, context);
}

// Callers have already checked the report with Find. A path that isn't a regular file is reported
// before the template module is requested.
void ReportObject::TakeTemplate(const std::string& path, bool isAdded, orxContext* context) {
    using Command = reporting::TemplateManager::Command;
    Wrapped wrapped = Find(context);
    if (!std::filesystem::is_regular_file(path)) return ReportScriptError(context, "File does not exist ");
    reporting::ModuleUse<reporting::TemplateManager> templates(*CurrentApplication(context), "TEMPLATEMGR");
    // Without the module nothing is run. Otherwise the flag decides between adding the template to
    // the report's format and replacing it.
    if (templates)
        templates->Run(isAdded ? Command::add : Command::replace, path, *wrapped.document, *wrapped.report);
}
