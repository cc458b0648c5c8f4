#include "vz/PageReader.h"
#include <cstring>
#include <fstream>
#include <lz4.h>
#ifdef __linux__
#include <sys/mman.h>
#endif

namespace vz {

namespace {

/// Fresh memory comes in small pages, each of which costs a fault when it is first touched. A page of pictures takes
/// thousands of them, so it asks for large ones where the system has any.
template<class Buffer>
void enlarge(Buffer& buffer, size_t bytes)
{
    buffer.reserve(bytes);
#ifdef MADV_HUGEPAGE
    constexpr uintptr_t SMALL_PAGE = 4096;
    auto start = reinterpret_cast<uintptr_t>(buffer.data()), from = (start + SMALL_PAGE - 1) & ~(SMALL_PAGE - 1);
    if (start + bytes > from + SMALL_PAGE)
        madvise(reinterpret_cast<void*>(from), start + bytes - from, MADV_HUGEPAGE); // only a hint
#endif
    buffer.resize(bytes);
}

/// Width and height, then the pixels, packed.
Pixels unpack(const std::string& name)
{
    constexpr int LARGEST = 8192;
    std::ifstream file(name, std::ios::binary | std::ios::ate);
    std::string packed;
    enlarge(packed, file ? static_cast<size_t>(file.tellg()) : 0);
    file.seekg(0);
    file.read(packed.data(), static_cast<std::streamsize>(packed.size()));
    int32_t size[2]{};
    if (packed.size() > sizeof size)
        std::memcpy(size, packed.data(), sizeof size);
    if (size[0] <= 0 || size[1] <= 0 || size[0] > LARGEST || size[1] > LARGEST)
        return {};
    Pixels pixels{size[0], size[1], {}};
    enlarge(pixels.data, static_cast<size_t>(size[0]) * size[1] * 4);
    int length =
        LZ4_decompress_safe(packed.data() + sizeof size, reinterpret_cast<char*>(pixels.data.data()),
                            static_cast<int>(packed.size() - sizeof size), static_cast<int>(pixels.data.size()));
    return length == static_cast<int>(pixels.data.size()) ? std::move(pixels) : Pixels();
}

std::string fileOf(int page)
{
    return Pictures::get().folder() + "/page_" + std::to_string(page);
}

}

PageReader& PageReader::get()
{
    static PageReader reader;
    return reader;
}

void PageReader::begin(bool hasWindow)
{
    hasWindow_ = hasWindow;
    expected_.clear();
    taken_.clear();
}

void PageReader::expect(int page)
{
    if (hasWindow_ && page >= 0 && page <= LAST && !taken_.contains(page) && !expected_.contains(page))
        expected_[page] = std::async(std::launch::async, unpack, fileOf(page));
}

Pixels PageReader::take(int page)
{
    taken_.insert(page);
    auto expected = expected_.extract(page);
    return expected ? expected.mapped().get() : unpack(fileOf(page));
}

}
