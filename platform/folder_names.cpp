#include "platform/folder_names.h"

#include <linux/magic.h>
#include <sys/inotify.h>
#include <sys/vfs.h>
#include <unistd.h>

#include <algorithm>
#include <climits>
#include <map>
#include <mutex>
#include <unordered_map>
#include <utility>

#include "platform/files.h"
#include "platform/letter_case.h"
#include "platform/text.h"

namespace platform {

namespace {

constexpr std::uint32_t namesChange = IN_CREATE | IN_DELETE | IN_MOVED_FROM | IN_MOVED_TO;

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

class Names {
public:
    void Add(const std::string& name) {
        Remove(name);  // a file created during the listing is reported, too
        entries.emplace(keyOf(fromUtf8(name)), name);
    }
    void Remove(const std::string& name) {
        auto [first, end] = entries.equal_range(keyOf(fromUtf8(name)));
        auto entry = std::find_if(first, end, [&](const auto& known) { return known.second == name; });
        if (entry != end) entries.erase(entry);
    }
    std::vector<std::string> Like(std::string_view engineText) const {
        std::vector<std::string> names;
        auto [first, end] = entries.equal_range(keyOf(engineText));
        for (auto entry = first; entry != end; ++entry) names.push_back(entry->second);
        return names;
    }

private:
    std::unordered_multimap<std::string, std::string> entries;
};

// The entries of folders, kept up to date by inotify. A folder has one watch descriptor, whatever its path.
class WatchedFolders {
public:
    // Null when it can't be watched.
    const Names* Find(const std::string& folder) {
        constexpr std::size_t mostFolders = 16;
        if (folders.size() >= mostFolders) Forget();
        if (watcher < 0) watcher = inotify_init1(IN_NONBLOCK | IN_CLOEXEC);
        int number = watcher < 0 ? -1 : inotify_add_watch(watcher, folder.c_str(), namesChange | IN_ONLYDIR);
        if (number < 0) return nullptr;
        TakeChanges();
        if (auto known = folders.find(number); known != folders.end()) return &known->second;
        if (!tellsOfAllChanges(folder)) {
            inotify_rm_watch(watcher, number);
            return nullptr;
        }
        Names& names = folders[number];
        for (const std::string& name : namesIn(folder)) names.Add(name);
        return &names;
    }

    void Forget() {
        folders.clear();
        if (watcher >= 0) ::close(std::exchange(watcher, -1));
    }

private:
    void TakeChanges() {
        alignas(inotify_event) char changes[16384];
        constexpr ssize_t nearlyFull = sizeof changes - sizeof(inotify_event) - NAME_MAX - 1;
        for (ssize_t size = sizeof changes; size > nearlyFull;) {
            size = std::max<ssize_t>(::read(watcher, changes, sizeof changes), 0);  // -1: there are none
            for (char* place = changes; place < changes + size;) {
                const auto& change = *reinterpret_cast<const inotify_event*>(place);
                Take(change);
                place += sizeof change + change.len;
            }
        }
    }

    void Take(const inotify_event& change) {
        if (change.mask & IN_Q_OVERFLOW) return folders.clear();
        auto folder = folders.find(change.wd);
        if (folder == folders.end()) return;
        if (change.mask & IN_IGNORED) {
            folders.erase(folder);
        } else if (change.mask & (IN_CREATE | IN_MOVED_TO)) {
            folder->second.Add(change.name);
        } else if (change.mask & (IN_DELETE | IN_MOVED_FROM)) {
            folder->second.Remove(change.name);
        }
    }

    int watcher = -1;
    std::map<int, Names> folders;
};

std::mutex watchedMutex;

WatchedFolders& watchedFolders() {
    static WatchedFolders& watched = *new WatchedFolders;  // never destroyed, as threads may outlive main
    return watched;
}

}  // namespace

std::vector<std::string> namesLike(const std::string& folder, std::string_view engineText) {
    {
        std::lock_guard guard(watchedMutex);
        if (const Names* names = watchedFolders().Find(folder)) return names->Like(engineText);
    }
    std::vector<std::string> names = namesIn(folder);
    std::erase_if(names, [&](const std::string& name) { return !equalNoCase(fromUtf8(name), engineText); });
    return names;
}

}  // namespace platform
