#pragma once
#include "save/save.pb.h"
#include <optional>
#include <string>

namespace server {

/// Reads a world of the time before the database: a file with the whole world followed by later changes, and two older
/// ones beside it. Nothing when none of them is complete.
std::optional<save::World> readOldWorld(const std::string& path);
/// Renames these files to FILE.old and so on.
void renameOldWorld(const std::string& path);

}
