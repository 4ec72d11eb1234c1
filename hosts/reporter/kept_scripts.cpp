#include "kept_scripts.h"

#include <algorithm>
#include <csignal>
#include <filesystem>
#include <optional>
#include <stdexcept>
#include <utility>
#include <vector>

#include "platform/checksum.h"
#include "platform/file_replacement.h"
#include "platform/files.h"
#include "platform/process.h"
#include "platform/settings.h"
#include "platform/suite_files.h"
#include "platform/terminal.h"
#include "platform/text.h"
#include "platform/user.h"
#include "reporting/files/file_kinds.h"

namespace fs = std::filesystem;

static std::string pathOfEditor() {
    return platform::programFolder() + "/quillon";
}

ScriptServices::Names KeptScripts::Names() {
    ScriptServices::Names names;
    services.ListDocumentScripts(&Document(), names);
    return names;
}

std::string KeptScripts::Text(const std::string& name) {
    std::string text;
    if (!services.LoadScript(text, &Document(), name))
        throw std::runtime_error("The document has no script " + name +
                                 ". --scripts lists those that it has.");
    return text;
}

static std::string fileNameOf(const std::string& script) {
    std::string name = script + ".spt";
    std::ranges::replace(name, '/', '_');
    return name;
}

// Writes a script that the document loses to a new file, and returns its path. Empty: no file can be written.
static std::string keepAside(const std::string& name, const std::string& content) {
    for (const std::string& folder : {std::string("."), platform::homeFolder()}) {
        std::string file = fs::path(folder) / fileNameOf(name);
        for (int number = 2; fs::exists(fs::symlink_status(file)); number++)
            file = fs::path(folder) / fileNameOf(name + ' ' + std::to_string(number));
        if (!platform::replaceFile(file, content)) return platform::absolutePath(file);
    }
    return "";
}

// ---- Storing files

// The checksums of the texts that were last stored from files. If the document still has such a text, the
// next version replaces it without keeping it.
static constexpr const char* storedChecksums = "Checksums of stored scripts";
static constexpr const char* storedEncodings = "Encodings of stored scripts";

static std::string checksumOf(const std::string& text) {
    return std::to_string(platform::crc32(0, text.data(), text.size()));
}

static std::string nameOf(platform::TextEncoding encoding) {
    switch (encoding) {
        case platform::TextEncoding::utf8: return "UTF-8";
        case platform::TextEncoding::markedUtf8: return "UTF-8 with its mark";
        case platform::TextEncoding::codePage1252: break;
    }
    return "";
}

// The contents for a file, in the encoding of the one that the script was stored from.
std::string KeptScripts::FileOf(const std::string& name, const std::string& text) {
    const std::string encoding = Document().File().ReadEntry(storedEncodings, name).value_or("");
    if (encoding == nameOf(platform::TextEncoding::utf8)) return text;
    if (encoding == nameOf(platform::TextEncoding::markedUtf8)) return std::string(platform::utf8Mark) + text;
    return platform::macroFileOf(text);
}

void KeptScripts::Keep(const std::string& path) {
    std::optional<std::string> content = platform::readWholeFile(path);
    if (!content) throw std::runtime_error(path + " can't be read.");
    const fs::path file = path;
    const std::string name = reporting::hasExtension(path) ? file.stem() : file.filename();  // "stock v1.2"
    const std::string text = platform::repairedUtf8(*content);
    const std::string replaced = KeepReplaced(name, text);
    Document().File().WriteEntry(storedChecksums, name, checksumOf(text));
    Document().File().WriteEntry(storedEncodings, name, nameOf(platform::encodingOf(*content)));
    try {
        Store(name, text);
    } catch (...) {
        std::error_code ignored;
        fs::remove(replaced, ignored);  // the document still has it
        throw;
    }
    if (!replaced.empty())
        application.log.Write("The document had another script " + name + ". It is in " + replaced + " now.");
}

// Writes a script that was changed in the document to a file, before another one replaces it.
std::string KeptScripts::KeepReplaced(const std::string& name, const std::string& newText) {
    std::string former;
    if (!services.LoadScript(former, &Document(), name) || former == newText) return "";
    if (Document().File().ReadEntry(storedChecksums, name) == checksumOf(former)) return "";
    std::string file = keepAside(name, FileOf(name, former));
    if (file.empty())
        throw std::runtime_error("The document has another script " + name +
                                 ", and no file can be made to keep it. Nothing was stored.");
    return file;
}

// ---- Editing

// The file that quillon edits. Its folder has the name of the document, as titles of windows show it.
static std::string fileToEdit(const std::string& document, const std::string& script) {
    const std::string place = platform::realPath(document);
    return platform::settingsFolder() + "/scripts/" + fs::path(document).stem().native() + ' ' +
           std::to_string(platform::crc32(0, place.data(), place.size())) + '/' + fileNameOf(script);
}

// With a "?" for each character that code page 1252 lacks.
static std::string contentToEdit(const std::string& text) {
    return platform::macroFileOf(platform::toUtf8(platform::fromUtf8(text)));
}

// The file is deleted when its text is stored in the document, so that it remains after a crash.
void KeptScripts::Edit(const std::string& name) {
    if (!fs::exists(pathOfEditor()))
        throw std::runtime_error(
            "There is no quillon to edit scripts with. It comes with the package orx-windows.");
    const std::string text = Text(name), file = fileToEdit(Document().Path(), name);
    if (!platform::fitsEngine(text))
        application.log.Write(name + " has characters that macros can't hold. They are question marks now.");
    if (fs::exists(file)) {
        application.log.Write("An earlier --edit was broken off. What was saved then is opened.");
    } else {
        std::error_code failure = platform::createSettingsFolder();
        if (!failure) fs::create_directories(fs::path(file).parent_path(), failure);
        if (!failure) failure = platform::replaceFile(file, contentToEdit(text));
        if (failure) throw std::runtime_error(file + " can't be written: " + failure.message() + '.');
    }
    // Ignores SIGHUP and SIGINT until quillon has ended, which gets them too.
    platform::outliveTerminal();
    std::signal(SIGINT, [](int) {});
    if (!platform::runProgram({pathOfEditor(), "--document", Document().Path(), file}))
        throw std::runtime_error("quillon has failed or was ended. The next --edit goes on in " + file + '.');
    StoreEdited(name, text, file);
}

void KeptScripts::StoreEdited(const std::string& name, const std::string& former, const std::string& file) {
    try {
        // Reads the document again, as a macro or another program may have saved it.
        const std::string document = Document().Path();
        application.documents.Close(application.documents.Active());
        application.documents.Open(document);
        if (Text(name) != former)
            throw std::runtime_error("Somebody else has changed the script " + name + " meanwhile.");
        const std::optional<std::string> content = platform::readWholeFile(file);
        if (!content) throw std::runtime_error(file + " is gone.");
        if (content != contentToEdit(former)) Store(name, platform::repairedUtf8(*content));
    } catch (const std::exception& failure) {
        throw std::runtime_error(failure.what() + ("\nWhat you have written is in " + file + '.'));
    }
    std::error_code ignored;
    const fs::path compiled = fs::path(file).replace_extension(".orb"), folder = fs::path(file).parent_path();
    for (const fs::path& done : {fs::path(file), compiled, folder}) fs::remove(done, ignored);
}

// ---- Taking out

// Removes the script from the document once the file is written.
std::string KeptScripts::TakeOut(const std::string& name) {
    std::string fileName = fileNameOf(name), text = Text(name);
    // Also refuses a symbolic link without a target.
    std::error_code unknown;
    if (fs::exists(fs::symlink_status(fileName, unknown)))
        throw std::runtime_error(fileName + " exists already.");
    if (std::error_code failure = platform::replaceFile(fileName, FileOf(name, text)))
        throw std::runtime_error(fileName + " can't be written: " + failure.message() + '.');
    std::vector<std::pair<std::string, std::string>> others;
    for (const std::string& other : Names())
        if (other != name) others.emplace_back(other, Text(other));
    services.DeleteScripts(&Document());
    for (const auto& [other, otherText] : others) services.StoreScript(otherText, &Document(), other);
    try {
        Save();
    } catch (...) {
        fs::remove(fileName, unknown);  // the document still has the script
        throw;
    }
    return fileName;
}

void KeptScripts::Store(const std::string& name, const std::string& text) {
    services.StoreScript(text, &Document(), name);
    Save();
}

void KeptScripts::Save() {
    application.documents.Save(Document(), Document().Path());
}
