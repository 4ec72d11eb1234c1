/*
 * Writes two lines to the log of the running application: first the program and Qt, then unixODBC
 * with its drivers. The first needs no database call, so it is there even when ODBC fails.
 */
#include "designer/fault_report/fault_report.h"

#include <QtGlobal>

#include "platform/program_answers.h"
#include "reporting/application/application.h"
#include "reporting/databases/database_error.h"
#include "reporting/databases/installed_drivers.h"
#include "reporting/databases/odbc_handle.h"

static std::string odbcVersion() {
    // Stays empty if the call below fills in nothing.
    char version[64] = "";
    reporting::OdbcHandle environment(SQL_HANDLE_ENV, nullptr);
    reporting::odbcFunctions().GetEnvAttr(environment, SQL_ATTR_UNIXODBC_VERSION, version, sizeof version,
                                          nullptr);
    return version;
}

void QUENBY_Initialize() {
    reporting::Application* program = reporting::Application::Current();
    if (!program) return;
    program->log.Write(program->Name() + ' ' + platform::suiteVersion + " with Qt " + qVersion());
    try {
        // Two drivers A and B give " for A, B", and none leaves this empty.
        std::string drivers;
        for (const std::string& driver : reporting::installedDrivers())
            drivers += (drivers.empty() ? " for " : ", ") + driver;
        program->log.Write("unixODBC " + odbcVersion() + (drivers.empty() ? " without drivers" : drivers));
    } catch (const reporting::DatabaseError& failure) {
        program->log.Write(failure.what());
    }
}
