/*
 * Keeps a document in memory and in an SQLite database that can be saved to a path. Opening reads
 * the properties, then the data providers with their rows, then the reports. Saving writes them in
 * one transaction, and only after the file has reached its target do path, name, summary and
 * revision change in memory. Rows are stored as packed blocks, each with values of one column, and
 * are rewritten only if they have changed since they were last written. A checksum for each
 * provider runs through its blocks, so reading must follow the order of writing.
 */
#include "reporting/documents/document.h"

#include <algorithm>
#include <filesystem>

#include "platform/checksum.h"
#include "platform/files.h"
#include "reporting/databases/packed_column.h"
#include "reporting/documents/document_fields.h"
#include "reporting/files/file_error.h"
#include "reporting/files/file_kinds.h"
#include "reporting/universe/universe_error.h"

namespace reporting {

namespace {

constexpr FileFormat documentFormat{0x6d6b646f, 1, "document"};
// 120,000 rows give blocks that begin at the rows 0, 50,000 and 100,000, for each column.
constexpr std::size_t rowsInBlock = 50000;

}  // namespace

std::shared_ptr<Document> Document::Create(const std::string& name) {
    // The constructor is private, so std::make_shared can't call it.
    std::shared_ptr<Document> document(new Document);
    document->TakeName(name);
    return document;
}

std::shared_ptr<Document> Document::Open(const std::string& path) {
    return std::shared_ptr<Document>(new Document(path));
}

Document::Document() : file(documentFormat) {
    // An INTEGER PRIMARY KEY that an INSERT leaves out is numbered by SQLite in ascending order.
    // So data providers and reports get their places from the order in which Write inserts them.
    // In row_block, the place is the first row of the block.
    file.Database().Execute(R"(
        CREATE TABLE document(name TEXT PRIMARY KEY, content) WITHOUT ROWID;
        CREATE TABLE data_provider(place INTEGER PRIMARY KEY, content TEXT);
        CREATE TABLE report(place INTEGER PRIMARY KEY, content TEXT);
        CREATE TABLE row_block(provider INTEGER, place INTEGER, result_column INTEGER, content BLOB,
                               PRIMARY KEY(provider, place, result_column)) WITHOUT ROWID)");
}

Document::Document(const std::string& existingPath)
    : file(documentFormat, existingPath), path(platform::absolutePath(existingPath)) {
    TakeName(nameOfFile(path));
    // Errors in the content and errors of SQLite both end as one FileError that calls the file
    // damaged. The reason is collected first, as only the messages of SQLite get a full stop
    // added.
    std::string reason;
    try {
        Read();
    } catch (const UniverseError& error) {
        reason = error.what();
    } catch (const platform::SqliteError& error) {
        reason = error.what() + std::string(".");
    }
    if (!reason.empty()) throw FileError(FileFault::damaged, existingPath + " is damaged. " + reason);
}

// Windows show the name of the document, unless a script has set another caption.
void Document::TakeName(const std::string& newName) {
    for (const std::shared_ptr<ProgramWindow>& window : windows) {
        // Compares with the old name, so the member may change only after this loop. A caption
        // that differs from it was set by someone else and stays.
        if (window->caption != name) continue;
        window->caption = newName;
        window->Changed();
    }
    name = newName;
}

std::string Document::Folder() const {
    return std::filesystem::path(path).parent_path();
}

void Document::Read() {
    platform::SqliteStatement properties = file.Database().Prepare("SELECT name, content FROM document");
    for (properties.Start(); properties.Next();) {
        // Properties that the file lacks keep their defaults, and unknown names are skipped.
        if (properties.Text(0) == "summary") summary = readSummary(properties.Text(1));
        if (properties.Text(0) == "revision") revision = static_cast<std::uint32_t>(properties.Integer(1));
        if (properties.Text(0) == "last id") lastId = static_cast<std::uint32_t>(properties.Integer(1));
    }
    platform::SqliteStatement providers =
        file.Database().Prepare("SELECT content FROM data_provider ORDER BY place");
    for (providers.Start(); providers.Next();) {
        StoredDataProvider stored = readDataProvider(providers.Text(0));
        ResultSet rows;
        for (const StoredColumn& column : stored.columns) {
            // The columns must exist before ReadRows, which only appends values to them and
            // refuses blocks of other columns.
            rows.columns.emplace_back(column.name, column.type).format = column.format;
        }
        ReadRows(stored, rows);
        // The provider gets a copy of the mark, but copies share one flag, so its changes show in
        // IsModified.
        dataProviders.push_back(std::make_shared<DataProvider>(std::move(stored.definition), modified,
                                                               std::move(rows), stored.lastExecution,
                                                               stored.areRowsCut));
    }
    platform::SqliteStatement pages = file.Database().Prepare("SELECT content FROM report ORDER BY place");
    for (pages.Start(); pages.Next();) reports.push_back(std::make_shared<Report>(readReport(pages.Text(0))));
}

void Document::ReadRows(const StoredDataProvider& provider, ResultSet& rows) {
    // The same order as in WriteRows: by block, then by column. Any other would give another
    // checksum and put the values of a column in the wrong order.
    platform::SqliteStatement blocks = file.Database().Prepare(
        "SELECT result_column, content FROM row_block WHERE provider = ? ORDER BY place, result_column");
    bool isWhole = true;
    // A new entry of the map starts with 0, as WriteRows does. The result stays there for the next
    // save, which needs it if the rows aren't written again.
    std::uint32_t& checksum = rowsChecksums[provider.definition.id];
    for (blocks.Start(provider.definition.id); isWhole && blocks.Next();) {
        checksum = platform::crc32(checksum, blocks.Bytes(1).data(), blocks.Bytes(1).size());
        auto column = static_cast<std::size_t>(blocks.Integer(0));
        // The number of the column is checked before it is used as an index. A negative one
        // becomes huge in the cast and fails too.
        isWhole = column < rows.columns.size() && appendPacked(rows.columns[column], blocks.Bytes(1));
    }
    // Finds missing blocks: without them, the columns would differ in length.
    for (const ResultColumn& column : rows.columns) isWhole = isWhole && column.Count() == rows.RowCount();
    // A provider that was stored without a checksum is compared with the computed one itself, and
    // so passes.
    isWhole = isWhole && checksum == provider.rowsChecksum.value_or(checksum);
    if (!isWhole) throw UniverseError("The rows of a data provider are damaged.");
}

void Document::Save(const std::string& newPath) {
    if (!hasFileName(newPath)) throw FileError(FileFault::other, newPath + " has no file name.");
    std::string target = platform::absolutePath(newPath);
    // Matters only when saving to the document's own path while a file is still there. Under
    // another name, the changes of the other program aren't lost.
    auto refuseChanged = [&] {
        if (target == path && platform::fileStatus(path) && file.HasChangedOnDisk())
            throw FileError(FileFault::other,
                            path + " has been changed by another program since it was opened here. " +
                                "Save the document under another name.");
    };
    refuseChanged();
    // A copy, so that a failed save leaves the old time in the document.
    Summary savedSummary = summary;
    savedSummary.lastSaved = presentTime();
    try {
        Write(savedSummary);
    } catch (const platform::SqliteError& error) {
        FileFault fault =
            error.Fault() == platform::SqliteFault::diskFull ? FileFault::diskFull : FileFault::other;
        throw FileError(fault, newPath + " can't be saved: " + error.what() + '.');
    }
    file.Save(target, refuseChanged);  // checks again, as writing takes time
    // From here on, the save has succeeded. TakeName needs the new path, and the revision catches
    // up with the number that Write has stored.
    path = target;
    TakeName(nameOfFile(path));
    summary = std::move(savedSummary);
    ++revision;
    modified.Set(false);
}

void Document::Write(const Summary& savedSummary) {
    platform::SqliteDatabase& database = file.Database();
    // Without a transaction, an error halfway would leave the database without the reports and
    // data providers deleted below.
    platform::SqliteTransaction transaction(database);
    database.Execute("DELETE FROM data_provider; DELETE FROM report");
    platform::SqliteStatement property = database.Prepare("INSERT OR REPLACE INTO document VALUES(?, ?)");
    property.Run("summary", writeSummary(savedSummary));
    // One ahead of the member, which Save raises only after success.
    property.Run("revision", revision + 1);
    property.Run("last id", lastId);
    platform::SqliteStatement report = database.Prepare("INSERT INTO report(content) VALUES(?)");
    for (const std::shared_ptr<Report>& page : reports) report.Run(writeReport(*page));
    platform::SqliteStatement provider = database.Prepare("INSERT INTO data_provider(content) VALUES(?)");
    for (const std::shared_ptr<DataProvider>& source : dataProviders) {
        // Must come before the next line, which stores the checksum that WriteRows computes. For
        // rows already written, the checksum of the last reading or writing still holds.
        if (!source->AreRowsWritten()) WriteRows(*source);
        provider.Run(writeDataProvider(*source, rowsChecksums[source->Definition().id]));
    }
    transaction.Commit();
    // Only after the commit: if it fails, the blocks aren't in the database, and the next save has
    // to write them again.
    for (const std::shared_ptr<DataProvider>& source : dataProviders) source->MarkRowsWritten();
}

void Document::WriteRows(const DataProvider& provider) {
    std::uint32_t id = provider.Definition().id;
    // Deletes all old blocks, since fewer new rows wouldn't replace the last ones.
    file.Database().Prepare("DELETE FROM row_block WHERE provider = ?").Run(id);
    platform::SqliteStatement block = file.Database().Prepare("INSERT INTO row_block VALUES(?, ?, ?, ?)");
    const ResultSet& rows = provider.Rows();
    // A reference into the map, reset to 0 and then carried on from block to block. A provider
    // without rows writes no block and keeps 0, which is also what ReadRows computes for it.
    std::uint32_t& checksum = rowsChecksums[id] = 0;
    for (std::size_t first = 0; first < rows.RowCount(); first += rowsInBlock) {
        for (std::size_t column = 0; column < rows.columns.size(); ++column) {
            // The last block may ask for more rows than are left: of 120,000 rows, the third one
            // begins at 100,000 and finds 20,000.
            std::string packed = packValues(rows.columns[column], first, rowsInBlock);
            checksum = platform::crc32(checksum, packed.data(), packed.size());
            block.Run(id, first, column, platform::SqliteBytes{packed});
        }
    }
}

void Document::SetAbout(Summary newSummary) {
    // Setting equal values doesn't make the document modified.
    if (newSummary == summary) return;
    summary = std::move(newSummary);
    modified.Set();
}

std::shared_ptr<DataProvider> Document::FindDataProvider(std::uint32_t id) const {
    auto found =
        std::ranges::find_if(dataProviders, [&](auto& provider) { return provider->Definition().id == id; });
    return found == dataProviders.end() ? nullptr : *found;
}

// "Sales" for "Sales (2)".
static std::string withoutNumber(const std::string& name) {
    // Finds the last character that is neither a digit nor a closing bracket. In "Sales (2)" this
    // is the opening bracket at 6, the blank before it is at 5, and the first 5 characters remain.
    // The check for a bracket above 0 keeps "(2)" as it is, since nothing would be left of the
    // name.
    std::size_t bracket = name.find_last_not_of("0123456789)");
    bool isNumbered =
        name.ends_with(')') && bracket != name.npos && bracket > 0 && name.compare(bracket - 1, 2, " (") == 0;
    return isNumbered ? name.substr(0, bracket - 1) : name;
}

// Tries the wish itself, then numbers from 2 on. If "Shop (2)" is wished and taken, its number is
// dropped first, so the next free name may be "Shop (3)" and not "Shop (2) (2)".
template <class IsTaken>
static std::string unusedName(const std::string& wish, IsTaken isTaken) {
    std::string unused = wish;
    for (int number = 2; isTaken(unused); ++number) {
        unused = withoutNumber(wish) + " (" + std::to_string(number) + ')';
    }
    return unused;
}

std::shared_ptr<DataProvider> Document::AddDataProvider(const std::string& wishedName,
                                                        const std::string& universe) {
    std::string unused = unusedName(wishedName, [&](const std::string& taken) {
        return std::ranges::any_of(
            dataProviders, [&](const auto& provider) { return provider->Definition().name == taken; });
    });
    modified.Set();
    // Data providers and reports draw their ids from the same counter. It is saved with the
    // document and never goes back, so the id of a deleted one isn't given again.
    DataProviderDefinition definition{.id = ++lastId, .name = std::move(unused), .universe = universe};
    return dataProviders.emplace_back(std::make_shared<DataProvider>(std::move(definition), modified));
}

std::string Document::UnusedReportName(const std::string& wish) const {
    return unusedName(wish, [&](const std::string& taken) {
        return std::ranges::any_of(reports, [&](const auto& report) { return report->name == taken; });
    });
}

// Takes the name of the report as it is. A caller that wants a unique one asks UnusedReportName
// before.
std::shared_ptr<Report> Document::AddReport(Report report) {
    modified.Set();
    report.id = ++lastId;
    return reports.emplace_back(std::make_shared<Report>(std::move(report)));
}

void Document::ChangeReport(Report& report, Report newValues) {
    // The id of the new values is ignored. The report is overwritten in place, so pointers to it
    // stay valid and show the new values.
    newValues.id = report.id;
    report = std::move(newValues);
    modified.Set();
}

void Document::RemoveReport(const Report& report) {
    // Compares addresses, not contents: the argument must be the document's own report, as a copy
    // wouldn't be found. The reference may be invalid afterwards, because the document can be the
    // last owner.
    std::erase_if(reports,
                  [&](const std::shared_ptr<Report>& existing) { return existing.get() == &report; });
    modified.Set();
}

}  // namespace reporting
