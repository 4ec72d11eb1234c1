#include "platform/file_permissions.h"

#include <linux/posix_acl.h>
#include <linux/posix_acl_xattr.h>
#include <sys/xattr.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <vector>

namespace platform {

namespace {

// The entries of a POSIX access control list, as setfacl makes it.
using Entry = posix_acl_xattr_entry;
using AccessList = std::vector<Entry>;
constexpr const char* listAttribute = "system.posix_acl_access";

AccessList accessListOf(const std::string& path) {
    constexpr std::size_t longest = 65536;
    std::string bytes(longest, '\0');
    const ssize_t size = getxattr(path.c_str(), listAttribute, bytes.data(), bytes.size());
    constexpr ssize_t head = sizeof(posix_acl_xattr_header);
    if (size <= head) return {};
    AccessList list(static_cast<std::size_t>(size - head) / sizeof(Entry));
    std::memcpy(list.data(), bytes.data() + head, list.size() * sizeof(Entry));
    return list;
}

std::error_code setAccessList(int file, const AccessList& list) {
    const posix_acl_xattr_header head{POSIX_ACL_XATTR_VERSION};
    std::string bytes(reinterpret_cast<const char*>(&head), sizeof head);
    bytes.append(reinterpret_cast<const char*>(list.data()), list.size() * sizeof(Entry));
    if (fsetxattr(file, listAttribute, bytes.data(), bytes.size(), 0) == 0) return {};
    return {errno, std::generic_category()};
}

// Gives the former owner or group, whose rights came with the ownership, a named entry with the same rights.
void keepByName(AccessList& list, int ofOwner, int ofNamed, std::uint32_t former) {
    auto isFormer = [&](const Entry& entry) { return entry.e_tag == ofNamed && entry.e_id == former; };
    auto owner = std::ranges::find(list, ofOwner, &Entry::e_tag);
    if (owner == list.end() || std::ranges::any_of(list, isFormer)) return;
    const Entry kept{static_cast<std::uint16_t>(ofNamed), owner->e_perm, former};
    list.insert(owner + 1, kept);
}

// Gives the new group no more rights than everybody has.
void treatGroupAsOthers(AccessList& list) {
    auto group = std::ranges::find(list, ACL_GROUP_OBJ, &Entry::e_tag);
    auto others = std::ranges::find(list, ACL_OTHER, &Entry::e_tag);
    if (group != list.end() && others != list.end()) group->e_perm = others->e_perm;
}

std::error_code setMode(int file, mode_t mode, mode_t present) {
    if (fchmod(file, mode) == 0) return {};
    // Some file systems, such as FAT, give all files the same permissions.
    constexpr mode_t everybody = S_IRWXU | S_IRWXG | S_IRWXO;
    return present & everybody & ~mode ? std::error_code(errno, std::generic_category()) : std::error_code();
}

}  // namespace

std::error_code takePermissions(int newFile, const std::string& oldPath, const struct stat& old) {
    struct stat made {};
    if (fchown(newFile, old.st_uid, old.st_gid) != 0) fchown(newFile, -1u, old.st_gid);
    if (fstat(newFile, &made) != 0) return {errno, std::generic_category()};
    const bool isSameGroup = made.st_gid == old.st_gid;
    if (AccessList list = accessListOf(oldPath); !list.empty()) {
        if (made.st_uid != old.st_uid) keepByName(list, ACL_USER_OBJ, ACL_USER, old.st_uid);
        if (!isSameGroup) {
            keepByName(list, ACL_GROUP_OBJ, ACL_GROUP, old.st_gid);
            treatGroupAsOthers(list);
        }
        return setAccessList(newFile, list);
    }
    fremovexattr(newFile, listAttribute);  // which the new file may have from its folder
    mode_t mode = old.st_mode & 07777;
    if (!isSameGroup) mode &= S_IRWXU | S_IRWXO | (mode & S_IRWXO) << 3;
    return setMode(newFile, mode, made.st_mode);
}

}  // namespace platform
