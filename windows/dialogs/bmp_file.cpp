/*
 * Loads a BMP picture only if its header and length agree. readBmpFile opens the file, lets
 * isWhole check it and then has Qt decode it; a failure in any of these steps gives a null image.
 */
#include "windows/dialogs/bmp_file.h"

#include <QFile>
#include <QImageReader>
#include <QtEndian>
#include <array>
#include <cstdlib>

#include "platform/files.h"

// Compares the length with the header, as Qt loads truncated files without an error.
static bool isWhole(QFile& file) {
    std::array<char, 54> header{};
    // peek leaves the position at the start, where the image reader has to begin.
    const qint64 length = file.peek(header.data(), header.size());
    if (length < 26 || header[0] != 'B' || header[1] != 'M') return false;
    const auto number = [&](int offset) { return qint64{qFromLittleEndian<qint32>(header.data() + offset)}; };
    const auto shortNumber = [&](int offset) {
        return qint64{qFromLittleEndian<quint16>(header.data() + offset)};
    };
    if (number(2) > file.size()) return false;

    // The old header has 12 bytes and 16-bit sides, so 26 bytes are enough for it; others need all
    // 54.
    const bool isOld = number(14) == 12;
    if (!isOld && length < 54) return false;
    const qint64 width = isOld ? shortNumber(18) : number(18);
    const qint64 height = isOld ? shortNumber(20) : std::abs(number(22));
    const qint64 bits = shortNumber(isOld ? 24 : 28);
    const qint64 compression = isOld ? 0 : number(30);
    constexpr qint64 largestSide = 0xffff;
    if (width < 1 || width > largestSide || height > largestSide) return false;
    const bool isPacked = compression == 1 || compression == 2;
    // Rows are padded to 4 bytes: 10 pixels of 24 bits take (240 + 31) / 32 * 4 = 32 bytes.
    // Run-length packed rows have no fixed size, so this sum can't be checked for them.
    return isPacked || number(10) + (width * bits + 31) / 32 * 4 * height <= file.size();
}

QImage readBmpFile(const QString& path) {
    QFile file;
    const int handle = platform::openFile(path.toStdString(), platform::FileAccess::read);
    if (handle < 0 || !file.open(handle, QIODevice::ReadOnly, QFile::AutoCloseHandle) || !isWhole(file))
        return {};
    QImageReader reader(&file, "bmp");
    reader.setAutoDetectImageFormat(false);
    return reader.read();
}
