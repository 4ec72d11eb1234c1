#pragma once

#include <memory>
#include <string>
#include <string_view>

struct z_stream_s;

namespace platform {

// Compresses bytes in the way of zip archives, piece by piece.
class Deflater {
public:
    Deflater();
    ~Deflater();
    Deflater(const Deflater&) = delete;

    std::string Add(std::string_view bytes);  // gives what is ready, which may be nothing
    std::string Finish();                     // gives the rest; what comes then is packed by itself

private:
    std::string Pack(std::string_view bytes, int flush);

    std::unique_ptr<z_stream_s> stream;
};

}  // namespace platform
