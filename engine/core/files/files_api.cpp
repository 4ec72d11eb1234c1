/*
 * Exported functions that pass calls on an instance to its FileHooks, and calls on an open file to
 * the orxFsFile itself. Opening and creating give null in place of an error. The calls on a file
 * first check that it is there and open, and otherwise answer with their failure value.
 */
#include <algorithm>
#include <cstring>

#include "core/errors/error.h"
#include "core/files/file_hooks.h"
#include "core/instance/instance.h"

ORX_ERROR OrxSetFileSystem(orxInstance* instance, const ORX_FILE_SYSTEM* hooks, uint16_t size) {
    // The type of the table picks the overload of Install; FileHooks then knows which form of hook
    // it has to call.
    return instance->fileHooks->Install(hooks, size);
}
ORX_ERROR OrxGetFileSystem(orxInstance* instance, ORX_FILE_SYSTEM* hooks, uint16_t size) {
    return instance->fileHooks->Give(hooks, size);
}
ORX_ERROR OrxSetFileSystemEx(orxInstance* instance, const ORX_FILE_SYSTEM_EX* hooks, uint16_t size) {
    return instance->fileHooks->Install(hooks, size);
}
ORX_ERROR OrxGetFileSystemEx(orxInstance* instance, ORX_FILE_SYSTEM_EX* hooks, uint16_t size) {
    return instance->fileHooks->Give(hooks, size);
}

// Bit 0 tells that the host has hooks of its own.
ORX_ERROR OrxGetInstanceInfo(orxInstance* instance, void* buffer, uint16_t size) {
    uint32_t information = instance->fileHooks->AreDefault() ? 0 : 1;
    // At most four bytes are copied. A smaller buffer gets only as many as it holds, and in a
    // larger one the rest stays unchanged.
    std::memcpy(buffer, &information, std::min<std::size_t>(size, sizeof(information)));
    return 0;
}

// Runs `open` under resultOf, which turns an exception into an error code. The code is dropped:
// the assignment wasn't reached then, so the caller sees null.
template <typename Open>
static orxFsFile* nullOnError(Open open) {
    orxFsFile* file = nullptr;
    resultOf([&] {
        file = open();
        return 0;
    });
    return file;
}

orxFsFile* OrxFSOpenFile(orxInstance* instance, const char* name, uint16_t mode) {
    return nullOnError([&] { return instance->fileHooks->OpenFile(name, mode); });
}
orxFsFile* OrxFSCreatFile(orxInstance* instance, const char* name, uint16_t attribute, void* argument) {
    return nullOnError([&] { return instance->fileHooks->CreateFile(name, attribute, argument); });
}
ORX_ERROR OrxFSCloseFile(orxFsFile* file) {
    // FileHooks keeps closed files for later use, so a second close can still ask IsOpen and gets
    // an error instead of closing the handle again.
    return file && file->IsOpen() ? static_cast<ORX_ERROR>(file->Close()) : Message::BadFileNameOrNumber;
}
int32_t OrxFSLseekFile(orxFsFile* file, int32_t offset, int16_t origin) {
    return file && file->IsOpen() ? file->Seek(offset, origin) : -1;
}
uint16_t OrxFSReadFile(orxFsFile* file, void* buffer, uint16_t count) {
    // A null or closed file gives 0 bytes, the same count as the end of a file.
    return file && file->IsOpen() ? file->Read(buffer, count) : uint16_t{0};
}
uint16_t OrxFSWriteFile(orxFsFile* file, const void* buffer, uint16_t count) {
    return file && file->IsOpen() ? file->Write(buffer, count) : uint16_t{0};
}
uint32_t OrxFSFileDateTime(orxInstance* instance, const char* name) {
    // The instance may be null here, while the other functions of this file that take one need it.
    return instance ? instance->fileHooks->DateTime(name) : 0;
}
ORX_ERROR OrxFSSearchPath(orxInstance* instance, int16_t flags, const char* directories, const char* name,
                          uint16_t extensionCount, const char* const* extensions, char* result,
                          uint16_t resultSize) {
    return instance->fileHooks->SearchPath(flags, directories, name, extensionCount, extensions, result,
                                           resultSize);
}
