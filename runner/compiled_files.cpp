#include "runner/compiled_files.h"

#include <filesystem>

#include "platform/engine_paths.h"
#include "platform/file_replacement.h"
#include "platform/files.h"
#include "platform/suite_files.h"
#include "platform/text.h"
#include "platform/written_files.h"
#include "runner/file_names.h"

namespace fs = std::filesystem;

bool isCompiledMacro(std::string_view contents) {
    constexpr std::size_t placeOfMark = 4;  // behind the version
    return contents.size() > placeOfMark && contents.substr(placeOfMark).starts_with("VNTQ");
}

static bool isListing(std::string_view contents) {
    return contents.starts_with("--- Constant Data ---");
}

// Of a link, the link itself is replaced.
static std::string whyKept(const std::string& path, bool isOwn(std::string_view), const char* kind) {
    std::error_code ignored;
    if (!fs::is_regular_file(fs::symlink_status(path, ignored))) return "";
    const std::string contents = platform::readWholeFile(path).value_or("?");
    if (contents.empty() || isOwn(contents)) return "";
    return path + " is no " + kind + ", so it stays as it is";
}

static std::string whyModuleIsKept(const std::string& path) {
    return whyKept(path, isCompiledMacro, "compiled macro");
}

// One that came without its source, or with notes of the user, can't be made again. False: it still lies
// there.
static bool keepOther(const std::string& path, const char* kind, const Teller& tell) {
    std::error_code ignored;
    if (!fs::is_regular_file(fs::symlink_status(path, ignored)) || fs::is_empty(path, ignored)) return true;
    const std::string moved = platform::moveAside(path);
    if (!moved.empty() && tell)
        tell(path + " was another " + kind + ", which is now " + moved.substr(moved.rfind('/') + 1));
    return !moved.empty();
}

// One without a mark came with its source, as in a copied folder, unless it is newer: then the source would have
// given the same.
static bool isOtherModule(const std::string& path, fs::file_time_type lastChange) {
    std::error_code ignored;
    return platform::hasMark(path) ? !platform::isAsWritten(path)
                                   : fs::last_write_time(path, ignored) > lastChange;
}

bool isModuleKept(const std::string& path) {
    return platform::isInstalledExample(path) || !whyModuleIsKept(path).empty() ||
           (platform::fileStatus(path) && (!platform::isWritable(path) || platform::isLaidByStranger(path)));
}

std::error_code writeModule(const std::string& path, const std::string& image, fs::file_time_type lastChange,
                            const Teller& tell) {
    if (const std::string problem = whyModuleIsKept(path); !problem.empty() && tell) tell(problem);
    if (isModuleKept(path)) return {};
    if (platform::readWholeFile(path) != image) {
        if (isOtherModule(path, lastChange) && !keepOther(path, "compiled macro", tell)) return {};
        platform::FileReplacement file(path, platform::Replacing::links);
        std::error_code failure = file.Write(image);
        if (!failure) failure = file.CommitUnflushed();
        if (failure) return failure;
    }
    if (!platform::isAsWritten(path)) platform::markAsWritten(path);
    return {};
}

std::string writeListing(orxInstance* engine, const std::string& module, const Teller& tell) {
    const std::string listing = replaceExtension(module, ".orm");
    const std::string path = platform::nativePath(listing).value_or(platform::toUtf8(listing));
    if (std::string problem = whyKept(path, isListing, "listing of a macro"); !problem.empty())
        return problem;
    if (!platform::isAsWritten(path) && !keepOther(path, "listing", tell)) return "could not replace " + path;
    std::error_code ignored;
    if (fs::is_symlink(path, ignored)) fs::remove(path, ignored);
    constexpr ORX_ERROR cannotCreate = -1;
    const ORX_ERROR error = OrxDumpModule(engine, module.c_str());
    if (error == cannotCreate) return "could not create " + path;
    platform::markAsWritten(path);
    if (!error) return "";
    char text[1024] = "";
    ORX_ERROR asked = error;
    OrxGetInstanceError(engine, &asked, text, sizeof text);
    return platform::toUtf8(text) + " (error " + std::to_string(error) + ')';
}

static void disown(const std::string& path, bool isOwn(std::string_view), const char* kind,
                   const Teller& tell) {
    if (whyKept(path, isOwn, kind).empty() && !platform::markAsOther(path)) keepOther(path, kind, tell);
}

void disownCompiledFiles(const std::string& source, const Teller& tell) {
    disown(fs::path(source).replace_extension(".orb"), isCompiledMacro, "compiled macro", tell);
    disown(fs::path(source).replace_extension(".orm"), isListing, "listing", tell);
}
