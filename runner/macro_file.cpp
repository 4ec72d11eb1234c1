/*
 * Reads and writes whole macro files for the host. Reading goes through the engine's file
 * functions, in blocks. Writing takes one of two ways: a host with file hooks of its own gets the
 * contents through them, while with the engine's usual files a replacement is written first and
 * then committed. Reading answers a failure with nullopt, writing with a message, which is empty
 * on success.
 */
#include "runner/macro_file.h"

#include <algorithm>
#include <memory>

#include "engine/core/orx_file_search.h"
#include "platform/file_replacement.h"
#include "platform/files.h"

// Must fit the 16-bit counts of the engine's read and write functions.
static constexpr std::size_t blockSize = 16384;

std::optional<std::string> readMacroFile(const EngineHost& host, const std::string& path) {
    constexpr int16_t fromStart = 0, fromEnd = 2;
    orxFsFile* file = OrxFSOpenFile(host.Instance(), path.c_str(), ORX_READ_TEXT);
    if (!file) return {};
    int32_t size = OrxFSLseekFile(file, 0, fromEnd);
    // Too large a file is treated like a failed seek: the negative size makes the result nullopt
    // below.
    if (size > int32_t{platform::largestWholeFile}) size = -1;
    std::string contents(static_cast<std::size_t>(std::max(size, 0)), '\0');
    std::size_t done = 0;
    if (OrxFSLseekFile(file, 0, fromStart) == 0) {
        // Starts at 1 only to enter the loop; a read of 0 bytes ends it. A file of 40000 bytes
        // comes in blocks of 16384, 16384 and 7232.
        uint16_t got = 1;
        for (; got > 0 && done < contents.size(); done += got) {
            std::size_t wanted = std::min(blockSize, contents.size() - done);
            got = OrxFSReadFile(file, contents.data() + done, static_cast<uint16_t>(wanted));
        }
    }
    OrxFSCloseFile(file);
    // A file that ended early gives nullopt, never a part of its contents. An empty file gives an
    // empty string.
    return size >= 0 && done == contents.size() ? std::optional(contents) : std::nullopt;
}

static std::string notCreated(const std::string& path) {
    return "Not able to create file '" + path + "'";
}

static std::string notWritten(const std::string& path) {
    return "Not able to write file '" + path + "'";
}

// For programs with file hooks of their own.
static std::string writeThroughHooks(const EngineHost& host, const std::string& path,
                                     std::string_view contents) {
    orxFsFile* file = OrxFSCreatFile(host.Instance(), path.c_str(), 0, nullptr);
    if (!file) return notCreated(path);
    bool isWhole = true;
    for (; isWhole && !contents.empty(); contents.remove_prefix(std::min(blockSize, contents.size()))) {
        auto count = static_cast<uint16_t>(std::min(blockSize, contents.size()));
        isWhole = OrxFSWriteFile(file, contents.data(), count) == count;
    }
    // The close comes first in the condition, so the file is closed after a failed write too, and
    // an error on closing counts as one of writing.
    return OrxFSCloseFile(file) == 0 && isWhole ? "" : notWritten(path);
}

std::string writeMacroFile(const EngineHost& host, const std::string& path, std::string_view contents) {
    if (!host.files.UsesEngineFiles()) return writeThroughHooks(host, path, contents);
    const std::string file = host.files.NativePath(path).native();
    platform::FileReplacement replacement(file);
    // Tells the two messages apart: without a path to write to, no file could be created.
    const bool isCreated = !replacement.PathToWrite().empty();
    std::error_code failure = replacement.Write(contents);
    // Commits only after a complete write, so a failed one doesn't take the place of the existing
    // file.
    if (!failure) failure = replacement.Commit();
    if (!failure) return "";
    return (isCreated ? notWritten(path) : notCreated(path)) + ": " + platform::whyNotSaved(failure) + '.';
}
