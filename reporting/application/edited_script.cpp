/*
 * Keeps a script of a document in a folder of its own below the settings folder, where another
 * program edits it and from where saved work can be recovered. Files beside the script record what
 * the document last had, what it may have got since, and which document it was; `known` and
 * `taken` mirror the first two in memory. A lock on the folder marks the script as edited.
 * followDocument must run before an EditedScript is made, since it does nothing once the folder
 * exists. Afterwards Write puts the text out, and NewContent, BeginTaking, saving the document and
 * MarkTaken follow in this order for each save.
 */
#include "reporting/application/edited_script.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <filesystem>
#include <stdexcept>
#include <string_view>
#include <system_error>
#include <thread>
#include <utility>

#include "platform/checksum.h"
#include "platform/file_replacement.h"
#include "platform/files.h"
#include "platform/settings.h"
#include "platform/text.h"
#include "platform/text_parts.h"

namespace fs = std::filesystem;

namespace reporting {

static constexpr std::string_view knownEnding = ".known", takenEnding = ".taken";
// Unlike the endings above, this is a plain pointer, so that it can be added to a std::string
// directly.
static constexpr const char* documentEnding = ".document";  // whose time and path it holds

// A slash would lead into another folder, so "Net/Gross" becomes "Net_Gross.spt". "Net_Gross" gets
// the same file name, but folderFor works with the unchanged script name, which keeps the two in
// separate folders.
std::string fileNameOfScript(const std::string& name) {
    std::string fileName = name + ".spt";
    std::ranges::replace(fileName, '/', '_');
    return fileName;
}

// Its name shows the document to whoever reads it in a title.
static std::string folderFor(const std::string& document, const std::string& script) {
    // With links resolved, a document reached by two paths still has one folder for each script.
    // The script's name is part of the checksum, so scripts of one document don't share a folder.
    const std::string place = platform::realPath(document) + '/' + script;
    return platform::settingsFolder() + "/scripts/" + fs::path(document).stem().native() + ' ' +
           std::to_string(platform::crc32(0, place.data(), place.size()));
}

// Macros can't hold all characters.
static std::string contentFor(const std::string& text) {
    return platform::macroFileOf(platform::toUtf8(platform::fromUtf8(text)));
}

// The second comparison covers text that changes on its way into the file: content that Write
// would make of the text counts as made from it, even if it doesn't read the same.
static bool isMadeFrom(const std::string& content, const std::string& text) {
    return platform::repairedUtf8(content) == text || content == contentFor(text);
}

static void write(const std::string& path, const std::string& content) {
    if (std::error_code failure = platform::replaceFile(path, content))
        throw std::runtime_error(path + " can't be written: " + failure.message() + '.');
}

// Negative: there is none.
static int openFolder(const std::string& folder) {
    return open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
}

// When nobody holds the lock, this call takes it, and it lasts until the descriptor is closed. The
// constructor relies on that, while isEditedIn gives it back at once. Failures other than
// EWOULDBLOCK don't count as a lock.
static bool isLockedByOthers(int folder) {
    return folder >= 0 && flock(folder, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK;
}

// flock belongs to the opened descriptor, not to the process, so an EditedScript in this same
// process is noticed too.
static bool isEditedIn(const std::string& path) {
    const int folder = openFolder(path);
    const bool isLocked = isLockedByOthers(folder);
    if (folder >= 0) close(folder);
    return isLocked;
}

static std::runtime_error openAlready(const std::string& script) {
    return std::runtime_error("The script " + script +
                              " is open in quillon already. Go on there, or close it.");
}

void refuseWhileEdited(const std::string& document, const std::string& script) {
    if (isEditedIn(folderFor(document, script))) throw openAlready(script);
}

// When it was last saved: with another name or place it keeps that, and its copies have another time.
static std::string timeOf(const std::string& document) {
    // On failure the time is file_time_type::min() instead of an exception, so there is always a
    // number to write or compare.
    std::error_code unknown;
    return std::to_string(fs::last_write_time(document, unknown).time_since_epoch().count());
}

// The document that it was left for may only be away for a while.
void followDocument(const std::string& document, const std::string& script) {
    const fs::path place = folderFor(document, script);
    std::error_code ignored;
    if (fs::exists(place, ignored)) return;
    for (const std::string& name : platform::namesIn(place.parent_path())) {
        const fs::path folder = place.parent_path() / name;
        const std::string path = folder / fileNameOfScript(script);
        const std::string noted = platform::readWholeFile(path + documentEnding).value_or("");
        std::string_view former = noted;
        // The note holds the time, a line break and the path. The time has to be taken off first,
        // because only the rest is the path that is then looked up. A folder without a note gives
        // an empty time, which matches no document. A former document that still exists keeps its
        // script.
        if (platform::takeUntil(former, "\n") != timeOf(document) || fs::exists(former, ignored)) continue;
        if (isEditedIn(folder)) throw openAlready(script);  // what is saved there next would stay behind
        return fs::copy(folder, place, ignored);
    }
}

bool wasLeft(const std::string& document, const std::string& script) {
    const std::string path = folderFor(document, script) + '/' + fileNameOfScript(script);
    const std::optional<std::string> content = platform::readWholeFile(path);
    // A missing record of the known content differs from any content, so a file without one counts
    // as left.
    return content && content != platform::readWholeFile(path + std::string(knownEnding)) &&
           !isEditedIn(folderFor(document, script));
}

// The members are initialized in the order of their declaration, and each path is built from those
// before it, so that order mustn't change.
EditedScript::EditedScript(std::string documentPath, std::string scriptName)
    : document(std::move(documentPath)),
      name(std::move(scriptName)),
      folder(folderFor(document, name)),
      path(folder + '/' + fileNameOfScript(name)),
      pathOfKnown(path + std::string(knownEnding)),
      pathOfTaken(path + std::string(takenEnding)),
      pathOfDocument(path + documentEnding) {
    std::error_code failure = platform::createSettingsFolder();
    if (!failure) fs::create_directories(folder, failure);
    if (failure) throw std::runtime_error(folder + " can't be made: " + failure.message() + '.');
    lock = openFolder(folder);
    if (isLockedByOthers(lock)) {
        // No destructor runs after a throw from here, so the descriptor has to be closed by hand.
        close(lock);
        throw openAlready(name);
    }
    // Only the holder of the lock may write the note.
    NoteDocument();
    known = platform::readWholeFile(pathOfKnown).value_or("");
    // This file is there only when the last run ended between BeginTaking and MarkTaken. Otherwise
    // both contents are the same.
    taken = platform::readWholeFile(pathOfTaken).value_or(known);
}

// What the user has saved beside it stays.
EditedScript::~EditedScript() {
    if (!isLeft && !NewContent()) {
        fs::path compiled = platform::toUtf8(platform::fromUtf8(fileNameOfScript(name)));  // by the engine
        std::error_code ignored;
        // "Sum.spt" leaves "Sum.orb", which would keep the folder from being removed.
        fs::remove(folder / compiled.replace_extension(".orb"), ignored);
        // The folder comes last, as fs::remove takes only empty ones; with other files in it, it
        // stays.
        for (const std::string& file : {path, pathOfKnown, pathOfTaken, pathOfDocument, folder})
            fs::remove(file, ignored);
    }
    if (lock >= 0) close(lock);
}

// The file comes first: else an old one would count as saved since.
void EditedScript::Write(const std::string& text) {
    // Whatever was saved in the file is replaced, so NewContent has to be asked before.
    const std::string content = contentFor(text);
    write(path, content);
    MarkTaken(content);
}

std::optional<std::string> EditedScript::NewContent() const {
    std::optional<std::string> content = platform::readWholeFile(path);
    // A missing file gives nullopt as well, while a file that was emptied gives an empty string as
    // new content.
    return content == known ? std::nullopt : content;
}

// `known` stays as it is, so NewContent keeps reporting the content until MarkTaken.
void EditedScript::BeginTaking(const std::string& content) {
    write(pathOfTaken, content);
    taken = content;
}

void EditedScript::NoteDocument() const {
    write(pathOfDocument, timeOf(document) + '\n' + platform::realPath(document));
}

// The caller passes the content that it took instead of having the file read again, so a save made
// meanwhile still counts as new. The note is renewed because saving has changed the document's
// time.
void EditedScript::MarkTaken(const std::string& content) {
    write(pathOfKnown, content);
    NoteDocument();
    known = taken = content;
    std::error_code ignored;
    fs::remove(pathOfTaken, ignored);
}

bool EditedScript::WasMadeFrom(const std::string& text) const {
    return isMadeFrom(known, text) || isMadeFrom(taken, text);
}

bool awaitEditedScriptIn(const std::string& folder) {
    constexpr std::chrono::milliseconds longestWait{3000}, pause{10};
    for (const std::string& name : platform::namesIn(folder)) {
        if (!name.ends_with(knownEnding)) continue;
        const std::string known = folder + '/' + name,
                          file = known.substr(0, known.size() - knownEnding.size());
        std::error_code failure;
        // The wait is measured from the time of saving: for a file saved one second ago it lasts
        // at most two more. A file that is gone isn't new.
        auto isNew = [&] {
            const auto saved = fs::last_write_time(file, failure);
            return !failure && fs::file_time_type::clock::now() - saved < longestWait;
        };
        const auto isTaken = [&] { return platform::readWholeFile(file) == platform::readWholeFile(known); };
        while (isNew() && !isTaken()) std::this_thread::sleep_for(pause);
        // The loop also ends when the time is up, so the contents are compared once more.
        if (!isTaken()) return false;
    }
    return true;
}

}  // namespace reporting
