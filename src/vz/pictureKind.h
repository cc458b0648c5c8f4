#pragma once
#include <optional>
#include <string_view>

namespace vz {

/// The formats that players and servers send. Other decoders are never called: each one is a further risk with files
/// from strangers.
enum class PictureKind { Png, Jpeg, Webp };

/// Recognises the format by the first bytes, without decoding. Empty for other formats and for pictures of more than
/// 4096 pixels a side: a few bytes could claim gigabytes.
std::optional<PictureKind> kindOfPicture(std::string_view bytes);

}
