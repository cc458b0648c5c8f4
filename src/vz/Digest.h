#pragma once
#include <optional>
#include <string>
#include <string_view>

namespace vz {

/// 32 lower-case hexadecimal digits.
std::string md5(std::string_view bytes);

/// 32 such digits that nobody can guess.
std::string newSecret();

std::string toBase64(std::string_view bytes);
/// Nothing for what isn't Base64; line breaks are allowed, the padding may be missing.
std::optional<std::string> fromBase64(std::string_view text);

}
