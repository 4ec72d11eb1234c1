#pragma once

// Writes the versions of the program, Qt and ODBC, and the installed database drivers, to the program's log
// for fault reports. Programs load this function from libquenby.so.
extern "C" void QUENBY_Initialize();
