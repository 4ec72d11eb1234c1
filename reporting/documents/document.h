#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "reporting/documents/data_provider.h"
#include "reporting/documents/program_window.h"
#include "reporting/documents/report.h"
#include "reporting/documents/summary.h"
#include "reporting/files/stored_file.h"

namespace reporting {

struct StoredDataProvider;

// Data providers, the reports that show their rows, and the file of both. Opening and saving throw a
// FileError. The document owns its data providers and reports; others hold weak pointers.
class Document {
public:
    static std::shared_ptr<Document> Create(const std::string& name);
    static std::shared_ptr<Document> Open(const std::string& path);

    const std::string& Name() const { return name; }
    const std::string& Path() const { return path; }  // empty: never saved
    std::string Folder() const;                       // empty: never saved
    // The document belongs to the new path from then on. Refuses to replace its file when another program has
    // changed that. A failed save changes nothing.
    void Save(const std::string& newPath);

    std::uint32_t Revision() const { return revision; }  // how often it has been saved

    bool IsModified() const { return modified.IsSet(); }
    void SetModified() { modified.Set(); }
    // For sub-storages. Call SetModified after changing one.
    StoredFile& File() { return file; }

    const Summary& About() const { return summary; }
    void SetAbout(Summary newSummary);
    void NotePrinting() { summary.lastPrinted = presentTime(); }  // doesn't count as a modification

    const std::vector<std::shared_ptr<DataProvider>>& DataProviders() const { return dataProviders; }
    std::shared_ptr<DataProvider> FindDataProvider(std::uint32_t id) const;  // null: none
    // Names are unique: a second "Shop" becomes "Shop (2)".
    std::shared_ptr<DataProvider> AddDataProvider(const std::string& wishedName, const std::string& universe);

    const std::vector<std::shared_ptr<Report>>& Reports() const { return reports; }
    std::string UnusedReportName(const std::string& wish) const;  // "Sales", or "Sales (2)"
    std::shared_ptr<Report> AddReport(Report report);             // as the last one, with a new id
    void ChangeReport(Report& report, Report newValues);
    void RemoveReport(const Report& report);

    // In the order in which they were opened.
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
    std::map<std::uint32_t, std::uint32_t> rowsChecksums;  // of the rows in the file, by data provider
    std::vector<std::shared_ptr<Report>> reports;
};

}  // namespace reporting
