/*
 * Finds the names in a folder that match a text in any letter case, from a sorted set kept for one
 * folder at a time. Each query first asks inotify whether the path still means that folder and
 * what has changed in it, and lists the folder anew only when the set can't be used. The mutex in
 * namesLike guards the set and the watch, which all threads share.
 */
#include "platform/folder_names.h"

#include <linux/magic.h>
#include <sys/inotify.h>
#include <sys/vfs.h>
#include <unistd.h>

#include <algorithm>
#include <cstdint>
#include <mutex>
#include <set>
#include <utility>

#include "platform/files.h"
#include "platform/letter_case.h"
#include "platform/text.h"

namespace platform {

namespace {

std::string keyOf(std::string_view engineText) {
    std::string key(engineText);
    std::ranges::transform(key, key.begin(), toLower);
    return key;
}

// inotify reports changes by other machines neither for network file systems nor for FUSE.
bool tellsOfAllChanges(const std::string& folder) {
    struct statfs system;
    if (statfs(folder.c_str(), &system) != 0) return false;
    switch (system.f_type) {
        case EXT4_SUPER_MAGIC:
        case XFS_SUPER_MAGIC:
        case BTRFS_SUPER_MAGIC:
        case TMPFS_MAGIC:
        case OVERLAYFS_SUPER_MAGIC: return true;
        default: return false;
    }
}

// The folder whose names were asked for last.
class WatchedFolder {
public:
    std::vector<std::string> Find(const std::string& folder, const std::string& key) {
        constexpr std::uint32_t changes = added | IN_DELETE | IN_MOVED_FROM | IN_ONLYDIR;
        // A folder that is already watched gives its old number again, which shows whether the set
        // belongs to it. Watching starts before the listing, so that a file created in between is
        // reported. If it was listed too, the set still holds it once.
        const int next = inotify_add_watch(watcher, folder.c_str(), changes);
        // This may set the watch to -1, so it has to come before the comparison.
        TakeChanges();
        if (next != watch || next < 0) {
            inotify_rm_watch(watcher, watch);
            watch = next;
            names.clear();
            for (const std::string& name : namesIn(folder)) names.insert(entryOf(name));
            // Where changes may go unreported the watch is given up, and the -1 makes the next
            // query list the folder again.
            if (!tellsOfAllChanges(folder)) inotify_rm_watch(watcher, std::exchange(watch, -1));
        }
        std::vector<std::string> found;
        // Entries are ordered by key, and an empty name sorts before others, so the matches follow
        // one another from here. "A.txt" and "a.TXT" both have the key "a.txt".
        for (auto entry = names.lower_bound({key, ""}); entry != names.end() && entry->first == key; ++entry)
            found.push_back(entry->second);
        return found;
    }

private:
    using Entry = std::pair<std::string, std::string>;  // the key of a name, and the name itself
    static constexpr std::uint32_t added = IN_CREATE | IN_MOVED_TO;

    static Entry entryOf(const std::string& name) { return {keyOf(fromUtf8(name)), name}; }

    void TakeChanges() {
        alignas(inotify_event) char changes[16384];
        // The watcher doesn't block: read gives -1 once no more events wait.
        for (ssize_t size; (size = read(watcher, changes, sizeof changes)) > 0;) {
            for (const char* place = changes; place < changes + size;) {
                const auto& change = *reinterpret_cast<const inotify_event*>(place);
                // The length includes the padding behind the name, so this leads to the next
                // event.
                place += sizeof change + change.len;
                // Events were lost, so the set may be out of date.
                if (change.mask & IN_Q_OVERFLOW) watch = -1;
                // Events of a folder watched earlier may still be waiting, and those without a
                // name concern the folder itself.
                if (change.wd != watch || change.len == 0) continue;
                if (change.mask & added)
                    names.insert(entryOf(change.name));
                else
                    names.erase(entryOf(change.name));
            }
        }
    }

    const int watcher = inotify_init1(IN_NONBLOCK | IN_CLOEXEC);
    int watch = -1;  // of the folder; -1: it has to be read anew
    std::set<Entry> names;
};

}  // namespace

std::vector<std::string> namesLike(const std::string& folder, std::string_view engineText) {
    static std::mutex mutex;
    static auto& watched = *new WatchedFolder;  // never destroyed, as threads may outlive main
    std::lock_guard guard(mutex);
    return watched.Find(folder, keyOf(engineText));
}

}  // namespace platform
