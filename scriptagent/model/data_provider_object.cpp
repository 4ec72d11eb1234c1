#include "scriptagent/model/data_provider_object.h"

#include <algorithm>
#include <exception>
#include <iterator>

#include "reporting/application/commands.h"
#include "reporting/application/refreshes.h"
#include "reporting/documents/exports/export_file.h"
#include "reporting/files/file_error.h"
#include "scriptagent/model/active_objects.h"
#include "scriptagent/model/columns_object.h"
#include "scriptagent/model/queries_object.h"
#include "scriptagent/model/script_constants.h"
#include "scriptagent/values/script_values.h"

namespace {

// Scripts count them from 1.
constexpr struct ExportFormat {
    const char* constant;
    mavik::RowsFormat rows;
    mavik::FileKind file;
} exportFormats[] = {{"ExpDbase", mavik::RowsFormat::dbase, mavik::FileKind::dbase},
                     {"ExpExcel", mavik::RowsFormat::workbook, mavik::FileKind::workbook},
                     {"ExpLotus", mavik::RowsFormat::worksheet, mavik::FileKind::worksheet},
                     {"ExpAsciiTab", mavik::RowsFormat::tabs, mavik::FileKind::text},
                     {"ExpAsciiCSV", mavik::RowsFormat::commas, mavik::FileKind::csv}};

}  // namespace

ORX_ERROR registerExportConstants(orxInstance* engine) {
    ORX_ERROR error = 0;
    int32_t number = 0;
    for (const ExportFormat& format : exportFormats) {
        ScriptConstant constant{format.constant, ++number};
        if (!error) error = registerConstants(engine, {&constant, 1});
    }
    return error;
}

std::vector<OrxRow> ZuDataProvider::Members() {
    return {
        OrxPropertyGet<&ZuDataProvider::Name>("Name").Default(),
        OrxPropertyGet<&ZuDataProvider::UniverseName>("UniverseName"),
        OrxPropertyGet<&ZuDataProvider::LastExecutionTime>("LastExecutionTime"),
        OrxPropertyGet<&ZuDataProvider::Sql>("SQL"),
        OrxPropertySet<&ZuDataProvider::SetSql>("SQL"),
        OrxPropertyGet<&ZuDataProvider::GetType>("GetType"),
        OrxMethod<&ZuDataProvider::Activate>("Activate"),
        OrxMethod<&ZuDataProvider::Refresh>("Refresh"),
        OrxMethod<&ZuDataProvider::Edit>("Edit"),
        OrxMethod<&ZuDataProvider::ConvertTo>("ConvertTo"),
        OrxMethod<&ZuDataProvider::ConvertToChosen>("ConvertTo"),
        OrxPropertyGet<&ZuDataProvider::Columns>("Columns"),
        OrxPropertyGet<&ZuDataProvider::Queries>("Queries"),
        OrxMethod<&ZuDataProvider::Load>("Load"),
        OrxMethod<&ZuDataProvider::Load>("Unload"),
        OrxPropertyGet<&ZuDataProvider::MaxDuration>("MaxDuration"),
        OrxPropertySet<&ZuDataProvider::SetMaxDuration>("MaxDuration"),
        OrxPropertyGet<&ZuDataProvider::MaxNbLines>("MaxNbLines"),
        OrxPropertySet<&ZuDataProvider::SetMaxNbLines>("MaxNbLines"),
        OrxPropertyGet<&ZuDataProvider::NbCubes>("NbCubes"),
    };
}

ZuDataProvider* ZuDataProvider::Activated(const std::shared_ptr<mavik::DataProvider>& wrapped,
                                          orxContext* context) {
    auto* object = new ZuDataProvider(wrapped);
    object->Activate(context);
    return object;
}

std::shared_ptr<mavik::DataProvider> ZuDataProvider::Wrapped(orxContext* context) const {
    return Existing(Provider(), context, "Invalid object");
}

OrxText ZuDataProvider::Name(orxContext* context) {
    auto existing = Wrapped(context);
    return existing ? scriptText(existing->Definition().name) : OrxText();
}

OrxText ZuDataProvider::UniverseName(orxContext* context) {
    auto existing = Wrapped(context);
    mavik::Application* application = existing ? CurrentApplication(context) : nullptr;
    if (!application) return OrxText();
    const std::string& file = existing->Definition().universe;
    try {
        std::string name = application->UniverseOf(*existing)->Universe().Definition().name;
        return scriptText(name.empty() ? file : name);
    } catch (const mavik::FileError&) {  // nobody knows its name
        return OrxText();
    }
}

OrxText ZuDataProvider::LastExecutionTime(orxContext* context) {
    auto existing = Wrapped(context);
    bool isKnown = existing && existing->LastExecution();
    return isKnown ? scriptText(mavik::toText(*existing->LastExecution())) : OrxText();
}

OrxText ZuDataProvider::GetType(orxContext* context) {
    return Wrapped(context) ? scriptText(mavik::DataProvider::typeName) : OrxText();
}

OrxText ZuDataProvider::Sql(orxContext* context) {
    constexpr int readSqlRight = 18;
    auto existing = Wrapped(context);
    if (!existing || !HasRight(readSqlRight, context, "No rights")) return OrxText();
    return scriptText(mavik::sqlText(*CurrentApplication(context), *existing));
}

void ZuDataProvider::SetSql(const char* sql, orxContext* context) {
    constexpr int changeSqlRight = 20;
    auto existing = Wrapped(context);
    if (existing && HasRight(changeSqlRight, context, "No rights")) existing->SetSql(applicationText(sql));
}

void ZuDataProvider::Activate(orxContext* context) {
    if (auto existing = Wrapped(context)) activeObjects().dataProvider = existing;
}

void ZuDataProvider::Refresh(orxContext* context) {
    constexpr int refreshRight = 16, refreshError = 2013;
    auto existing = Wrapped(context);
    if (!existing || !HasRight(refreshRight, context, "No rights")) return;
    if (!mavik::refreshDataProvider(*CurrentApplication(context), existing))
        ReportScriptError(context, "Command failed ", refreshError);
}

void ZuDataProvider::Edit(orxContext* context) {
    constexpr int editRight = 19, editQuery = 39160;
    if (!Wrapped(context) || !HasRight(editRight, context, "No rights")) return;
    Activate(context);
    mavik::executeCommand(*CurrentApplication(context), editQuery);
}

// ---- Export

void ZuDataProvider::ConvertTo(int32_t format, int32_t option, const char* name, orxContext* context) {
    Export(format, option, name, context);
}

void ZuDataProvider::ConvertToChosen(int32_t format, int32_t option, orxContext* context) {
    Export(format, option, "", context);
}

// Without a name the user chooses one.
void ZuDataProvider::Export(int32_t number, int32_t option, const char* name, orxContext* context) {
    constexpr int32_t withoutNames = 1;
    auto existing = Wrapped(context);
    if (!existing) return;
    if (number < 1 || number > int32_t(std::size(exportFormats)))
        return ReportScriptError(context, "Invalid format");
    const ExportFormat& format = exportFormats[number - 1];
    constexpr mavik::Directory documents = mavik::Directory::documents;
    mavik::Application& application = *CurrentApplication(context);
    const mavik::Directories& directories = application.directories;
    std::string path =
        *name ? directories.PathOf(filePath(name), format.file, documents)
              : application.fileDialogs->AskToSave({format.file}, directories.Path(documents), "Untitled");
    if (path.empty()) return;
    try {
        mavik::exportRows(*existing, format.rows,
                          option == withoutNames ? mavik::ColumnNames::none : mavik::ColumnNames::first,
                          path, application.formatValue);
    } catch (const std::exception& failure) {
        application.log.Write(failure.what());
        ReportScriptError(context, "Cannot export");
    }
}

// ---- Parts

ZuColumns* ZuDataProvider::Columns(orxContext* context) {
    auto existing = Wrapped(context);
    return existing ? new ZuColumns(existing) : nullptr;
}

ZuQueries* ZuDataProvider::Queries(orxContext* context) {
    auto existing = Wrapped(context);
    return existing ? new ZuQueries(existing) : nullptr;
}

// Nothing has to be loaded: queries are at hand at all times.
void ZuDataProvider::Load(orxContext* context) {
    Wrapped(context);
}

int32_t ZuDataProvider::MaxDuration(orxContext* context) {
    auto existing = Wrapped(context);
    return existing ? existing->Definition().mostSeconds : 0;
}

void ZuDataProvider::SetMaxDuration(int32_t seconds, orxContext* context) {
    if (auto existing = Wrapped(context))
        existing->SetLimits(existing->Definition().mostRows, std::max(seconds, 0));
}

int32_t ZuDataProvider::MaxNbLines(orxContext* context) {
    auto existing = Wrapped(context);
    return existing ? int32_t(existing->Definition().mostRows) : 0;
}

void ZuDataProvider::SetMaxNbLines(int32_t rows, orxContext* context) {
    if (auto existing = Wrapped(context))
        existing->SetLimits(std::size_t(std::max(rows, 0)), existing->Definition().mostSeconds);
}

int32_t ZuDataProvider::NbCubes(orxContext* context) {
    return Wrapped(context) ? 1 : 0;
}
