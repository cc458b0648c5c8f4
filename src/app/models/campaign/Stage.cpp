/*
 * Turns a row of either stage table into the common `Stage` and builds the texts that name it. The
 * constructors read chapters and monsters through `app.configUtils`, so the configuration must be
 * available before a stage is made.
 */
#include "app/models/campaign/Stage.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/models/campaign/LevelModel.h"
#include "table/monsters.pb.h"
#include "table/stages.pb.h"
#include <fmt/format.h>

Stage::Stage(const table::StageInfo& row)
    : entry(row.entry()), chapter(row.chapter()), idx(row.idx()), name(row.name()), description(row.description()),
      unlock_level(row.unlock_level()), before(row.last_stage()), relation(row.relation_stage()), energy(row.energy()),
      ability(row.ability()), maxcount(row.maxcount()), drops(row.visible_drops()), hero_icon(row.hero_icon()),
      story(row.cgstory_id())
{
    auto info = app.configUtils->getChapterInfo(chapter);
    // A row whose chapter is unknown gets kind 0, which is no `LevelModel::Kind`.
    kind = info ? info->catalog() : 0;
    // Zeros are empty slots and would otherwise count as waves.
    std::ranges::copy_if(row.group(), std::back_inserter(groups), [](int64_t group) { return group != 0; });
}

Stage::Stage(const table::DailyStageInfo& row)
    : entry(row.entry()), kind(LevelModel::Daily), chapter(row.chapter()), idx(row.idx()), name(row.name()),
      unlock_level(row.unlock_level()), before(row.pre_stage_need()),
      drops(row.invisible_drops()), // daily stages have no visible ones
      groups{row.npc_group()}
{
    // This table has no picture or power of its own, so both come from the monster group; either
    // stays 0 if it isn't found.
    auto [leader, group] = app.configUtils->getMaxClassNpcByGroupId(row.npc_group());
    hero_icon = leader ? leader->hero_entry() : 0;
    ability = group ? group->ability() : 0;
}

std::string Stage::place() const
{
    auto info = app.configUtils->getChapterInfo(chapter);
    // Chapter 3, stage 5 gives "3-5"; without a chapter the name has to do.
    return isDaily() || !info ? text(name) : fmt::format("{}-{}", info->idx(), idx);
}

std::string Stage::title() const
{
    auto daily = isDaily() ? app.configUtils->getDailyChapterInfo(chapter) : nullptr;
    return fmt::format("{} {}", daily ? text(daily->name()) : place(), text(name));
}
