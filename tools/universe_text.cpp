// Writes all values of a universe as lines, so that two can be compared: universe-text FILE

#include "reporting/universe/universe_text.h"

#include <cstdio>
#include <exception>

#include "reporting/files/file_kinds.h"
#include "reporting/files/universe_file.h"

int main(int argumentCount, char** arguments) {
    if (argumentCount != 2) {
        std::fputs("usage: universe-text FILE\n", stderr);
        return 2;
    }
    try {
        reporting::UniverseFile file(reporting::withExtension(arguments[1], reporting::FileKind::universe));
        std::fputs(reporting::describeUniverse(file.Universe()).c_str(), stdout);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
    return 0;
}
