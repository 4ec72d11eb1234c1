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
Parameter Array(const char* name) {
    return {name, ORX_DATATYPE_VARIANT | ORX_DATATYPE_ARRAY};
}
Parameter Optional(const char* name) {
    return {name, 0, ORX_DATATYPE_OPTIONAL};
}

// The last parameter of every function, the context, is none of the macro's.
template <auto function>
OrxRow Row(const char* name, std::initializer_list<Parameter> parameters) {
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

ORX_ERROR StartSql(orxInstance& instance) {
    if (!instance.Text(Message::DatabaseSwitch).empty()) return 0;
    instance.sqlConnections = new orxSqlConnectionTable(instance);
    return OrxRegisterFunctions(
        &instance,
        {Row<SQLClose>("SQLClose", {"connection"}), Row<SQLErrors>("SQLError", {Array("destination")}),
         Row<SQLExecQuery>("SQLExecQuery", {"connection", "query"}),
         Row<SQLGetSchema>("SQLGetSchema", {"connection", "action", Optional("qualifier"), Array("ref")}),
         Row<SQLOpen>("SQLOpen", {"connectionStr", Optional("outputStr"), Optional("prompt")}),
         Row<SQLRequest>("SQLRequest", {"connectionStr", "query", Optional("outputStr"), Optional("prompt"),
                                        Optional("columnNames"), Array("ref")}),
         Row<SQLRetrieve>("SQLRetrieve",
                          {"connection", Array("destination"), Optional("maxColumns"), Optional("maxRows"),
                           Optional("columnNames"), Optional("rowNumbers"), Optional("fetchFirst")}),
         Row<SQLRetrieveToFile>("SQLRetrieveToFile", {"connection", "destination", Optional("columnNames"),
                                                      Optional("columnDelimiter")})});
}

ORX_ERROR StopSql(orxInstance& instance) {
    delete std::exchange(instance.sqlConnections, nullptr);
    return 0;
}

orxInstanceStep startSql(orxInstanceMoment::StartSql, StartSql);
orxInstanceStep stopSql(orxInstanceMoment::StopSql, StopSql);

}  // namespace
