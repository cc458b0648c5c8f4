#pragma once
#include <optional>
#include <string>
#include <string_view>

namespace vz {

/// 32 lower-case hexadecimal digits.
std::string md5(std::string_view bytes);

/// 32 random hexadecimal digits from a secure source.
std::string newSecret();

std::string toBase64(std::string_view bytes);
/// Empty for invalid Base64. Line breaks are allowed, and the padding may be missing.
std::optional<std::string> fromBase64(std::string_view text);

}
