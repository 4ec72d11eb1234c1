#include "designer/describe_command.h"

#include <cstdio>
#include <exception>

#include "designer/console_universe.h"
#include "designeragent/print/plain_text_lines.h"
#include "designeragent/print/universe_print_writer.h"
#include "designeragent/settings/designer_settings.h"

int describeUniverseFile(const std::vector<std::string>& arguments) try {
    if (arguments.size() != 1) {
        std::fputs("plinth --describe FILE.universe\n", stderr);
        return 2;
    }
    std::unique_ptr<mavik::UniverseFile> file = openUniverseOnConsole(arguments[0]);
    DesignerSettings settings;
    settings.Load();
    PlainTextLines lines;
    UniversePrintWriter(file->Universe(), settings.printFlags, lines).Write();
    if (lines.Text().empty()) std::fputs("Nothing to print: the options choose no section.\n", stderr);
    std::fputs(lines.Text().c_str(), stdout);
    return 0;
} catch (const std::exception& failure) {
    std::fprintf(stderr, "plinth: %s\n", failure.what());
    return 2;
}
