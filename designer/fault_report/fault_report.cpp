#include "designer/fault_report/fault_report.h"

#include <QtGlobal>

#include "platform/program_answers.h"
#include "reporting/application/application.h"
#include "reporting/databases/connection.h"
#include "reporting/databases/database_error.h"
#include "reporting/databases/odbc_handle.h"

static std::string odbcVersion() {
    char version[64] = "";
    mavik::OdbcHandle environment(SQL_HANDLE_ENV, nullptr);
    mavik::odbcFunctions().GetEnvAttr(environment, SQL_ATTR_UNIXODBC_VERSION, version, sizeof version,
                                      nullptr);
    return version;
}

void QUENBY_Initialize() {
    mavik::Application* program = mavik::Application::Current();
    if (!program) return;
    program->log.Write(program->Name() + ' ' + platform::suiteVersion + " with Qt " + qVersion());
    try {
        std::string drivers;
        for (const std::string& driver : mavik::installedDrivers())
            drivers += (drivers.empty() ? " for " : ", ") + driver;
        program->log.Write("unixODBC " + odbcVersion() + (drivers.empty() ? " without drivers" : drivers));
    } catch (const mavik::DatabaseError& failure) {
        program->log.Write(failure.what());
    }
}
