// Runs macros on the console: the smallest host of the engine, and an example of how to embed it.

#include <algorithm>
#include <exception>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <string>
#include <string_view>
#include <vector>

#include "macro_host.h"
#include "platform/engine_paths.h"
#include "platform/program_answers.h"
#include "platform/spelled_names.h"
#include "platform/suite_files.h"
#include "platform/terminal.h"
#include "platform/text.h"

namespace fs = std::filesystem;

namespace {

constexpr const char* usage =
    "usage: orxrun [--out DIR] [--dump] FILE...\n"
    "Compiles each macro FILE, writes the module beside it and runs its Sub Main.\n"
    "  --out DIR   write the modules to DIR\n"
    "  --dump      don't run: write a listing beside the module and print its name;\n"
    "              takes modules (.orb) too\n";

// An empty problem means that the options can be used.
struct Options {
    std::vector<std::string> files;
    std::string outFolder;
    bool dump = false;
    std::string problem;
};

Options readOptions(const std::vector<std::string>& arguments) {
    Options options;
    for (std::size_t i = 0; i < arguments.size(); i++) {
        const std::string& argument = arguments[i];
        // The argument after --out is taken as the folder even if it starts with a dash. The index
        // moves past it, so "--out lib a.orx" gives the folder lib and one file.
        if (argument == "--out" && i + 1 < arguments.size()) {
            options.outFolder = arguments[++i];
        } else if (argument == "--dump") {
            options.dump = true;
        } else if (argument.starts_with('-')) {
            // --out arrives here only as the last argument, with nothing after it.
            options.problem = argument == "--out" ? "--out needs a folder" : "unknown option " + argument;
        } else {
            options.files.push_back(argument);
        }
    }
    if (options.problem.empty() && options.files.empty()) options.problem = "no macro file given";
    // The folder isn't created, so it must exist. This problem replaces one that was found
    // earlier.
    if (!options.outFolder.empty() && !fs::is_directory(options.outFolder)) {
        options.problem = options.outFolder + " is no folder";
    }
    return options;
}

fs::path moduleOf(const fs::path& source, const Options& options) {
    fs::path module = source;
    module.replace_extension(".orb");
    // "src/a.orx" becomes "src/a.orb", or "lib/a.orb" with --out lib: the source's folder is
    // dropped.
    return options.outFolder.empty() ? module : fs::path(options.outFolder) / module.filename();
}

bool isModule(const fs::path& file) {
    return file.extension() == ".orb";
}

// Whether this name leads the engine to the file.
bool leadsThere(const std::string& text, const fs::path& file) {
    return platform::toUtf8(text) == file || platform::nativePath(text) == file;
}

// Why a file can't be used. Empty: it can.
std::string problemWith(const fs::path& source, const fs::path& module) {
    // The order gives the most fitting message, as a folder or a missing file would also fail the
    // later tests.
    if (!fs::exists(source)) return "file not found";
    if (!fs::is_regular_file(source)) return "not a file";
    if (!std::ifstream(source)) return "may not be read";
    // The extension includes its dot, so "a" has length 0 and "a." has length 1. Both are refused,
    // while "a.b" passes.
    if (source.extension().native().size() < 2) return "the name needs an extension, such as .orx";
    // The module is tested too, since --out can put it in a folder with a name of its own.
    for (const fs::path& name : {source, module}) {
        if (!leadsThere(platform::nameFromUtf8(name.native()), name)) return "the name isn't valid UTF-8";
    }
    return "";
}

fs::path listingOf(const fs::path& module) {
    return fs::path(module).replace_extension(".orm");
}

Outcome writeListing(MacroHost& host, const fs::path& module) {
    Outcome listed = host.WriteListing(module);
    // The standard output gets just the name of the listing. A failure has already been told by
    // the host.
    if (listed == Outcome::Ended) std::cout << platform::asMessage(listingOf(module));
    return listed;
}

Outcome process(MacroHost& host, const std::string& source, const Options& options) {
    fs::path module = moduleOf(source, options);
    std::string problem = problemWith(source, module);
    // A module needs no compiling, so --dump lists it where it is, and --out has no effect on it.
    // Without --dump it is refused.
    if (problem.empty() && isModule(source)) {
        if (options.dump) return writeListing(host, source);
        problem = "a module, not a macro source";
    }
    std::error_code missing;
    // A macro that is itself named "a.orm" would be overwritten by its own listing. equivalent
    // compares the files and not their names, so it also notices links. If there is no listing
    // yet, it sets the error and gives false.
    if (problem.empty() && options.dump && fs::equivalent(source, listingOf(module), missing))
        problem = "its listing would replace it";
    if (!problem.empty()) {
        std::cerr << platform::asMessage(source + ": " + problem);
        return Outcome::Failed;
    }
    Outcome compiled = host.CompileForRun(source, options.outFolder);
    if (compiled != Outcome::Ended) return compiled;
    // The listing is made from the module where it was really written. RunMain gets the name
    // beside the source even with --out, and the engine finds the module through the folders that
    // CompileForRun has set.
    return options.dump ? writeListing(host, module)
                        : host.RunMain(fs::path(source).replace_extension(".orb"), source);
}

}  // namespace

// The try covers the whole function, so an engine that doesn't start also ends here with a message
// and status 3.
int main(int count, char** arguments) try {
    if (platform::answeredQuestion(count, arguments, usage)) return 0;
    Options options = readOptions({arguments + 1, arguments + count});
    if (!options.problem.empty()) {
        std::cerr << "orxrun: " << options.problem << '\n' << usage;
        return static_cast<int>(Outcome::Failed);
    }

    platform::flushOutputRegularly();
    MacroHost host(std::cin, std::cout, std::cerr, ORX_DESKTOP_WINDOW);
    Outcome worst = Outcome::Ended;
    // A single file needs no return to the start, so the current folder isn't even asked for then.
    const fs::path start = options.files.size() > 1 ? fs::current_path() : "";
    for (const std::string& file : options.files) {
        // Relative names of the remaining files, and a relative --out, count from here.
        if (!start.empty()) fs::current_path(start);  // which the last macro may have changed
        // The numbers of the outcomes rise with their severity, so max keeps the worst: 0, 2 and 1
        // give 2. A macro that fails doesn't keep the next ones from running.
        worst = std::max(worst, process(host, file, options));
    }
    // Macros may all have ended well although their output was lost, for instance on a full disk.
    // That counts as a failure too.
    if (!platform::isOutputWritten()) {
        std::cerr << "orxrun: the output could not be written\n";
        worst = Outcome::Failed;
    }
    return static_cast<int>(worst);
} catch (const std::exception& failure) {
    // An exception ends the program, so files after the current one aren't processed.
    std::cerr << platform::asMessage("orxrun: " + std::string(failure.what()));
    return static_cast<int>(Outcome::Failed);
}
