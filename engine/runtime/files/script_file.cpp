#include "runtime/files/script_file.h"

#include <algorithm>

#include "core/errors/error.h"

using platform::FileAccess;
using platform::FileCreation;

// Tries what was asked for, or everything from the most useful access on.
std::errc orxScriptFile::Open(const std::string& path, Opening opening) {
    enum { anyAccess, readAccess, writeAccess, bothAccess };
    enum { lockRead = 2, lockWrite = 3, lockBoth = 4 };
    constexpr int usualRecordLength = 512;
    mode = opening.mode;
    if (mode != orxFileMode::Binary)
        recordLength = static_cast<uint16_t>(opening.recordLength ? opening.recordLength : usualRecordLength);
    platform::SharedFile::Sharing sharing{opening.lock != lockRead && opening.lock != lockBoth,
                                          opening.lock != lockWrite && opening.lock != lockBoth};
    std::errc error{};
    for (int tried : {bothAccess, writeAccess, readAccess}) {
        if (opening.access != anyAccess && opening.access != tried) continue;
        access = tried == readAccess    ? FileAccess::read
                 : tried == writeAccess ? FileAccess::write
                                        : FileAccess::readWrite;
        FileCreation creation = tried == readAccess           ? FileCreation::never
                                : mode == orxFileMode::Output ? FileCreation::alwaysEmpty
                                                              : FileCreation::whenMissing;
        error = file.open(path, access, sharing, creation);
        if (error == std::errc{}) break;
    }
    if (error == std::errc{} && mode == orxFileMode::Random) record.resize(recordLength);
    if (error == std::errc{} && mode == orxFileMode::Append) position = file.size();
    return error;
}

void orxScriptFile::Write(const void* bytes, std::size_t count) {
    platform::SharedFile::Transfer written = file.write(position, bytes, count);
    if (written.error == std::errc::permission_denied) throw orxError(70);
    if (written.count < count) throw orxError(61);
    position += static_cast<int64_t>(count);
}

std::size_t orxScriptFile::Read(void* buffer, std::size_t count) {
    std::size_t done = ReadAt(position, buffer, count);
    position += static_cast<int64_t>(done);
    return done;
}

std::size_t orxScriptFile::ReadAt(int64_t offset, void* buffer, std::size_t count) const {
    platform::SharedFile::Transfer read = file.read(offset, buffer, count);
    if (read.error == std::errc::permission_denied) throw orxError(70);
    if (read.error != std::errc{}) throw orxError(71);
    return read.count;
}

bool orxScriptFile::IsAtEnd() const {
    if (position >= file.size()) return true;
    char next = 0;
    return mode == orxFileMode::Input && ReadAt(position, &next, 1) == 1 && next == orxEndOfText;
}

// ---- Records

void orxScriptFile::DropRecord(int16_t error) {
    hasRecord = false;
    throw orxError(error);
}

void orxScriptFile::CheckAccess(FileAccess forbidden) {
    bool worksInPlace = mode == orxFileMode::Binary || mode == orxFileMode::Random;
    if (!worksInPlace || access == forbidden) DropRecord(54);
}

// The next bytes of the record.
uint8_t* orxScriptFile::RecordPart(std::size_t count) {
    if (count > recordLength - recordPosition) DropRecord(59);
    uint8_t* part = record.data() + recordPosition;
    recordPosition += count;
    return part;
}

void orxScriptFile::GetBytes(void* to, std::size_t count) {
    CheckAccess(FileAccess::write);
    auto* bytes = static_cast<uint8_t*>(to);
    auto readWithZeros = [this](uint8_t* buffer, std::size_t size) {
        std::size_t done = Read(buffer, size);
        std::fill_n(buffer + done, size - done, uint8_t{0});
    };
    if (mode == orxFileMode::Binary) return readWithZeros(bytes, count);
    if (!hasRecord) {
        readWithZeros(record.data(), recordLength);
        hasRecord = true;
        recordPosition = 0;
    }
    std::copy_n(RecordPart(count), count, bytes);
}

void orxScriptFile::PutBytes(const void* from, std::size_t count) {
    CheckAccess(FileAccess::read);
    if (mode == orxFileMode::Binary) return Write(from, count);
    if (!hasRecord) recordPosition = 0;
    hasRecord = true;
    std::copy_n(static_cast<const uint8_t*>(from), count, RecordPart(count));
}

void orxScriptFile::EndPut() {
    if (mode == orxFileMode::Random) Write(record.data(), recordLength);
    hasRecord = false;
}
