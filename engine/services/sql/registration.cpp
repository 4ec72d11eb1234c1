#include "core/instance/instance.h"
#include "core/instance/instance_step.h"
#include "core/orx_class.h"
#include "services/sql/connection_table.h"

// The SQL functions that every instance has, unless its host switches them off.

namespace {

struct Parameter {
    Parameter(const char* parameterName, ORX_DATATYPE parameterType = 0, ORX_DATATYPE parameterFlags = 0)
        : name(parameterName), type(parameterType), flags(parameterFlags) {}

    const char* name;
    ORX_DATATYPE type;  // 0: the one of the function's signature
    ORX_DATATYPE flags;
};
Parameter array(const char* name) {
    return {name, ORX_DATATYPE_VARIANT | ORX_DATATYPE_ARRAY};
}
Parameter optional(const char* name) {
    return {name, 0, ORX_DATATYPE_OPTIONAL};
}

// The last parameter of every function, the context, is none of the macro's.
template <auto function>
OrxRow row(const char* name, std::initializer_list<Parameter> parameters) {
    constexpr uint16_t keyword = 209;
    OrxRow row = OrxMethod<function>(name).Keyword(keyword);
    ORX_PARAM* declared = row.parameters.data();
    for (const Parameter& parameter : parameters) {
        declared->name = parameter.name;
        declared->type = (parameter.type ? parameter.type : declared->type) | parameter.flags;
        declared++;
    }
    return row;
}

ORX_ERROR startSql(orxInstance& instance) {
    if (!instance.Text(Message::DatabaseSwitch).empty()) return 0;
    instance.sqlConnections = new SqlConnectionTable(instance);
    return OrxRegisterFunctions(
        &instance,
        {row<SQLClose>("SQLClose", {"connection"}), row<SQLErrors>("SQLError", {array("destination")}),
         row<SQLExecQuery>("SQLExecQuery", {"connection", "query"}),
         row<SQLGetSchema>("SQLGetSchema", {"connection", "action", optional("qualifier"), array("ref")}),
         row<SQLOpen>("SQLOpen", {"connectionStr", optional("outputStr"), optional("prompt")}),
         row<SQLRequest>("SQLRequest", {"connectionStr", "query", optional("outputStr"), optional("prompt"),
                                        optional("columnNames"), array("ref")}),
         row<SQLRetrieve>("SQLRetrieve",
                          {"connection", array("destination"), optional("maxColumns"), optional("maxRows"),
                           optional("columnNames"), optional("rowNumbers"), optional("fetchFirst")}),
         row<SQLRetrieveToFile>("SQLRetrieveToFile", {"connection", "destination", optional("columnNames"),
                                                      optional("columnDelimiter")})});
}

// What a macro left open would keep its transaction, and others from the database.
ORX_ERROR closeConnections(orxInstance& instance) {
    if (instance.sqlConnections && instance.HasFlag(ORX_INSTANCE_RESET_SQL))
        instance.sqlConnections->CloseAll();
    return 0;
}

ORX_ERROR stopSql(orxInstance& instance) {
    delete std::exchange(instance.sqlConnections, nullptr);
    return 0;
}

InstanceStep startSqlStep(InstanceMoment::StartSql, startSql);
InstanceStep resetSqlStep(InstanceMoment::Reset, closeConnections);
InstanceStep stopSqlStep(InstanceMoment::StopSql, stopSql);

}  // namespace
