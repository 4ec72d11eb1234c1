/*
 * Handles the command line's request to describe one universe, as text on the console or as a PDF.
 * The arguments are checked first, then the universe is opened and the settings are loaded, which
 * both kinds of output use. Failures are thrown as exceptions, and the handler at the end of the
 * function prints their message and makes them exit status 2.
 */
#include "designer/describe_command.h"

#include <QGuiApplication>
#include <cstdio>
#include <exception>
#include <filesystem>
#include <stdexcept>

#include "designer/console_universe.h"
#include "designeragent/print/plain_text_lines.h"
#include "designeragent/print/universe_print_writer.h"
#include "designeragent/settings/designer_settings.h"
#include "designeragent/windows/print/page_layout.h"
#include "designeragent/windows/print/universe_pages.h"
#include "reporting/application/exporting.h"
#include "reporting/files/file_kinds.h"
#include "windows/pictures.h"

namespace {

// Qt has fonts only while there is an application.
void savePdf(const reporting::Universe& universe, const DesignerSettings& settings, const std::string& path) {
    // Qt chooses its platform while the application is constructed, so this comes first.
    drawWithoutDisplay();
    std::string name = "plinth";
    // The application keeps referring to count and arguments, so they and name are declared before
    // it and outlive it.
    char* arguments[] = {name.data(), nullptr};
    int count = 1;
    QGuiApplication application(count, arguments);
    UniversePages pages(universe, settings);
    writePdf(QString::fromStdString(path), QString::fromStdString(universe.Definition().name),
             pageSetupOf(universe),
             [&](QPagedPaintDevice& device) { return pages.Print(device, 1, pages.Count()); });
}

}  // namespace

int describeUniverseFile(std::vector<std::string> arguments) try {
    // The switch may stand anywhere. Once it is removed, arguments[0] is the universe and
    // arguments[1], if present, the PDF.
    const bool replaces = std::erase(arguments, "--replace") > 0;
    if (arguments.empty() || arguments.size() > 2) {
        std::fputs("plinth --describe FILE.universe [FILE.pdf] [--replace]\n", stderr);
        return 2;
    }
    // The shell may expand "*.universe" to two universes, and the second one must not be overwritten.
    if (arguments.size() == 2 && reporting::kindOfFile(arguments[1]) != reporting::FileKind::pdf)
        throw std::runtime_error("A description is written as a PDF, whose name ends in .pdf, so " +
                                 arguments[1] + " stays as it is.");
    std::unique_ptr<reporting::UniverseFile> file = openUniverseOnConsole(arguments[0]);
    DesignerSettings settings;
    settings.Load();
    if (arguments.size() == 2) {
        reporting::refuseLinkOutOfFolder(file->Folder(), arguments[1]);
        if (!replaces && std::filesystem::exists(arguments[1]))
            throw std::runtime_error(arguments[1] + " exists already. Add --replace to replace it.");
        savePdf(file->Universe(), settings, arguments[1]);
        return 0;
    }
    PlainTextLines lines;
    UniversePrintWriter(file->Universe(), settings, lines).Write();
    // The notice goes to stderr, so it doesn't get into redirected output, and the exit status is
    // still 0.
    if (lines.Text().empty()) std::fprintf(stderr, "%s\n", nothingToPrint);
    printResult(lines.Text());
    return 0;
} catch (const std::exception& failure) {
    tellOnConsole(failure.what());
    return 2;
}
