#include "vz/pictureKind.h"
#include "vz/Bytes.h"

namespace vz {

namespace {

struct Sides
{
    uint32_t w = 0, h = 0;
};

Sides sidesOfPng(std::string_view bytes)
{
    ByteReader header(bytes.substr(16)); // behind the signature, and the length and name of the first chunk
    auto w = header.read<uint32_t>();
    return {w, header.read<uint32_t>()};
}

/// Finds the size in a JPEG file. The file is a row of parts, each with a marker and its length. The first part that
/// begins a frame has the size.
Sides sidesOfJpeg(std::string_view bytes)
{
    // Markers, by their names in the standard. Those from SOF0 to below RST0 begin a frame, except for three.
    constexpr uint8_t PREFIX = 0xff, SOF0 = 0xc0, DHT = 0xc4, JPG = 0xc8, DAC = 0xcc, RST0 = 0xd0, SOS = 0xda;
    for (ByteReader parts(bytes.substr(2)); parts.read<uint8_t>() == PREFIX;) {
        uint8_t marker = PREFIX;
        while (marker == PREFIX) // there may be several before a marker
            marker = parts.read<uint8_t>();
        size_t length = parts.read<uint16_t>();       // with its own two bytes
        bool isDamaged = marker < SOF0 || length < 2; // no part has a lower marker
        bool isHeaderOver = marker >= RST0 && marker <= SOS;
        if (isDamaged || isHeaderOver)
            return {};
        bool beginsFrame = marker < RST0 && marker != DHT && marker != JPG && marker != DAC;
        if (beginsFrame) {
            parts.read<uint8_t>(); // bits of a colour
            auto h = parts.read<uint16_t>();
            return {parts.read<uint16_t>(), h};
        }
        parts = ByteReader(parts.rest().substr(std::min(length - 2, parts.rest().size())));
    }
    return {};
}

/// Reads the size of a WebP file: lossy, lossless or extended.
Sides sidesOfWebp(std::string_view bytes)
{
    constexpr uint32_t SIDE = 0x3fff; // bits of a side
    auto number = [bytes](size_t from, size_t count) {
        uint32_t number = 0;
        for (size_t i = from + count; i-- > from;)
            number = number << 8 | static_cast<uint8_t>(bytes[i]);
        return number;
    };
    auto kind = bytes.substr(12, 4); // each has its sides at another place
    if (kind == "VP8 ")
        return {number(26, 2) & SIDE, number(28, 2) & SIDE};
    // The newer two store each side less one.
    if (kind == "VP8L")
        return {(number(21, 4) & SIDE) + 1, (number(21, 4) >> 14 & SIDE) + 1};
    if (kind == "VP8X")
        return {number(24, 3) + 1, number(27, 3) + 1};
    return {};
}

}

std::optional<PictureKind> kindOfPicture(std::string_view bytes)
{
    constexpr size_t SMALLEST = 30;    // bytes
    constexpr uint32_t MAXIMUM = 4096; // pixels a side. Beyond it, a few bytes could claim gigabytes of memory
    if (bytes.size() < SMALLEST)
        return {};
    auto ifPlausible = [](PictureKind kind, Sides sides) {
        bool isPlausible = sides.w > 0 && sides.h > 0 && sides.w <= MAXIMUM && sides.h <= MAXIMUM;
        return isPlausible ? std::optional(kind) : std::nullopt;
    };
    if (bytes.starts_with("\x89PNG\r\n\x1a\n") && bytes.substr(12, 4) == "IHDR")
        return ifPlausible(PictureKind::Png, sidesOfPng(bytes));
    if (bytes.starts_with("\xff\xd8"))
        return ifPlausible(PictureKind::Jpeg, sidesOfJpeg(bytes));
    if (bytes.starts_with("RIFF") && bytes.substr(8, 4) == "WEBP")
        return ifPlausible(PictureKind::Webp, sidesOfWebp(bytes));
    return {};
}

}
