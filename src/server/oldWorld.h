#pragma once
#include "save/save.pb.h"
#include <optional>
#include <string>

namespace server {

/// The world as it was kept before there was a database: a file that begins with the whole world, with what changed
/// behind it, and two older ones beside it. Nothing when no file is whole.
std::optional<save::World> readOldWorld(const std::string& path);
/// They stay, as FILE.old and so on.
void putOldWorldAside(const std::string& path);

}
