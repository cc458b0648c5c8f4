#pragma once
#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "table/equipment.pb.h"
#include "vz/Log.h"
#include "vz/ranges.h"

/// Items of these classes may let a hero grow.
inline bool refreshesHeroes(int64_t itemClass)
{
    constexpr int64_t CLASSES[] = {1, 2, 3, 4, 5, 9, 14, 21, 24, 100, 450};
    return vz::contains(CLASSES, itemClass);
}

/// Never nothing: an artifact that the tables don't know has an empty row.
inline const table::ArtifactInfo* infoOfArtifact(int64_t entry)
{
    auto info = app.configUtils->getArtifactInfo(entry);
    if (!info)
        vz::logError("No artifact {} in the tables", entry);
    return info ? info : &table::ArtifactInfo::default_instance();
}

/// Nobody is higher than the tables go: whoever walks through all levels would never arrive.
inline int64_t possibleLevel(int64_t level)
{
    int64_t most = app.configUtils->getPlayerMaxLevel();
    return most > 0 ? std::clamp<int64_t>(level, 0, most) : level;
}

/// The day as a text: equal on the same day of the server's clock.
std::string today();
