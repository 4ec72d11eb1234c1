/*
 * Lets scripts read, change, refresh and export one data provider of a document. Members ties the
 * script names to the methods, and almost every method starts with Wrapped, which turns the weakly
 * held provider into a shared pointer and ends the call early when it is gone. Methods that need a
 * right check it next, before they touch the provider or the application. The active provider is
 * state shared with the other script objects: Activate stores it there, and Edit depends on that.
 * Both forms of ConvertTo meet in Export, where the number from the script picks a row of the
 * format table.
 */
#include "scriptagent/model/data_provider_object.h"

#include <algorithm>
#include <exception>
#include <iterator>

#include "reporting/application/commands.h"
#include "reporting/application/exporting.h"
#include "reporting/application/refreshes.h"
#include "reporting/files/file_error.h"
#include "scriptagent/model/active_objects.h"
#include "scriptagent/model/columns_object.h"
#include "scriptagent/model/queries_object.h"
#include "scriptagent/model/script_constants.h"
#include "scriptagent/values/script_values.h"

namespace {

// Scripts count them from 1.
constexpr struct ExportFormat {
    // The position of a row is the number that scripts pass, from 1 for ExpDbase to 5 for
    // ExpAsciiCSV, so a new format belongs at the end. Putting it elsewhere would change the
    // meaning of numbers written in existing scripts.
    const char* constant;
    reporting::RowsFormat rows;
    // Gives a named file its place and kind through PathOf, and is the kind offered in the save
    // dialog.
    reporting::FileKind file;
} exportFormats[] = {{"ExpDbase", reporting::RowsFormat::dbase, reporting::FileKind::dbase},
                     {"ExpExcel", reporting::RowsFormat::workbook, reporting::FileKind::workbook},
                     {"ExpLotus", reporting::RowsFormat::worksheet, reporting::FileKind::worksheet},
                     {"ExpAsciiTab", reporting::RowsFormat::tabs, reporting::FileKind::text},
                     {"ExpAsciiCSV", reporting::RowsFormat::commas, reporting::FileKind::csv}};

}  // namespace

// Registers the constants one at a time, numbered by their order in the table. The first error is
// kept and returned.
ORX_ERROR registerExportConstants(orxInstance* engine) {
    ORX_ERROR error = 0;
    int32_t number = 0;
    for (const ExportFormat& format : exportFormats) {
        ScriptConstant constant{format.constant, ++number};
        // After an error the loop still runs to its end, but registers nothing more.
        if (!error) error = registerConstants(engine, {&constant, 1});
    }
    return error;
}

// ConvertTo stands here twice, with and without a file name, so that scripts may leave the name
// out. SQL, MaxDuration and MaxNbLines each need a row for reading and another for writing.
std::vector<OrxRow> DataProviderObject::Members() {
    return {
        OrxPropertyGet<&DataProviderObject::Name>("Name").Default(),
        OrxPropertyGet<&DataProviderObject::UniverseName>("UniverseName"),
        OrxPropertyGet<&DataProviderObject::LastExecutionTime>("LastExecutionTime"),
        OrxPropertyGet<&DataProviderObject::Sql>("SQL"),
        OrxPropertySet<&DataProviderObject::SetSql>("SQL"),
        OrxPropertyGet<&DataProviderObject::GetType>("GetType"),
        OrxMethod<&DataProviderObject::Activate>("Activate"),
        OrxMethod<&DataProviderObject::Refresh>("Refresh"),
        OrxMethod<&DataProviderObject::Edit>("Edit"),
        OrxMethod<&DataProviderObject::ConvertTo>("ConvertTo"),
        OrxMethod<&DataProviderObject::ConvertToChosen>("ConvertTo"),
        OrxPropertyGet<&DataProviderObject::Columns>("Columns"),
        OrxPropertyGet<&DataProviderObject::Queries>("Queries"),
        OrxMethod<&DataProviderObject::Load>("Load"),
        OrxMethod<&DataProviderObject::Load>("Unload"),
        OrxPropertyGet<&DataProviderObject::MaxDuration>("MaxDuration"),
        OrxPropertySet<&DataProviderObject::SetMaxDuration>("MaxDuration"),
        OrxPropertyGet<&DataProviderObject::MaxNbLines>("MaxNbLines"),
        OrxPropertySet<&DataProviderObject::SetMaxNbLines>("MaxNbLines"),
        OrxPropertyGet<&DataProviderObject::NbCubes>("NbCubes"),
    };
}

// Wraps the provider and makes it the active one in the same step, as DataProvidersObject does for
// each provider it hands to a script. The new object has no owner here and goes to the caller as a
// plain pointer.
DataProviderObject* DataProviderObject::Activated(const std::shared_ptr<reporting::DataProvider>& wrapped,
                                                  orxContext* context) {
    auto* object = new DataProviderObject(wrapped);
    object->Activate(context);
    return object;
}

// The shared pointer that callers keep in a local variable holds the provider alive until their
// method ends. They must test it for null before use.
std::shared_ptr<reporting::DataProvider> DataProviderObject::Wrapped(orxContext* context) const {
    return Existing(provider, context, "Invalid object");
}

OrxText DataProviderObject::Name(orxContext* context) {
    auto existing = Wrapped(context);
    return existing ? scriptText(existing->Definition().name) : OrxText();
}

OrxText DataProviderObject::UniverseName(orxContext* context) {
    auto existing = Wrapped(context);
    reporting::Application* application = existing ? CurrentApplication(context) : nullptr;
    if (!application) return OrxText();
    const std::string& file = existing->Definition().universe;
    try {
        std::string name = application->UniverseOf(*existing)->Universe().Definition().name;
        // A universe without a name of its own goes by the text that the provider's definition
        // holds for it.
        return scriptText(name.empty() ? file : name);
    } catch (const reporting::FileError&) {  // the universe wasn't found
        return OrxText();
    }
}

OrxText DataProviderObject::LastExecutionTime(orxContext* context) {
    auto existing = Wrapped(context);
    // A provider without a last execution gives an empty text.
    bool isKnown = existing && existing->LastExecution();
    return isKnown ? scriptText(reporting::toText(*existing->LastExecution())) : OrxText();
}

OrxText DataProviderObject::GetType(orxContext* context) {
    return Wrapped(context) ? scriptText(reporting::DataProvider::typeName) : OrxText();
}

// Reading the SQL and changing it are separate rights, 18 here and 20 in SetSql, so a user may
// have one without the other.
OrxText DataProviderObject::Sql(orxContext* context) {
    constexpr int readSqlRight = 18;
    auto existing = Wrapped(context);
    if (!existing || !HasRight(readSqlRight, context, "No rights")) return OrxText();
    return scriptText(reporting::sqlText(*CurrentApplication(context), *existing));
}

void DataProviderObject::SetSql(const char* sql, orxContext* context) {
    constexpr int changeSqlRight = 20;
    auto existing = Wrapped(context);
    if (!existing || !HasRight(changeSqlRight, context, "No rights")) return;
    existing->SetSql(applicationText(sql));
}

void DataProviderObject::Activate(orxContext* context) {
    auto existing = Wrapped(context);
    if (!existing) return;
    // Works on a copy in which only the data provider changes, so the other active objects stay as
    // they were when the copy is put back.
    ActiveObjects active = activeObjects();
    active.dataProvider = existing;
    setActiveObjects(active);
}

// A missing right and a failed refresh are told apart by their texts, and only the failure passes
// the number 2013.
void DataProviderObject::Refresh(orxContext* context) {
    constexpr int refreshRight = 16, refreshError = 2013;
    auto existing = Wrapped(context);
    if (!existing || !HasRight(refreshRight, context, "No rights")) return;
    if (!reporting::refreshDataProvider(*CurrentApplication(context), existing))
        ReportScriptError(context, "Command failed ", refreshError);
}

void DataProviderObject::Edit(orxContext* context) {
    constexpr int editRight = 19, editQuery = 39160;
    if (!Wrapped(context) || !HasRight(editRight, context, "No rights")) return;
    // The command below is given only the application and a number, not a provider, so this one
    // has to be active before it runs.
    Activate(context);
    reporting::executeCommand(*CurrentApplication(context), editQuery);
}

// ---- Export

void DataProviderObject::ConvertTo(int32_t format, int32_t option, const char* name, orxContext* context) {
    Export(format, option, name, context);
}

void DataProviderObject::ConvertToChosen(int32_t format, int32_t option, orxContext* context) {
    Export(format, option, "", context);
}

// Without a name the user chooses one.
void DataProviderObject::Export(int32_t number, int32_t option, const char* name, orxContext* context) {
    constexpr int32_t withoutNames = 1;
    auto existing = Wrapped(context);
    if (!existing) return;
    // Has to come before the table is indexed: with five formats, 0 and 6 are both refused here.
    if (number < 1 || number > int32_t(std::size(exportFormats)))
        return ReportScriptError(context, "Invalid format");
    // Scripts count from 1 and the array from 0, so 5 reads exportFormats[4], the row of
    // ExpAsciiCSV.
    const ExportFormat& format = exportFormats[number - 1];
    constexpr reporting::Directory documents = reporting::Directory::documents;
    reporting::Application& application = *CurrentApplication(context);
    const reporting::Directories& directories = application.directories;
    // No value and an empty text differ: no value ends the export, while an empty text leads to
    // the save dialog.
    std::optional<std::string> file = FileName(name, context);
    if (!file) return;
    std::string path = !file->empty() ? directories.PathOf(*file, format.file, documents)
                                      : application.fileDialogs->AskToSave(
                                            {format.file}, directories.Path(documents), "Untitled");
    // The dialog gave no file, so the export ends without an error.
    if (path.empty()) return;
    try {
        // Only option 1 leaves out the column names. Any other number, such as 0 or 7, exports
        // them.
        reporting::ColumnNames names =
            option == withoutNames ? reporting::ColumnNames::none : reporting::ColumnNames::first;
        // A false result is no failure: the file exists, but some characters were replaced, so the
        // script gets no error and the log gets a warning. Real failures arrive as exceptions.
        if (!reporting::exportRows(application, *existing, format.rows, names, path))
            application.log.Write(path +
                                  " has question marks in place of some characters, which files of this " +
                                  "kind can't hold. Workbooks and CSV files can.");
    } catch (const std::exception& failure) {
        // The log gets the details, the script only a short text.
        application.log.Write(failure.what());
        ReportScriptError(context, "Cannot export");
    }
}

// ---- Parts

ColumnsObject* DataProviderObject::Columns(orxContext* context) {
    // The object for the columns is made anew at each call. Queries works the same way.
    auto existing = Wrapped(context);
    return existing ? new ColumnsObject(existing) : nullptr;
}

QueriesObject* DataProviderObject::Queries(orxContext* context) {
    auto existing = Wrapped(context);
    return existing ? new QueriesObject(existing) : nullptr;
}

// Does nothing, as queries are always loaded.
void DataProviderObject::Load(orxContext* context) {
    // The result isn't needed. The call is there so that a provider that is gone is noticed, as in
    // the other methods.
    Wrapped(context);
}

int32_t DataProviderObject::MaxDuration(orxContext* context) {
    auto existing = Wrapped(context);
    return existing ? existing->Definition().mostSeconds : 0;
}

// SetLimits takes both limits at once, so the present row limit is passed back unchanged. A
// negative number of seconds becomes 0.
void DataProviderObject::SetMaxDuration(int32_t seconds, orxContext* context) {
    if (auto existing = Wrapped(context))
        existing->SetLimits(existing->Definition().mostRows, std::max(seconds, 0));
}

int32_t DataProviderObject::MaxNbLines(orxContext* context) {
    auto existing = Wrapped(context);
    return existing ? int32_t(existing->Definition().mostRows) : 0;
}

// The number is raised to at least 0 before it is converted, since -1 as a std::size_t would be a
// huge limit. The limit in seconds is passed back unchanged.
void DataProviderObject::SetMaxNbLines(int32_t rows, orxContext* context) {
    if (auto existing = Wrapped(context))
        existing->SetLimits(std::size_t(std::max(rows, 0)), existing->Definition().mostSeconds);
}

// The count is fixed: 1 for a provider that exists, 0 for one that is gone.
int32_t DataProviderObject::NbCubes(orxContext* context) {
    return Wrapped(context) ? 1 : 0;
}
