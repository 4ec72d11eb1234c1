#include "kept_scripts.h"

#include <algorithm>
#include <chrono>
#include <csignal>
#include <filesystem>
#include <future>
#include <optional>
#include <set>
#include <stdexcept>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/checksum.h"
#include "platform/file_replacement.h"
#include "platform/files.h"
#include "platform/process.h"
#include "platform/suite_files.h"
#include "platform/terminal.h"
#include "platform/text.h"
#include "platform/text_parts.h"
#include "platform/user.h"
#include "reporting/files/file_error.h"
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

std::string KeptScripts::LatestText(const std::string& name) {
    TakeLeft(name);
    return Text(name);
}

// Puts what its document doesn't have into a new file. Empty: none can be made.
static std::string keepAside(const std::string& name, const std::string& content) {
    for (const std::string& folder : {std::string("."), platform::homeFolder()}) {
        std::string file = fs::path(folder) / reporting::fileNameOfScript(name);
        for (int number = 2; fs::exists(fs::symlink_status(file)); number++)
            file = fs::path(folder) / reporting::fileNameOfScript(name + ' ' + std::to_string(number));
        if (!platform::replaceFile(file, content)) return platform::absolutePath(file);
    }
    return "";
}

// ---- Storing files

// Tells by which text each script was last stored from a file: that file's next version replaces it.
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

// In the encoding of the file that it was stored from.
std::string KeptScripts::FileOf(const std::string& name, const std::string& text) {
    const std::string encoding = Document().File().ReadEntry(storedEncodings, name).value_or("");
    if (encoding == nameOf(platform::TextEncoding::utf8)) return text;
    if (encoding == nameOf(platform::TextEncoding::markedUtf8)) return std::string(platform::utf8Mark) + text;
    return platform::macroFileOf(text);
}

// It is another script then, though it has the same name.
static bool isMostGone(std::string_view former, std::string_view text) {
    constexpr std::size_t few = 20;
    std::set<std::string_view> lines;
    while (!text.empty()) lines.insert(platform::takeUntil(text, "\n"));
    std::size_t letters = 0, gone = 0;
    while (!former.empty()) {
        const std::string_view line = platform::takeUntil(former, "\n");
        letters += line.size();
        if (!lines.contains(line)) gone += line.size();
    }
    return gone > few && gone > letters / 2;
}

void KeptScripts::Keep(const std::string& path) {
    std::optional<std::string> content = platform::readWholeFile(path);
    if (!content) throw std::runtime_error(path + " can't be read.");
    const fs::path file = path;
    const std::string name = reporting::hasExtension(path) ? file.stem() : file.filename();  // "stock v1.2"
    const std::string text = platform::repairedUtf8(*content);
    reporting::refuseWhileEdited(Document().Path(), name);
    TakeLeft(name);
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

// What was written in the document has no file yet, and that of another script may be gone: it gets a new one.
std::string KeptScripts::KeepReplaced(const std::string& name, const std::string& newText) {
    std::string former;
    if (!services.LoadScript(former, &Document(), name) || former == newText) return "";
    const bool isFromFile = Document().File().ReadEntry(storedChecksums, name) == checksumOf(former);
    if (isFromFile && !isMostGone(former, newText)) return "";
    std::string file = keepAside(name, FileOf(name, former));
    if (file.empty())
        throw std::runtime_error("The document has another script " + name +
                                 ", and no file can be made to keep it. Nothing was stored.");
    return file;
}

// ---- Editing

void KeptScripts::Edit(const std::string& name) {
    if (!fs::exists(pathOfEditor()))
        throw std::runtime_error(
            "There is no quillon to edit scripts with. It comes with the package orx-windows.");
    Text(name);  // there is one
    reporting::followDocument(Document().Path(), name);
    reporting::EditedScript script(Document().Path(), name);
    TakeLeft(script);
    const std::string text = Text(name);
    if (!platform::fitsEngine(text))
        application.log.Write(name + " has characters that macros can't hold. They are question marks now.");
    if (!script.NewContent()) script.Write(text);
    const bool isClosed = EditInQuillon(script);
    if (!isClosed) script.LeaveForRecovery();
    TakeOrKeepAside(script);
    if (!isClosed)
        throw std::runtime_error("quillon has failed or was ended. What was saved in " + name +
                                 " is in the document. What wasn't, quillon offers at the next --edit.");
}

// What was saved when `reporter` had been killed, or the power went. A document that can't be saved has it in
// the memory alone, and at the next time again.
void KeptScripts::TakeLeft(reporting::EditedScript& script) {
    const std::string what = "What was last saved in " + script.Name();
    try {
        if (TakeSaved(script)) application.log.Write(what + " had not reached the document. Now it has.");
    } catch (const reporting::FileError& failure) {
        if (!application.documents.Active()) throw;
        application.log.Write(what + " is used, though the document doesn't have it yet: " + failure.what());
    } catch (const std::exception& failure) {
        const std::string told = failure.what() + KeepAside(script);
        if (script.NewContent()) throw std::runtime_error(told);  // nothing else keeps it
        application.log.Write(told);
    }
}

void KeptScripts::TakeLeft(const std::string& name) {
    std::string ignored;
    if (!services.LoadScript(ignored, &Document(), name)) return;
    reporting::followDocument(Document().Path(), name);
    if (!reporting::wasLeft(Document().Path(), name)) return;
    reporting::EditedScript script(Document().Path(), name);
    script.LeaveForRecovery();  // quillon may still go on
    TakeLeft(script);
}

// False: it didn't end by itself, and may have left something to recover for this file. Neither a closed
// terminal nor its Ctrl+C, which quillon gets too, ends `reporter` before that.
bool KeptScripts::EditInQuillon(reporting::EditedScript& script) {
    platform::outliveTerminal();
    std::signal(SIGINT, [](int) {});
    std::future<bool> editor =
        std::async(std::launch::async, platform::runProgram,
                   std::vector<std::string>{pathOfEditor(), "--document", script.Document(), script.Path()});
    constexpr std::chrono::milliseconds usualPause{200}, longestPause{10000};
    for (auto pause = usualPause; editor.wait_for(pause) != std::future_status::ready;) {
        try {
            TakeSaved(script);
            pause = usualPause;
        } catch (const std::exception& failure) {
            if (pause == usualPause)
                application.log.Write("What is saved in " + script.Name() +
                                      " doesn't reach the document: " + failure.what());
            pause = std::min(pause * 2, longestPause);  // where the text is, is told at the end
        }
    }
    return editor.get();
}

// A macro may have saved the document while it was debugged, and so may somebody else.
bool KeptScripts::TakeSaved(reporting::EditedScript& script) {
    const std::optional<std::string> content = script.NewContent();
    if (!content) return false;
    application.documents.Close(application.documents.Active());
    application.documents.Open(script.Document());
    const std::string former = Text(script.Name()), text = platform::repairedUtf8(*content);
    if (former != text) {
        if (!script.WasMadeFrom(former))
            throw std::runtime_error("Somebody else has changed the script " + script.Name() + " meanwhile.");
        script.BeginTaking(*content);
        Store(script.Name(), text);
    }
    script.MarkTaken(*content);
    return former != text;
}

bool KeptScripts::TakeOrKeepAside(reporting::EditedScript& script) {
    try {
        return TakeSaved(script);
    } catch (const reporting::FileError& failure) {
        throw std::runtime_error(failure.what() + ("\nWhat you have written is in " + script.Path()) +
                                 ". The document gets it at the next --edit or --run of " + script.Name() +
                                 '.');
    } catch (const std::exception& failure) {
        throw std::runtime_error(failure.what() + KeepAside(script));
    }
}

std::string KeptScripts::KeepAside(reporting::EditedScript& script) {
    const std::string content = script.NewContent().value_or("");
    std::string file = keepAside(script.Name(), content);
    if (file.empty())
        file = script.Path();
    else
        script.MarkTaken(content);
    return "\nWhat you have written is in " + file + '.';
}

// ---- Taking out

// Nothing is lost: the script stays in the document until the file is there.
std::string KeptScripts::TakeOut(const std::string& name) {
    reporting::refuseWhileEdited(Document().Path(), name);
    TakeLeft(name);
    std::string fileName = reporting::fileNameOfScript(name), text = Text(name);
    // A link to nothing counts too: it may have come with the document.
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
