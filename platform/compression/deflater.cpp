#include "platform/compression/deflater.h"

#include <zlib.h>

#include <algorithm>
#include <new>

namespace platform {

Deflater::Deflater() : stream(std::make_unique<z_stream>()) {
    constexpr int withoutHead = -MAX_WBITS, usualMemory = 8;
    int result =
        deflateInit2(stream.get(), Z_BEST_SPEED, Z_DEFLATED, withoutHead, usualMemory, Z_DEFAULT_STRATEGY);
    if (result != Z_OK) throw std::bad_alloc();
}

Deflater::~Deflater() {
    deflateEnd(stream.get());
}

std::string Deflater::Add(std::string_view bytes) {
    constexpr std::size_t most = 1 << 30;  // that zlib's numbers have room for
    std::string packed;
    for (; !bytes.empty(); bytes.remove_prefix(std::min(most, bytes.size())))
        packed += Pack(bytes.substr(0, most), Z_NO_FLUSH);
    return packed;
}

std::string Deflater::Finish() {
    std::string packed = Pack("", Z_FINISH);
    deflateReset(stream.get());
    return packed;
}

std::string Deflater::Pack(std::string_view bytes, int flush) {
    std::string packed;
    Bytef block[1 << 14];
    stream->next_in = reinterpret_cast<Bytef*>(const_cast<char*>(bytes.data()));
    stream->avail_in = static_cast<uInt>(bytes.size());
    do {
        stream->next_out = block;
        stream->avail_out = sizeof block;
        deflate(stream.get(), flush);
        packed.append(reinterpret_cast<char*>(block), sizeof block - stream->avail_out);
    } while (stream->avail_out == 0);
    return packed;
}

}  // namespace platform
