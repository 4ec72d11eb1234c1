/*
 * Reads a compiled module from front to back. Construction opens the file, measures it and checks
 * the header, which leaves the position at the first record; each Read then takes a frame and the
 * payload behind it. Failures and short reads become exceptions.
 */
#include "core/modules/module_file.h"

#include <array>

#include "core/errors/error.h"
#include "core/files/fs_file.h"

ModuleFile::ModuleFile(orxInstance& instance, const char* path) : file(OrxFSOpenFile(&instance, path, 0)) {
    if (!file) throw orxError(Message::FileSystemError, std::string(path) + " can't be read");
    try {
        CheckHeader();
    } catch (const orxError&) {
        // The destructor doesn't run for an object whose constructor throws, so the file is closed
        // here.
        file->Close();
        throw;
    }
}

ModuleFile::~ModuleFile() {
    file->Close();
}

// Only modules of this version and byte order can be read.
void ModuleFile::CheckHeader() {
    int32_t end = file->Seek(0, 2);
    if (end < 0) throw orxError(Message::FileSystemError);
    size = uint32_t(end);
    Seek(0);
    std::array<uint8_t, moduleHeaderSize> header{};
    if (ReadBytes(header.data(), moduleHeaderSize) != moduleHeaderSize)
        throw orxError(Message::FileSystemError);
    bool isKnown = readAt<uint16_t>(&header[0]) == 0 && readAt<uint16_t>(&header[2]) == moduleVersion &&
                   readAt<uint32_t>(&header[4]) == moduleMagic &&
                   readAt<uint16_t>(&header[8]) == moduleSubVersion;
    if (!isKnown) throw orxError(Message::BadModuleFormat);
}

void ModuleFile::Seek(uint32_t offset) {
    if (file->Seek(int32_t(offset), 0) != int32_t(offset)) throw orxError(Message::FileSystemError);
}

uint16_t ModuleFile::ReadBytes(void* buffer, uint16_t count) {
    uint16_t got = file->Read(buffer, count);
    if (file->Failed()) throw orxError(Message::FileSystemError);
    return got;
}

bool ModuleFile::Read(RecordBuffer& record, ModuleSection& tag) {
    std::array<uint8_t, recordFrameSize> frame{};
    uint16_t got = ReadBytes(frame.data(), recordFrameSize);
    // Nothing left at a record boundary is the regular end; a frame of 1 to 5 bytes is a file cut
    // short.
    if (got == 0) return false;
    uint32_t length = readAt<uint32_t>(&frame[2]);
    // The length is checked before it is narrowed to 16 bits below, where 65536 would turn into 0.
    if (got != recordFrameSize || length > longestPayload) throw orxError(Message::FileSystemError);
    std::vector<uint8_t> payload(length);
    if (ReadBytes(payload.data(), uint16_t(length)) != length) throw orxError(Message::FileSystemError);
    record.Load(std::move(payload));
    // Takes the first two bytes, so the caller reads on behind the tag. A payload too short for it
    // marks the record as damaged.
    tag = ModuleSection(record.Read<uint16_t>());
    bool isKnown = tag >= ModuleSection::ProcedureOffsets && tag <= ModuleSection::RecordOffsets;
    if (record.IsDamaged() || !isKnown) throw orxError(Message::FileSystemError);
    return true;
}
