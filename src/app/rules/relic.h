#pragma once
#include <cstdint>

namespace msg {
class ArtifactRecord;
}
namespace table {
class ArtifactInfo;
}

/// All the experience that has been put into one.
int64_t learnedBy(const msg::ArtifactRecord& artifact, const table::ArtifactInfo& info);
/// What two relics of one age melt into: the same thing, an age better. None when it has no such age.
const table::ArtifactInfo* nextAge(const table::ArtifactInfo& relic);
/// Only what nobody wears or has put any work into can be melted.
bool canMelt(const msg::ArtifactRecord& relic);
