#pragma once
#include <optional>
#include <string_view>

namespace vz {

/// Those that players and servers send. What opens others isn't asked: it has more ways to go wrong.
enum class PictureKind { Png, Jpeg, Webp };

/// By its first bytes, without unpacking it. None for what is no picture, or has more pixels a side than anybody shows:
/// a few bytes may stand for gigabytes.
std::optional<PictureKind> kindOfPicture(std::string_view bytes);

}
