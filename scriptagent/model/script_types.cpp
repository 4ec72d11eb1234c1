/*
 * Registers the script object types with an engine, then the global objects and constants that
 * scripts use with them. One table holds each type's name, member list and registering function,
 * and registration goes through it twice. shareObjects and withdrawObjects are a pair, which can
 * also be run alone to add and remove the globals while the types stay. Registration stops at the
 * first error and returns it, without undoing what was registered before.
 */
#include "scriptagent/model/script_types.h"

#include "scriptagent/model/active_objects.h"
#include "scriptagent/model/application_object.h"
#include "scriptagent/model/columns_object.h"
#include "scriptagent/model/commands_object.h"
#include "scriptagent/model/conditions_object.h"
#include "scriptagent/model/data_provider_object.h"
#include "scriptagent/model/data_providers_object.h"
#include "scriptagent/model/document_object.h"
#include "scriptagent/model/documents_object.h"
#include "scriptagent/model/queries_object.h"
#include "scriptagent/model/report_object.h"
#include "scriptagent/model/reports_object.h"
#include "scriptagent/model/results_object.h"
#include "scriptagent/model/schedules.h"
#include "scriptagent/model/script_files_object.h"
#include "scriptagent/model/sorts_object.h"
#include "scriptagent/model/toolbars_object.h"
#include "scriptagent/model/variables_object.h"
#include "scriptagent/model/vennick_option_object.h"
#include "scriptagent/model/windows_object.h"

namespace {

// The lambda captures nothing, so it becomes the plain function pointer that ScriptType holds, and
// the whole table can be built at compile time.
template <typename T>
constexpr ScriptType typeOf = {T::className, T::Members,
                               [](orxInstance* engine) { return OrxRegisterObjects<T>(engine); }};

constexpr ScriptType types[] = {
    typeOf<ApplicationObject>,   typeOf<DocumentsObject>,  typeOf<DocumentObject>,
    typeOf<ReportsObject>,       typeOf<ReportObject>,     typeOf<DataProvidersObject>,
    typeOf<DataProviderObject>,  typeOf<WindowsObject>,    typeOf<WindowObject>,
    typeOf<VariablesObject>,     typeOf<VariableObject>,   typeOf<CommandsObject>,
    typeOf<CommandObject>,       typeOf<ToolbarsObject>,   typeOf<ToolbarObject>,
    typeOf<ScriptFilesObject>,   typeOf<ScriptFileObject>, typeOf<QueriesObject>,
    typeOf<QueryObject>,         typeOf<SortsObject>,      typeOf<SortObject>,
    typeOf<ResultsObject>,       typeOf<ResultObject>,     typeOf<ConditionsObject>,
    typeOf<ConditionObject>,     typeOf<ColumnsObject>,    typeOf<ColumnObject>,
    typeOf<VennickOptionObject>, typeOf<DailySchedule>,    typeOf<EverySchedule>,
    typeOf<HourlySchedule>,      typeOf<MonthlySchedule>,  typeOf<WeeklySchedule>,
    typeOf<UserDefinedSchedule>};

}  // namespace

std::span<const ScriptType> scriptTypes() {
    return types;
}

ORX_ERROR registerScriptTypes(orxInstance* engine) {
    // Members name other types, so all types come first.
    for (const ScriptType& type : scriptTypes()) {
        if (ORX_ERROR error = OrxTypeError(type.registerObjects(engine))) return error;
    }
    for (const ScriptType& type : scriptTypes()) {
        // The type is found again by its name, so className has to be the name it was registered
        // under in the first loop.
        ORX_DATATYPE owner = OrxGetClass(engine, type.name);
        if (ORX_ERROR error = OrxRegisterRows(engine, owner, type.members())) return error;
    }
    ORX_ERROR error = shareObjects(engine);
    if (!error) error = registerApplicationConstants(engine);
    // After an error the loop goes on but calls nothing more, so the first error is the one
    // returned.
    for (auto registerConstantsOf : {registerExportConstants, registerWindowConstants,
                                     registerCommandConstants, registerToolbarConstants})
        if (!error) error = registerConstantsOf(engine);
    return error;
}

ORX_ERROR shareObjects(orxInstance* engine) {
    ORX_ERROR error = OrxShareObject(engine, "Application", new ApplicationObject);
    // The default variable names the object, so this has to follow its sharing.
    if (!error) error = OrxSetDefaultVariable(engine, "Application");
    return error ? error : shareActiveObjects(engine);
}

void withdrawObjects(orxInstance* engine) {
    forgetEngine(engine);
    // The default variable is changed first, so that it doesn't name a global that the loop has
    // removed.
    OrxSetDefaultVariable(engine, "");
    for (const char* name : {"Application", "ActiveDocument", "ActiveReport", "ActiveDataProvider"}) {
        OrxUnregisterVarFunc(engine, name);
        OrxFreeGlobal(engine, name);
    }
}
