/*
 * Lets scripts name, activate and export one report. The methods ask Report() and Document() for
 * their target instead of reading the fields, so a derived class can point them elsewhere. Both
 * export methods work out a path and leave the checks and the writing to ExportTo.
 */
#include "scriptagent/model/zu_report.h"

#include <exception>
#include <filesystem>

#include "outside/mavik/documents/exports/export_file.h"
#include "scriptagent/model/active_objects.h"

static constexpr const char* noReport = "Invalid object";

std::vector<OrxRow> ZuReport::Members() {
    std::vector<OrxRow> rows;
    rows.push_back(OrxPropertyGet<&ZuReport::Name>("Name").Default());
    rows.push_back(OrxPropertySet<&ZuReport::SetName>("Name"));
    rows.push_back(OrxMethod<&ZuReport::Activate>("Activate"));
    rows.push_back(OrxMethod<&ZuReport::ExportAsTextIn>("ExportAsText"));
    rows.push_back(OrxMethod<&ZuReport::ExportAsText>("ExportAsText"));
    return rows;
}

// Making the object also makes its report the active one, so looking up a report has this side
// effect.
ZuReport* ZuReport::Activated(const std::shared_ptr<mavik::Document>& owner,
                              const std::shared_ptr<mavik::Report>& wrapped, orxContext* context) {
    auto* object = new ZuReport(owner, wrapped);
    object->Activate(context);
    return object;
}

OrxText ZuReport::Name(orxContext* context) {
    auto existing = Existing(Report(), context, noReport);
    return existing ? scriptText(existing->name) : OrxText();
}

void ZuReport::SetName(const char* name, orxContext* context) {
    auto existing = Existing(Report(), context, noReport);
    auto owner = Document().lock();
    if (!existing || !owner) return;
    // The report is not changed in place: an altered copy goes to the document, which thus learns
    // of the change.
    mavik::Report changed = *existing;
    changed.name = applicationText(name);
    owner->ChangeReport(*existing, std::move(changed));
}

void ZuReport::Activate(orxContext* context) {
    if (auto existing = Existing(Report(), context, noReport)) activeObjects().report = existing;
}

int32_t ZuReport::ExportAsTextIn(const char* folder, const char* name, orxContext* context) {
    // Folder /tmp and name may.txt give /tmp/may.txt. The name is used as given, and no ending is
    // added here.
    return ExportTo(std::filesystem::path(applicationText(folder)) / applicationText(name), context);
}

int32_t ZuReport::ExportAsText(const char* name, orxContext* context) {
    mavik::Application* application = CurrentApplication(context);
    if (!application) return 0;
    return ExportTo(application->directories.PathOf(applicationText(name), mavik::FileKind::text,
                                                    mavik::Directory::documents),
                    context);
}

// Returns 1 when the file was written. A missing report, document or right and a failed export
// give 0.
int32_t ZuReport::ExportTo(const std::string& path, orxContext* context) {
    constexpr int exportRight = 6;
    auto existing = Existing(Report(), context, noReport);
    auto owner = Document().lock();
    if (!existing || !owner || !HasRight(exportRight, context, "No rights (SaveDocumentAndSaveAs) "))
        return 0;
    try {
        mavik::exportReports(*owner, {existing}, mavik::ReportFormat::text, path);
        return 1;
    } catch (const std::exception& failure) {
        // The reason goes to the log; no script error is raised at this point, so the script has
        // to look at the result.
        CurrentApplication(context)->log.Write(failure.what());
        return 0;
    }
}
