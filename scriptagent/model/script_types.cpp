#include "scriptagent/model/script_types.h"

#include "scriptagent/model/active_objects.h"
#include "scriptagent/model/zu_application.h"
#include "scriptagent/model/zu_columns.h"
#include "scriptagent/model/zu_commands.h"
#include "scriptagent/model/zu_conditions.h"
#include "scriptagent/model/zu_data_provider.h"
#include "scriptagent/model/zu_data_providers.h"
#include "scriptagent/model/zu_document.h"
#include "scriptagent/model/zu_documents.h"
#include "scriptagent/model/zu_queries.h"
#include "scriptagent/model/zu_report.h"
#include "scriptagent/model/zu_reports.h"
#include "scriptagent/model/zu_results.h"
#include "scriptagent/model/zu_schedules.h"
#include "scriptagent/model/zu_scripts.h"
#include "scriptagent/model/zu_sorts.h"
#include "scriptagent/model/zu_toolbars.h"
#include "scriptagent/model/zu_variables.h"
#include "scriptagent/model/zu_vennick_option.h"
#include "scriptagent/model/zu_windows.h"

namespace {

// The objects behind the globals follow what is active.
class ActiveDocument : public ZuDocument {
public:
    ActiveDocument() : ZuDocument(nullptr) {}
    std::weak_ptr<mavik::Document> Document() const override { return activeObjects().document; }
};

class ActiveReport : public ZuReport {
public:
    ActiveReport() : ZuReport(nullptr, nullptr) {}
    std::weak_ptr<mavik::Document> Document() const override { return activeObjects().reportOwner; }
    std::weak_ptr<mavik::Report> Report() const override { return activeObjects().report; }
};

class ActiveDataProvider : public ZuDataProvider {
public:
    ActiveDataProvider() : ZuDataProvider(nullptr) {}
    std::weak_ptr<mavik::DataProvider> Provider() const override { return activeObjects().dataProvider; }
};

template <typename T>
constexpr ScriptType typeOf = {T::className, T::Members,
                               [](orxInstance* engine) { return OrxRegisterObjects<T>(engine); }};

constexpr ScriptType types[] = {
    typeOf<ZuApplication>, typeOf<ZuDocuments>,     typeOf<ZuDocument>,     typeOf<ZuReports>,
    typeOf<ZuReport>,      typeOf<ZuDataProviders>, typeOf<ZuDataProvider>, typeOf<ZuWindows>,
    typeOf<ZuWindow>,      typeOf<ZuVariables>,     typeOf<ZuVariable>,     typeOf<ZuCommands>,
    typeOf<ZuCommand>,     typeOf<ZuToolbars>,      typeOf<ZuToolbar>,      typeOf<ZuScripts>,
    typeOf<ZuScript>,      typeOf<ZuQueries>,       typeOf<ZuQuery>,        typeOf<ZuSorts>,
    typeOf<ZuSort>,        typeOf<ZuResults>,       typeOf<ZuResult>,       typeOf<ZuConditions>,
    typeOf<ZuCondition>,   typeOf<ZuColumns>,       typeOf<ZuColumn>,       typeOf<ZuVennickOption>,
    typeOf<ZuDaily>,       typeOf<ZuEvery>,         typeOf<ZuHourly>,       typeOf<ZuMonthly>,
    typeOf<ZuWeekly>,      typeOf<ZuUserDefined>};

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
        ORX_DATATYPE owner = OrxGetClass(engine, type.name);
        if (ORX_ERROR error = OrxRegisterRows(engine, owner, type.members())) return error;
    }
    ORX_ERROR error = OrxShareObject(engine, "Application", new ZuApplication);
    if (!error) error = OrxSetDefaultVariable(engine, "Application");
    if (!error) error = registerApplicationConstants(engine);
    if (!error) error = OrxShareObject<ZuDocument>(engine, "ActiveDocument", new ActiveDocument);
    if (!error) error = OrxShareObject<ZuReport>(engine, "ActiveReport", new ActiveReport);
    if (!error) error = OrxShareObject<ZuDataProvider>(engine, "ActiveDataProvider", new ActiveDataProvider);
    for (auto registerConstantsOf : {registerExportConstants, registerWindowConstants,
                                     registerCommandConstants, registerToolbarConstants})
        if (!error) error = registerConstantsOf(engine);
    return error;
}
