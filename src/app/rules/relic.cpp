#include "app/rules/relic.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/rules/costs.h"
#include "message/login.pb.h"
#include "table/equipment.pb.h"
#include <algorithm>

int64_t investedExperience(const msg::ArtifactRecord& artifact, const table::ArtifactInfo& info)
{
    int64_t sum = artifact.exp();
    for (auto& level : tables().getTable<table::ArtifactLevelup>())
        if (level.level() <= artifact.level())
            sum += artifactStepExp(level, info.quality());
    return sum;
}

ArtifactLevel levelAfter(const msg::ArtifactRecord& artifact, const table::ArtifactInfo& info, int64_t experience,
                         int64_t playerLevel)
{
    auto levels = tables().getTable<table::ArtifactLevelup>();
    int64_t highest = std::min<int64_t>(tables().getArtifactLimitedLevel(playerLevel), std::ssize(levels));
    ArtifactLevel reached{artifact.level(), artifact.exp() + experience};
    while (reached.level < highest) {
        auto& nextLevel = levels[static_cast<size_t>(reached.level)]; // the first row is for level 1
        int64_t cost = artifactStepExp(nextLevel, info.quality());
        if (reached.exp < cost)
            break;
        reached.exp -= cost;
        reached.level++;
    }
    return reached;
}

const table::ArtifactInfo* resultOfMerging(const table::ArtifactInfo& relic)
{
    // Materials have no `catalog`, and can't be merged.
    for (auto& other : tables().getTable<table::ArtifactInfo>())
        if (relic.catalog() && other.catalog() == relic.catalog() && other.quality() == relic.quality() + 1)
            return &other;
    return nullptr;
}

bool isUntrained(const msg::ArtifactRecord& artifact)
{
    return !artifact.level() && !artifact.exp() && !artifact.refine_level() && !artifact.refine_part() &&
           std::ranges::all_of(artifact.gemstone(), [](int64_t gem) { return gem == 0; });
}

bool canFuse(const msg::ArtifactRecord& relic)
{
    return !relic.hero_entry() && isUntrained(relic);
}
