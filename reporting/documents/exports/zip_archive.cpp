/*
 * Writes a ZIP archive straight to a stream, compressing files while their pieces come in.
 * BeginFile writes a header with empty sizes, Write adds packed bytes, and EndFile goes back to
 * fill in the header and notes the file in the directory, which Finish writes at the end. Files
 * can't overlap, because name, sizes and checksum are kept for one at a time.
 */
#include "reporting/documents/exports/zip_archive.h"

#include <algorithm>
#include <stdexcept>

#include "platform/checksum.h"
#include "reporting/documents/exports/little_endian.h"

namespace reporting {

namespace {

constexpr std::string_view fileMark = "PK\3\4";

}  // namespace

// What stands before a file and once more in the directory.
std::string ZipArchive::FieldsOf(std::string_view name) const {
    // The date has the day in its lowest five bits and the month above them, so this is January 1,
    // 1980, the first day the format knows.
    constexpr std::uint16_t version = 20, flags = 0, deflated = 8, noTime = 0, firstDay = 1 << 5 | 1;
    // These fields take 26 bytes whatever their values, so EndFile can overwrite those that
    // BeginFile wrote.
    std::string fields;
    for (std::uint16_t field : {version, flags, deflated, noTime, firstDay}) appendNumber(fields, field);
    // The checksum is kept inverted while it runs, from ~0 on, and is inverted back here.
    appendNumber(fields, ~checksum);
    for (std::uint64_t size : {packedSize, fileSize}) appendNumber(fields, static_cast<std::uint32_t>(size));
    appendNumber(fields, static_cast<std::uint16_t>(name.size()));
    appendNumber(fields, std::uint16_t{0});  // no more fields
    return fields;
}

void ZipArchive::BeginFile(std::string_view name) {
    fileName = name;
    fileStart = place;
    packedSize = fileSize = 0;
    checksum = ~0U;
    std::string head = std::string(fileMark) + FieldsOf(name) + fileName;
    output << head;
    place += head.size();
}

void ZipArchive::Write(std::string_view piece) {
    checksum = platform::crc32(checksum, piece.data(), piece.size());
    fileSize += piece.size();
    WritePacked(deflater.Add(piece));
}

void ZipArchive::WritePacked(const std::string& bytes) {
    output << bytes;
    packedSize += bytes.size();
    place += bytes.size();
}

// Sizes and checksum are known only now.
void ZipArchive::EndFile() {
    constexpr std::uint64_t mostBytes = 0xffffffff;
    WritePacked(deflater.Finish());
    // The fields have 32 bits for sizes and places, so this has to come before FieldsOf cuts the
    // numbers down.
    if (std::max(place, fileSize) > mostBytes) throw std::length_error("The file would be larger than 4 GB.");
    std::string fields = FieldsOf(fileName);
    // Places count from the beginning of the archive, which must therefore be the beginning of the
    // stream.
    output.seekp(static_cast<std::streamoff>(fileStart + fileMark.size()));
    output << fields;
    output.seekp(static_cast<std::streamoff>(place));
    // The mark contains a zero byte, hence the explicit length. The ten zeros are fields that stay
    // unused, such as the comment and the attributes.
    directory.append("PK\1\2\24\0", 6).append(fields).append(10, '\0');
    appendNumber(directory, static_cast<std::uint32_t>(fileStart));
    directory.append(fileName);
    count++;
}

void ZipArchive::Add(std::string_view name, std::string_view content) {
    BeginFile(name);
    Write(content);
    EndFile();
}

void ZipArchive::Finish() {
    std::string end("PK\5\6\0\0\0\0", 8);
    for (int copy = 0; copy < 2; copy++) appendNumber(end, count);
    appendNumber(end, static_cast<std::uint32_t>(directory.size()));
    // The directory hasn't been added to place, which is thus still where the directory starts.
    appendNumber(end, static_cast<std::uint32_t>(place));
    appendNumber(end, std::uint16_t{0});  // no comment
    output << directory << end;
}

}  // namespace reporting
