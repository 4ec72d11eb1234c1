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
#include "scriptagent/model/script_files_object.h"
#include "scriptagent/model/sorts_object.h"
#include "scriptagent/model/toolbars_object.h"
#include "scriptagent/model/variables_object.h"
#include "scriptagent/model/vennick_option_object.h"
#include "scriptagent/model/windows_object.h"
#include "scriptagent/model/zu_schedules.h"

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
