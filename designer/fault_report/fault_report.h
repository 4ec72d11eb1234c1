#pragma once

// Writes to the program's log what a fault report needs: the versions of the program, Qt and ODBC, and the
// database drivers of the machine. Programs find it by its name in libquenby.so.
extern "C" void QUENBY_Initialize();
