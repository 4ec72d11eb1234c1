/*
 * Writes compiled modules and listings, after whyKept has looked at what is in their place. An
 * empty result means that there is nothing to tell the user, not that a file was written.
 */
#include "runner/compiled_files.h"

#include <filesystem>

#include "platform/engine_paths.h"
#include "platform/file_replacement.h"
#include "platform/files.h"
#include "platform/suite_files.h"
#include "platform/text.h"
#include "runner/file_names.h"

bool isCompiledMacro(std::string_view contents) {
    constexpr std::size_t placeOfMark = 4;  // after the version
    // The size is tested first, as substr throws if it starts behind the end.
    return contents.size() > placeOfMark && contents.substr(placeOfMark).starts_with("VNTQ");
}

static bool isListing(std::string_view contents) {
    return contents.starts_with("--- Constant Data ---");
}

static std::string whyKept(const std::string& path, bool isOwn(std::string_view), const char* kind) {
    if (std::error_code ignored; std::filesystem::is_symlink(path, ignored)) return "";
    // If no contents come back, the substitute word passes neither isOwn test, so the file is
    // kept. An empty file may be replaced.
    const std::string contents = platform::readFileIfAny(path).value_or("unreadable");
    return contents.empty() || isOwn(contents) ? "" : path + " is no " + kind + ", so it stays as it is";
}

std::string writeModule(const std::string& path, const std::string& image) {
    if (platform::isInstalledExample(path)) return "";
    const std::string problem = whyKept(path, isCompiledMacro, "compiled macro");
    // An equal image isn't written again, and problem is empty then.
    if (!problem.empty() || platform::readWholeFile(path) == image) return problem;
    platform::FileReplacement file(path, platform::Replacing::links);
    if (!file.Write(image)) file.CommitUnflushed();
    return "";
}

std::string writeListing(orxInstance* engine, const std::string& module) {
    const std::string listing = replaceExtension(module, ".orm");
    const std::string path = platform::nativePath(listing).value_or(platform::toUtf8(listing));
    if (std::string problem = whyKept(path, isListing, "listing of a macro"); !problem.empty())
        return problem;
    std::error_code ignored;
    std::filesystem::remove(path, ignored);  // which may be a symbolic link
    // The engine gets the module's name in its own text; the converted path serves the check, the
    // removal and the message.
    ORX_ERROR error = OrxDumpModule(engine, module.c_str());
    if (!error) return "";
    char text[1024] = "";
    OrxGetInstanceError(engine, &error, text, sizeof text);
    return path + " could not be written: " + platform::toUtf8(text);
}
