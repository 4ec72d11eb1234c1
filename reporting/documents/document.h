#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "reporting/documents/data_provider.h"
#include "reporting/documents/modified_mark.h"
#include "reporting/documents/program_window.h"
#include "reporting/documents/report.h"
#include "reporting/documents/summary.h"
#include "reporting/files/stored_file.h"

namespace reporting {

struct StoredDataProvider;

// Reports over rows that data providers bring from databases, with the file that all this was read from or is
// saved to. What fails for the file throws a FileError. The document owns its data providers and reports;
// others hold them weakly.
class Document {
public:
    // A new one, which no file has yet.
    static std::shared_ptr<Document> Create(const std::string& name);
    static std::shared_ptr<Document> Open(const std::string& path);

    const std::string& Name() const { return name; }
    const std::string& Path() const { return path; }  // empty: never saved
    std::string Folder() const;                       // empty: never saved
    // From then on the document belongs to this file. When it can't be saved, all stays as it was. Its own
    // file is refused when somebody else has saved it since.
    void Save(const std::string& newPath);

    std::uint32_t Revision() const { return revision; }  // how often it has been saved

    bool IsModified() const { return modified.IsSet(); }
    void SetModified() { modified.Set(); }
    // For sub-storages; whoever changes one marks the document as modified.
    StoredFile& File() { return file; }

    const Summary& About() const { return summary; }
    void SetAbout(Summary newSummary);
    void NotePrinting() { summary.lastPrinted = presentTime(); }  // no change that would have to be saved

    const std::vector<std::shared_ptr<DataProvider>>& DataProviders() const { return dataProviders; }
    std::shared_ptr<DataProvider> FindDataProvider(std::uint32_t id) const;  // null: there is none
    // A second "Shop" becomes "Shop (2)", as scripts and formulas find data providers by their names.
    std::shared_ptr<DataProvider> AddDataProvider(const std::string& wishedName, const std::string& universe);

    const std::vector<std::shared_ptr<Report>>& Reports() const { return reports; }
    std::string UnusedReportName(const std::string& wish) const;  // "Sales", or "Sales (2)"
    std::shared_ptr<Report> AddReport(Report report);             // behind the others, with an id of its own
    void ChangeReport(Report& report, Report newValues);
    void RemoveReport(const Report& report);

    // Those that show the document, in the order of their opening; at first one.
    std::vector<std::shared_ptr<ProgramWindow>> windows = {std::make_shared<ProgramWindow>()};

private:
    Document();
    explicit Document(const std::string& existingPath);

    void TakeName(const std::string& newName);
    void Read();
    void ReadRows(const StoredDataProvider& provider, ResultSet& rows);
    void Write(const Summary& savedSummary);
    void WriteRows(const DataProvider& provider);

    StoredFile file;
    std::string name, path;
    ModifiedMark modified;
    Summary summary;
    std::uint32_t revision = 0;
    std::uint32_t lastId = 0;  // of data providers and reports
    std::vector<std::shared_ptr<DataProvider>> dataProviders;
    std::map<std::uint32_t, std::uint32_t> rowsChecksums;  // of the rows that the file has, by data providers
    std::vector<std::shared_ptr<Report>> reports;
};

}  // namespace reporting
