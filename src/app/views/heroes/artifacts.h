#pragma once
#include <cstdint>
#include <string>

namespace table {
class ArtifactInfo;
}

namespace heroes {

/// What an artifact gives its hero at that level, in one line.
std::string grantsOf(const table::ArtifactInfo& info, int64_t level);
/// A window with every step of an artifact's refinement.
void listRefinements(int64_t artifact);
/// A window with all that the player has.
void listArtifacts();

}
