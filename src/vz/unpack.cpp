#include "vz/unpack.h"
#include <atomic>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <lz4hc.h>

namespace vz {

// The file has width and height, then the pixels, compressed with LZ4.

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

bool pack(const Pixels& pixels, const std::string& name, int effort)
{
    auto source = reinterpret_cast<const char*>(pixels.data.data());
    int size = static_cast<int>(pixels.data.size()), most = LZ4_compressBound(size);
    std::string packed(static_cast<size_t>(most), '\0');
    int length = effort > 0 ? LZ4_compress_HC(source, packed.data(), size, most, effort)
                            : LZ4_compress_default(source, packed.data(), size, most);
    static std::atomic<int> calls = 0; // two threads may write the same page at a time, so each call has a new file
    auto fresh = name + ".new" + std::to_string(calls++);
    std::ofstream file(fresh, std::ios::binary);
    int32_t head[]{pixels.w, pixels.h};
    file.write(reinterpret_cast<const char*>(head), sizeof head);
    file.write(packed.data(), length);
    file.close();
    std::error_code error;
    if (file)
        std::filesystem::rename(fresh, name, error);
    bool isWritten = file && !error;
    if (!isWritten)
        std::filesystem::remove(fresh, error);
    return isWritten;
}

}
