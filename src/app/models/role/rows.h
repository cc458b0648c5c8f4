#pragma once
#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "app/manager/constants/items.h"
#include "table/equipment.pb.h"
#include "vz/Log.h"
#include "vz/ranges.h"

/// Whether items of this class, such as soul stones or gold, can be used to upgrade heroes.
inline bool isHeroUpgradeItem(int64_t itemClass)
{
    constexpr int64_t CLASSES[] = {GHOST_ITEM, EXP_ITEM,          EVOLUTION_ITEM,     UNIVERSAL,
                                   STAR_ITEM,  ITEM_AWAKEN_CLASS, ITEM_CLASS_RESOURCE};
    constexpr int64_t RESERVED_CLASSES[] = {9, 14, 24, 450}; // for further such items; there are none yet
    return vz::contains(CLASSES, itemClass) || vz::contains(RESERVED_CLASSES, itemClass);
}

/// Never null: an unknown artifact gets an empty row.
inline const table::ArtifactInfo* infoOfArtifact(int64_t entry)
{
    auto info = app.configUtils->getArtifactInfo(entry);
    if (!info)
        vz::logError("No artifact {} in the tables", entry);
    return info ? info : &table::ArtifactInfo::default_instance();
}

/// Replaces an impossible level, which only a faulty message can have, by the nearest possible one. Otherwise a loop
/// over the levels that the player has gained could run for years.
inline int64_t clampedLevel(int64_t level)
{
    return std::clamp<int64_t>(level, 0, app.configUtils->getPlayerMaxLevel());
}

/// The server's date as text, to compare days.
std::string today();
