#include "platform/compression/zip_archive.h"

#include <minizip/zip.h>

#include <cerrno>
#include <stdexcept>
#include <system_error>
#include <utility>

namespace platform {

namespace {

void check(int result) {
    if (result != ZIP_OK) throw std::system_error(errno, std::generic_category());
}

}  // namespace

ZipArchive::ZipArchive(const std::string& path) : archive(zipOpen64(path.c_str(), APPEND_STATUS_CREATE)) {
    if (!archive) check(ZIP_ERRNO);
}

ZipArchive::~ZipArchive() {
    if (archive) zipClose(archive, nullptr);
}

void ZipArchive::BeginFile(const char* name) {
    zip_fileinfo info{};
    info.tmz_date.tm_mday = 1;
    info.tmz_date.tm_year = 1980;
    check(
        zipOpenNewFileInZip(archive, name, &info, nullptr, 0, nullptr, 0, nullptr, Z_DEFLATED, Z_BEST_SPEED));
}

void ZipArchive::Write(std::string_view piece) {
    size += piece.size();
    if (size > UINT32_MAX) throw std::length_error("The file would be larger than 4 GB.");
    check(zipWriteInFileInZip(archive, piece.data(), static_cast<unsigned>(piece.size())));
}

void ZipArchive::Finish() {
    check(zipClose(std::exchange(archive, nullptr), nullptr));
}

}  // namespace platform
