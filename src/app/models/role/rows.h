#pragma once
#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "table/equipment.pb.h"
#include "vz/Log.h"
#include "vz/ranges.h"

/// Whether items of this class can be used to upgrade heroes.
inline bool isHeroUpgradeItem(int64_t itemClass)
{
    constexpr int64_t CLASSES[] = {1, 2, 3, 4, 5, 9, 14, 21, 24, 100, 450};
    return vz::contains(CLASSES, itemClass);
}

/// Never null: an unknown artifact gets an empty row.
inline const table::ArtifactInfo* infoOfArtifact(int64_t entry)
{
    auto info = app.configUtils->getArtifactInfo(entry);
    if (!info)
        vz::logError("No artifact {} in the tables", entry);
    return info ? info : &table::ArtifactInfo::default_instance();
}

/// Clamps a level to the highest in the tables, so that loops over all levels end.
inline int64_t clampedLevel(int64_t level)
{
    int64_t most = app.configUtils->getPlayerMaxLevel();
    return most > 0 ? std::clamp<int64_t>(level, 0, most) : level;
}

/// The server's date as text, to compare days.
std::string today();
