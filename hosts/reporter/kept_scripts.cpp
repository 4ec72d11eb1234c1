#include "kept_scripts.h"

#include <algorithm>
#include <filesystem>
#include <optional>
#include <stdexcept>
#include <utility>
#include <vector>

#include "platform/file_replacement.h"
#include "platform/files.h"
#include "platform/suite_files.h"
#include "platform/text.h"
#include "platform/user.h"

namespace fs = std::filesystem;

std::string pathOfEditor() {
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

void KeptScripts::Keep(const std::string& path) {
    std::optional<std::string> text = platform::readWholeFile(path);
    if (!text) throw std::runtime_error(path + " can't be read.");
    Store(fs::path(path).stem(), platform::repairedUtf8(*text));
}

static std::string fileNameOf(const std::string& script) {
    std::string fileName = script + ".spt";
    std::ranges::replace(fileName, '/', '_');
    return fileName;
}

// Puts a text that its document doesn't take into a new file, and says where it is.
static std::string keepAside(const std::string& name, const std::string& text) {
    for (const std::string& folder : {std::string("."), platform::homeFolder()}) {
        std::string file = fs::path(folder) / fileNameOf(name);
        for (int number = 2; fs::exists(fs::symlink_status(file)); number++)
            file = fs::path(folder) / fileNameOf(name + ' ' + std::to_string(number));
        if (!platform::replaceFile(file, platform::macroFileOf(text)))
            return "What you have written is in " + platform::absolutePath(file) + '.';
    }
    return "No file can be made for what you have written:\n" + text;
}

// A macro may have saved the document while it was debugged, and so may somebody else.
void KeptScripts::Edit(const std::string& name) {
    const std::string former = Text(name), path = Document().Path();
    std::string text = former;
    if (!fs::exists(pathOfEditor()))
        throw std::runtime_error(
            "There is no quillon to edit scripts with. It comes with the package orx-windows.");
    if (!platform::fitsEngine(text)) {
        application.log.Write(name + " has characters that macros can't hold. They are question marks now.");
        text = platform::toUtf8(platform::fromUtf8(text));
    }
    if (!services.EditWholeScript(text)) return;  // nothing was changed
    try {
        application.documents.Close(application.documents.Active());
        application.documents.Open(path);
        if (Text(name) != former)
            throw std::runtime_error("Somebody else has changed the script " + name + " meanwhile.");
        Store(name, text);
    } catch (const std::exception& failure) {
        throw std::runtime_error(failure.what() + ('\n' + keepAside(name, text)));
    }
}

// Nothing is lost: the script stays in the document until the file is there.
std::string KeptScripts::TakeOut(const std::string& name) {
    std::string fileName = fileNameOf(name), text = Text(name);
    // A link to nothing counts too: it may have come with the document.
    std::error_code unknown;
    if (fs::exists(fs::symlink_status(fileName, unknown)))
        throw std::runtime_error(fileName + " exists already.");
    if (std::error_code failure = platform::replaceFile(fileName, platform::macroFileOf(text)))
        throw std::runtime_error(fileName + " can't be written: " + failure.message() + '.');
    std::vector<std::pair<std::string, std::string>> others;
    for (const std::string& other : Names())
        if (other != name) others.emplace_back(other, Text(other));
    services.DeleteScripts(&Document());
    for (const auto& [other, otherText] : others) services.StoreScript(otherText, &Document(), other);
    Save();
    return fileName;
}

void KeptScripts::Store(const std::string& name, const std::string& text) {
    services.StoreScript(text, &Document(), name);
    Save();
}

void KeptScripts::Save() {
    application.documents.Save(Document(), Document().Path());
}
