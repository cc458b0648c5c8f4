#pragma once
#include "Notes.h"
#include "server/Player.h"

namespace year {

/// Notes what he has and where he stands, before he goes.
void remember(Life& life, server::Player& player);

/// What he had when he went, and hasn't when he comes back.
std::vector<std::string> losses(const Life& before, server::Player& player);

/// What has come twice since he was last looked at, or not at all though he had earned it. Counts the letters by their
/// templates.
std::vector<std::string> prizeFaults(Life& life, server::Player& player, std::map<std::string, int64_t>& letters);

}
