#include "core/modules/module_file.h"

#include <array>

#include "core/errors/error.h"
#include "core/files/fs_file.h"

orxModuleFile::orxModuleFile(orxInstance& instance, const char* path)
    : file(OrxFSOpenFile(&instance, path, 0)) {
    if (!file) throw orxError(Message::FileSystemError);
    try {
        CheckHeader();
    } catch (const orxError&) {
        file->Close();
        throw;
    }
}

orxModuleFile::~orxModuleFile() {
    file->Close();
}

// Older versions and the other byte order would need converters, which nobody has.
void orxModuleFile::CheckHeader() {
    int32_t end = file->Seek(0, 2);
    if (end < 0) throw orxError(Message::FileSystemError);
    size = uint32_t(end);
    Seek(0);
    std::array<uint8_t, orxModuleHeaderSize> header{};
    if (ReadBytes(header.data(), orxModuleHeaderSize) != orxModuleHeaderSize)
        throw orxError(Message::FileSystemError);
    bool isKnown = orxRead<uint16_t>(&header[0]) == 0 && orxRead<uint16_t>(&header[2]) == orxModuleVersion &&
                   orxRead<uint32_t>(&header[4]) == orxModuleMagic &&
                   orxRead<uint16_t>(&header[8]) == orxModuleSubVersion;
    if (!isKnown) throw orxError(Message::BadModuleFormat);
}

void orxModuleFile::Seek(uint32_t offset) {
    if (file->Seek(int32_t(offset), 0) != int32_t(offset)) throw orxError(Message::FileSystemError);
}

uint16_t orxModuleFile::ReadBytes(void* buffer, uint16_t count) {
    uint16_t got = file->Read(buffer, count);
    if (file->Failed()) throw orxError(Message::FileSystemError);
    return got;
}

bool orxModuleFile::Read(orxRecordBuffer& record, orxModuleSection& tag) {
    std::array<uint8_t, orxRecordFrameSize> frame{};
    uint16_t got = ReadBytes(frame.data(), orxRecordFrameSize);
    if (got == 0) return false;
    uint32_t length = orxRead<uint32_t>(&frame[2]);
    if (got != orxRecordFrameSize || length > orxLongestPayload) throw orxError(Message::FileSystemError);
    std::vector<uint8_t> payload(length);
    if (ReadBytes(payload.data(), uint16_t(length)) != length) throw orxError(Message::FileSystemError);
    record.Load(std::move(payload));
    tag = orxModuleSection(record.Read<uint16_t>());
    bool isKnown = tag >= orxModuleSection::ProcedureOffsets && tag <= orxModuleSection::RecordOffsets;
    if (record.IsDamaged() || !isKnown) throw orxError(Message::FileSystemError);
    return true;
}
