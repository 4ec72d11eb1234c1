#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace mavik {

// Puts files into one, as they are. Whoever reads zip archives can read them.
class ZipArchive {
public:
    void Add(std::string_view name, std::string_view content);
    std::string Finish();  // gives the whole archive

private:
    std::string bytes, directory;
    std::uint16_t count = 0;
};

}  // namespace mavik
