#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <type_traits>

namespace vz {

/// Writes big-endian numbers into a packet.
class ByteWriter
{
public:
    /// Writes a number in as many bytes as its type has. Callers have to name the type, as in write<uint16_t>(5), so
    /// that the length is in sight.
    template<class Number>
    ByteWriter& write(std::type_identity_t<Number> number)
    {
        using Bits = std::make_unsigned_t<Number>;
        for (int shift = (sizeof(Number) - 1) * 8; shift >= 0; shift -= 8)
            bytes.push_back(static_cast<char>(static_cast<Bits>(number) >> shift & 0xff));
        return *this;
    }
    /// Writes bytes as they are, without their length.
    ByteWriter& write(std::string_view raw)
    {
        bytes.append(raw);
        return *this;
    }

    std::string bytes;
};

/// Reads them. Beyond the end everything is 0, and `isOver` is true.
class ByteReader
{
public:
    explicit ByteReader(std::string_view bytes) : bytes_(bytes) {}

    template<class Number>
    Number read()
    {
        std::make_unsigned_t<Number> bits = 0;
        if (bytes_.size() < sizeof(Number)) {
            isOver_ = true;
            bytes_ = {};
            return 0;
        }
        for (size_t i = 0; i < sizeof(Number); i++)
            bits = static_cast<decltype(bits)>(static_cast<uint64_t>(bits) << 8 | static_cast<uint8_t>(bytes_[i]));
        bytes_.remove_prefix(sizeof(Number));
        return static_cast<Number>(bits);
    }
    std::string_view rest() const { return bytes_; }
    bool isOver() const { return isOver_; }

private:
    std::string_view bytes_;
    bool isOver_ = false;
};

}
