#include "vz/Digest.h"
#include <algorithm>
#include <fmt/format.h>
#include <openssl/evp.h>
#include <openssl/rand.h>
#include <span>
#include <stdexcept>

namespace vz {

constexpr std::string_view BASE64 = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

static std::string hex(std::span<const unsigned char> bytes)
{
    std::string text;
    for (auto byte : bytes)
        text += fmt::format("{:02x}", byte);
    return text;
}

std::string md5(std::string_view bytes)
{
    std::array<unsigned char, EVP_MAX_MD_SIZE> digest;
    unsigned size = 0;
    EVP_Digest(bytes.data(), bytes.size(), digest.data(), &size, EVP_md5(), nullptr);
    return hex({digest.data(), size});
}

std::string newSecret()
{
    std::array<unsigned char, 16> bytes;
    if (RAND_bytes(bytes.data(), static_cast<int>(bytes.size())) != 1)
        throw std::runtime_error("the system has no random numbers");
    return hex(bytes);
}

std::string toBase64(std::string_view bytes)
{
    std::string text;
    for (size_t i = 0; i < bytes.size(); i += 3) { // three bytes become four digits
        uint32_t group = 0;
        for (size_t k = 0; k < 3; k++)
            group = group << 8 | (i + k < bytes.size() ? static_cast<uint8_t>(bytes[i + k]) : 0);
        size_t digits = std::min<size_t>(3, bytes.size() - i) + 1; // one more than the group has bytes
        for (size_t k = 0; k < 4; k++)
            text += k < digits ? BASE64[group >> (18 - 6 * k) & 63] : '=';
    }
    return text;
}

std::optional<std::string> fromBase64(std::string_view text)
{
    std::string bytes;
    uint32_t bits = 0; // read so far, six for each digit
    int waiting = 0;   // how many of them aren't in a byte yet
    size_t digits = 0;
    size_t padding = 0;
    for (char letter : text) {
        if (letter == '\n' || letter == '\r')
            continue;
        if (letter == '=') {
            padding++;
            continue;
        }
        size_t value = BASE64.find(letter);
        if (value == std::string_view::npos || padding > 0)
            return {};
        digits++;
        bits = bits << 6 | static_cast<uint32_t>(value);
        waiting += 6;
        if (waiting >= 8) {
            waiting -= 8;
            bytes += static_cast<char>(bits >> waiting);
        }
    }
    // A single digit at the end makes no byte, and padding has to complete the last four.
    if (digits % 4 == 1 || (padding > 0 && (digits + padding) % 4 != 0))
        return {};
    return bytes;
}

}
