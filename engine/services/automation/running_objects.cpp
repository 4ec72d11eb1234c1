#include "services/automation/running_objects.h"

#include <algorithm>
#include <list>
#include <mutex>

#include "core/errors/error.h"
#include "core/files/paths.h"
#include "platform/files.h"
#include "platform/letter_case.h"

namespace {

struct Entry {
    int32_t number;
    std::string className;
    std::string file;
    ObjectHolder object;
};

struct Table {
    std::mutex mutex;
    std::list<Entry> entries;
    int32_t lastNumber = 0;
};

// Never destroyed, as the libraries of its objects may be unloaded earlier.
Table& table() {
    static auto& entries = *new Table;
    return entries;
}

template <typename Test>
ObjectHolder find(Test&& isWanted) {
    std::lock_guard guard(table().mutex);
    for (const Entry& entry : table().entries) {
        if (!isWanted(entry)) continue;
        entry.object->AddReference();
        return ObjectHolder(entry.object.get());
    }
    return nullptr;
}

}  // namespace

ObjectHolder findRunningClass(std::string_view className) {
    return find([className](const Entry& entry) {
        return !entry.className.empty() && platform::equalNoCase(entry.className, className);
    });
}

// Names of existing files are case-sensitive.
ObjectHolder findRunningFile(const std::string& nativePath) {
    bool exists = platform::fileStatus(nativePath).has_value();
    return find([&](const Entry& entry) {
        return exists ? entry.file == nativePath : platform::equalNoCase(entry.file, nativePath);
    });
}

int32_t OrxAddRunningObject(OrxAutomationObject* object, const char* className, const char* file) {
    std::optional<std::string> path = file ? nativePath(file) : std::string();
    if (!object || !path || (!className && !file)) return 0;
    if (file) path = platform::absolutePath(*path);
    object->AddReference();
    std::lock_guard guard(table().mutex);
    table().entries.push_back(
        {++table().lastNumber, className ? className : "", *path, ObjectHolder(object)});
    return table().lastNumber;
}

void OrxRemoveRunningObject(int32_t number) {
    std::list<Entry> removed;  // destroyed after the lock, as its destructor may use the table
    std::lock_guard guard(table().mutex);
    auto& entries = table().entries;
    auto entry = std::ranges::find(entries, number, &Entry::number);
    if (entry != entries.end()) removed.splice(removed.end(), entries, entry);
}
