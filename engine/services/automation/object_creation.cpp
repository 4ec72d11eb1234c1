#include <optional>

#include "core/files/paths.h"
#include "core/instance/instance.h"
#include "platform/files.h"
#include "platform/letter_case.h"
#include "platform/libraries.h"
#include "platform/settings.h"
#include "platform/text.h"
#include "services/automation/object_calls.h"
#include "services/automation/running_objects.h"

// CreateObject and GetObject.

namespace {

// The numbers of the engine's texts for errors.
enum Failure : int32_t {
    standard = 0,
    badFileName = Message::ObjectFileNameIllegal,
    badClass = Message::ObjectClassBad,
    noMemory = Message::ObjectOutOfMemory,
    noFile = Message::ObjectFileNotFound,
    noAutomation = Message::ObjectWithoutAutomation,
};

// ---- Shared libraries for classes of automation objects, from the user's settings. They stay loaded.

// Settings are in UTF-8.
std::string readSetting(const std::string& section, std::string_view key) {
    for (const auto& [name, value] : platform::readSettings(section))
        if (platform::equalNoCase(platform::fromUtf8(name), key)) return value;
    return {};
}

// Empty: the class is unknown.
std::string serverLibrary(std::string_view className) {
    return readSetting("servers", className);
}

// The class for files with the extension of this one. Empty: there is none.
std::string classOfDocument(std::string_view file) {
    size_t dot = file.find_last_of("./\\");
    if (dot == std::string_view::npos || file[dot] != '.') return {};
    return platform::fromUtf8(readSetting("documents", file.substr(dot)));
}

ObjectHolder make(const std::string& className) {
    constexpr size_t longestName = 98;
    void* library =
        className.size() <= longestName ? platform::openLibrary(serverLibrary(className)) : nullptr;
    auto makeObject = reinterpret_cast<decltype(&OrxMakeServerObject)>(
        library ? platform::findFunction(library, "OrxMakeServerObject") : nullptr);
    ObjectHolder object(makeObject ? makeObject(className.c_str()) : nullptr);
    if (!object) throw badClass;
    return object;
}

// ---- Objects for macros

// The object by its IDispatch interface.
ObjectHolder forMacros(const ObjectHolder& object, Failure failure) {
    ObjectHolder found(object->GetInterface(ORX_IID_DISPATCH));
    if (!found) throw failure;
    return found;
}

bool isFile(const std::string& path) {
    std::optional<platform::FileStatus> status = platform::fileStatus(path);
    return status && !status->isFolder;
}

ObjectHolder load(orxContext& context, const std::string& className, const std::string& path) {
    ObjectHolder object = make(className);
    if (!isFile(path)) throw noFile;
    ORX_LOAD_RESULT answer;
    do answer = object->Load(path.c_str());
    while (answer == ORX_LOAD_BUSY && oleRetryRejected(context));
    if (answer != ORX_LOAD_DONE) throw answer > ORX_LOAD_FAILED ? Failure(answer) : standard;
    return forMacros(object, noAutomation);
}

ObjectHolder getRunning(orxContext& context, const std::string& className) {
    if (context.Instance()->HasFlag(ORX_INSTANCE_GET_CREATES)) return forMacros(make(className), standard);
    if (ObjectHolder object = findRunningClass(className)) return forMacros(object, noAutomation);
    throw serverLibrary(className).empty() ? badClass : standard;
}

ObjectHolder getFile(orxContext& context, const std::string& name, std::string className) {
    std::optional<std::string> path = nativePath(name);
    if (!path) throw badFileName;
    *path = platform::absolutePath(*path);
    if (!className.empty()) return load(context, className, *path);
    if (ObjectHolder object = findRunningFile(*path)) return forMacros(object, noAutomation);
    if (!isFile(*path)) throw noFile;
    className = classOfDocument(name);
    if (className.empty()) throw standard;
    return load(context, className, *path);
}

template <typename Work>
void* objectOrError(orxContext& context, Work&& work) {
    try {
        return static_cast<OrxObject*>(work().release());
    } catch (Failure failure) {
        oleReportError(context, Message::ObjectCreationFailed, failure);
    } catch (const OrxObjectError& failure) {
        oleReportFailure(context, Message::ObjectCreationFailed, failure, ": ");
    } catch (const std::bad_alloc&) {
        oleReportError(context, Message::ObjectCreationFailed, noMemory);
    } catch (const std::exception& failure) {
        oleReportFailure(context, Message::ObjectCreationFailed, {"", failure.what()}, "");
    }
    return nullptr;
}

}  // namespace

void* OrxOleCreateObject(const char* className, orxContext* context) {
    return objectOrError(*context, [&] { return forMacros(make(className ? className : ""), standard); });
}

void* OrxOleGetObject2p(const char* path, const char* className, orxContext* context) {
    std::string file = path ? path : "", wanted = className ? className : "";
    return objectOrError(*context, [&] {
        return file.empty() ? getRunning(*context, wanted) : getFile(*context, file, wanted);
    });
}

int16_t OrxOleIsEnabled(orxInstance* instance) {
    return instance && instance->objectClass;
}
