#pragma once
#include <cstdint>
#include <string>

namespace table {
class ArtifactInfo;
}

namespace heroes {

/// The attributes that an artifact of that level grants, in one line.
std::string attributeBonusesOf(const table::ArtifactInfo& info, int64_t level);
/// Opens a window with all steps of an artifact's refinement.
void openRefinementList(int64_t artifact);
/// Opens a window with the artifacts that no hero wears.
void openArtifactList();

}
