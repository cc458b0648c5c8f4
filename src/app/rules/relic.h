#pragma once
#include <cstdint>

namespace msg {
class ArtifactRecord;
}
namespace table {
class ArtifactInfo;
}

int64_t investedExperience(const msg::ArtifactRecord& artifact, const table::ArtifactInfo& info);
struct ArtifactLevel
{
    int64_t level;
    int64_t exp; // towards the next one
};
/// The level of an artifact after adding experience, as far as the player's level allows.
ArtifactLevel levelAfter(const msg::ArtifactRecord& artifact, const table::ArtifactInfo& info, int64_t experience,
                         int64_t playerLevel);
/// What two relics of the same quality become when they are merged: the first of them, exactly one quality better. Null
/// when there is none.
const table::ArtifactInfo* resultOfMerging(const table::ArtifactInfo& relic);
/// Whether an artifact was never improved.
bool isUntrained(const msg::ArtifactRecord& artifact);
/// Whether a relic can be merged: no hero wears it, and it was never improved.
bool canFuse(const msg::ArtifactRecord& relic);
