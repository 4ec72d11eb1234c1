/*
 * Stands in for the disk with a map from names to contents, which an instance reaches through the
 * hooks that Serve installs. Opening or creating a file hands out a handle with a position of its
 * own, and reading, writing and seeking work on the map's content at that position. The map and
 * the counters are static, so all instances in the program share them, and Serve clears them for a
 * fresh start. Tests can fill or inspect the map directly.
 */
#pragma once

#include <algorithm>
#include <cstring>
#include <map>
#include <memory>
#include <string>

#include "core/orx.h"

// Files that a host keeps in memory: an instance that uses them never touches the disk.
class MemoryFiles {
public:
    static inline std::map<std::string, std::string> files;
    // Goes up with each handle and down with each Close, so it is 0 again when the macro's files
    // are all closed.
    static inline int openCount = 0;
    static inline std::string failing;  // reading this file fails at its end

    static void Serve(orxInstance* instance) {
        files.clear();
        failing.clear();
        openCount = 0;
        constexpr ORX_FILE_SYSTEM hooks = {Search, Open, Create, Close, Seek, Read, Write, nullptr};
        OrxSetFileSystem(instance, &hooks, sizeof(hooks));
    }

private:
    struct OpenFile {
        std::string name;
        std::size_t position = 0;
    };
    // A handle is the address of its OpenFile, valid until Close deletes it.
    static OpenFile& At(ORX_FILE file) { return *reinterpret_cast<OpenFile*>(file); }
    static ORX_FILE Hand(const char* name) {
        openCount++;
        return reinterpret_cast<ORX_FILE>(new OpenFile{name});
    }

    static ORX_ERROR Search(int16_t, const char*, const char* name, uint16_t, const char* const*,
                            char* result, uint16_t size) {
        if (!files.contains(name)) return 53;
        std::strncpy(result, name, size);
        return 0;
    }
    // Unlike Create, this neither makes a missing file nor empties one that exists.
    static ORX_FILE Open(const char* name, uint16_t) {
        return files.contains(name) ? Hand(name) : ORX_NO_FILE;
    }
    static ORX_FILE Create(const char* name, uint16_t, void*) {
        files[name].clear();
        return Hand(name);
    }
    static int32_t Close(ORX_FILE file) {
        openCount--;
        delete &At(file);
        return 0;
    }
    static int32_t Seek(ORX_FILE file, int32_t offset, uint16_t origin) {
        // The origin picks the base: 0 the start, 1 the present position, 2 the end. A negative
        // offset wraps around as an unsigned number and the sum wraps back, so 10 and -3 give 7.
        std::size_t bases[] = {0, At(file).position, files[At(file).name].size()};
        At(file).position = bases[origin] + static_cast<std::size_t>(offset);
        return static_cast<int32_t>(At(file).position);
    }
    static uint16_t Read(ORX_FILE file, void* buffer, uint16_t count) {
        const std::string& content = files[At(file).name];
        // A seek may have gone past the end, where copy would throw; limited to the size, it reads
        // nothing.
        std::size_t position = std::min(At(file).position, content.size());
        std::size_t got = content.copy(static_cast<char*>(buffer), count, position);
        At(file).position += got;
        // The failing file first gives all its content. Only the read that finds nothing more
        // reports the error.
        return got == 0 && At(file).name == failing ? uint16_t{0xffff} : static_cast<uint16_t>(got);
    }
    static uint16_t Write(ORX_FILE file, const void* bytes, uint16_t count) {
        std::string& content = files[At(file).name];
        // Writing in the middle keeps what follows. Writing beyond the end fills the gap with zero
        // bytes: 2 bytes at position 5 of a text of 3 make it 7 long.
        content.resize(std::max(content.size(), At(file).position + count));
        std::memcpy(content.data() + At(file).position, bytes, count);
        At(file).position += count;
        return count;
    }
};
