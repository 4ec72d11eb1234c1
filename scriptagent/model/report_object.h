/*
 * Declares the script object for one report, with the members that scripts reach and the helpers
 * behind them. It holds weak pointers to the document and the report, so it owns neither and can
 * outlive both. Members take the context of the running script, because errors are reported there,
 * and they lock the pointers anew for each call.
 */
#pragma once

#include <vector>

#include "reporting/documents/exports/export_file.h"
#include "scriptagent/model/script_object.h"

// A report of a document. The global ActiveReport is the active one.
class ReportObject : public ScriptObject {
public:
    static constexpr const char* className = "ZuReport";
    static std::vector<OrxRow> Members();

    ReportObject(const std::shared_ptr<reporting::Document>& owner,
                 const std::shared_ptr<reporting::Report>& wrapped)
        : document(owner), report(wrapped) {}
    static ReportObject* Activated(const std::shared_ptr<reporting::Document>& owner,
                                   const std::shared_ptr<reporting::Report>& wrapped, orxContext* context);

    OrxText Name(orxContext* context);
    void SetName(const char* name, orxContext* context);
    void Activate(orxContext* context);
    void Delete(orxContext* context);
    void PrintOut(orxContext* context);
    void PrintTo(const char* file, orxContext* context);

    // The options of web pages are ignored.
    template <typename... Options>
    int32_t ExportAsHtmlIn(const char* folder, const char* name, Options..., orxContext* context);
    // Both export templates are defined in the .cpp file, so other files can't instantiate them. A
    // new list of options needs its own row in Members there.
    template <typename... Options>
    int32_t ExportAsHtml(const char* name, Options..., orxContext* context);
    int32_t ExportAsTextIn(const char* folder, const char* name, orxContext* context);
    int32_t ExportAsText(const char* name, orxContext* context);
    int32_t ExportAsRtfIn(const char* folder, const char* name, orxContext* context);
    int32_t ExportAsRtf(const char* name, orxContext* context);

    void ApplyChosenTemplate(orxContext* context);
    void ApplyTemplate(const char* name, orxContext* context);
    void ApplyTemplateTo(const char* name, int32_t isAdded, orxContext* context);
    void ForceCompute(orxContext* context);
    ReportObject* Duplicate(orxContext* context);
    void AddComplexFilter(const char* column, const char* formula, orxContext* context);

private:
    // What a member works on. False, and reported: it is gone.
    struct Wrapped {
        std::shared_ptr<reporting::Document> document;
        std::shared_ptr<reporting::Report> report;
        // Both are needed: a report whose document is gone counts as gone, even while something
        // else keeps it alive.
        explicit operator bool() const { return document && report; }
    };
    Wrapped Find(orxContext* context, const char* text = "Invalid object ") const;

    // Error texts for a missing report and a missing right. An export names just those that
    // differ, so setting noRight alone keeps the default noReport.
    struct ExportTexts {
        const char* noReport = "Invalid object ";
        const char* noRight = "No rights (SaveDocumentAndSaveAs) ";
    };
    // Holds the script's raw text. PathOf passes it through FileName before it becomes part of a
    // path.
    struct ExportFile {
        const char* folder;  // null: the name alone tells where it lies
        const char* name;
        reporting::FileKind kind;
    };
    int32_t ExportTo(const ExportFile& file, reporting::ReportFormat format, const ExportTexts& texts,
                     orxContext* context);
    // Nothing, and reported: the name has a "?".
    static std::optional<std::string> PathOf(const ExportFile& file, orxContext* context);
    void Print(const char* file, const char* noReport, orxContext* context);
    void TakeTemplate(const std::string& path, bool isAdded, orxContext* context);

    std::weak_ptr<reporting::Document> document;
    // Delete clears this one, after which the other members report the object as invalid.
    std::weak_ptr<reporting::Report> report;
};
