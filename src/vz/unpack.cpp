#include "vz/unpack.h"
#include <cstring>
#include <fstream>
#include <lz4.h>

namespace vz {

/// Width and height, then the pixels, packed.
Pixels unpack(const std::string& name)
{
    constexpr int LARGEST = 8192;
    std::ifstream file(name, std::ios::binary | std::ios::ate);
    std::string packed(file ? static_cast<size_t>(file.tellg()) : 0, '\0');
    file.seekg(0);
    file.read(packed.data(), static_cast<std::streamsize>(packed.size()));
    int32_t size[2]{};
    if (packed.size() > sizeof size)
        std::memcpy(size, packed.data(), sizeof size);
    if (size[0] <= 0 || size[1] <= 0 || size[0] > LARGEST || size[1] > LARGEST)
        return {};
    Pixels pixels{size[0], size[1], std::vector<uint8_t>(static_cast<size_t>(size[0]) * size[1] * 4)};
    int length =
        LZ4_decompress_safe(packed.data() + sizeof size, reinterpret_cast<char*>(pixels.data.data()),
                            static_cast<int>(packed.size() - sizeof size), static_cast<int>(pixels.data.size()));
    return length == static_cast<int>(pixels.data.size()) ? std::move(pixels) : Pixels();
}

}
