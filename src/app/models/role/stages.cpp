#include "app/models/RoleModel.h"
#include "app/models/campaign/LevelModel.h"
#include "app/models/role/RoleState.h"
#include "app/models/role/fields.h"
#include "app/models/role/rows.h"
#include "app/rules/protocol.h"
#include "table/stages.pb.h"

namespace {

int64_t chapterOf(int64_t dailyStage)
{
    auto row = app.configUtils->getDailyStageInfoByEntry(dailyStage);
    return row ? row->chapter() : 0;
}

}

void RoleModel::applyStages(const msg::QueryMyselfStageRes& snapshot)
{
    for (auto& chapter : snapshot.chapters())
        state_.chapters[chapter.entry()] = chapter;
    for (auto& stage : snapshot.stages())
        state_.stages[stage.entry()] = stage;
    for (auto& chapter : snapshot.daily_chapter())
        state_.dailyChapters[chapter.entry()] = chapter;
    for (auto& stage : snapshot.daily_stage())
        state_.dailyStages[chapterOf(stage.entry())][stage.entry()] = stage;
}

void RoleModel::stageChanged(const Delta& delta)
{
    auto& stage = state_.stages[delta.refer()];
    bool wasPassed = stage.star() > 0;
    stage.set_entry(delta.refer());
    using Stage = msg::StageRecord;
    constexpr void (Stage::*SETTERS[])(int64_t) = {&Stage::set_star, &Stage::set_reset_cnt, &Stage::set_rest_cnt};
    copyFields(delta, stage, SETTERS);
    if (!wasPassed && stage.star() > 0 && state_.isInitSuccess)
        app.events.dispatch(ROLE_MODEL_NEW_STAGE_PASS, delta.refer());
}

/// Takes over a chapter's stars. The boxes for them aren't in the change: those of a new chapter are all unopened.
void RoleModel::chapterChanged(const Delta& delta)
{
    constexpr int BOXES = 3;
    auto& chapter = state_.chapters[delta.refer()];
    chapter.set_entry(delta.refer());
    while (chapter.award_size() < BOXES)
        chapter.add_award(false);
    constexpr void (msg::ChapterRecord::*SETTERS[])(int64_t) = {&msg::ChapterRecord::set_stars};
    copyFields(delta, chapter, SETTERS);
}

/// Takes over the flag that the server has set for a daily stage. It is only kept: no screen uses it.
void RoleModel::dailyStageChanged(const Delta& delta)
{
    constexpr int FLAG = proto::DAILY_STAGE_FLAG_SET; // its place among the values, not a value
    if (delta.data_size() <= FLAG)
        return vz::logError("A change of daily stage {} without its flag", delta.refer());
    auto& stage = state_.dailyStages[chapterOf(delta.refer())][delta.refer()];
    stage.set_entry(delta.refer());
    stage.set_flag(delta.data(FLAG));
}

/// Notes that the player has opened a box of a chapter. `box` counts from 1.
void RoleModel::updateChapterInfo(int64_t entry, int box)
{
    auto& chapter = state_.chapters[entry];
    chapter.set_entry(entry);
    while (chapter.award_size() < box)
        chapter.add_award(false);
    chapter.set_award(box - 1, true);
}

void RoleModel::updateAfterGainBox(int64_t stage)
{
    if (auto found = state_.stages.find(stage); found != state_.stages.end())
        found->second.set_cnt(1); // the stage's box has been opened
}

void RoleModel::updateDailyChapterInfo(int64_t entry, int64_t challenges, int64_t bought)
{
    auto& chapter = state_.dailyChapters[entry];
    chapter.set_entry(entry);
    chapter.set_challenge_cnt(challenges);
    chapter.set_buy_cnt(bought);
}

/// Counts a win on a daily stage. The first one doesn't use up a challenge.
void RoleModel::updateDailyStageInfo(int64_t entry)
{
    auto& stages = state_.dailyStages[chapterOf(entry)];
    auto [stage, isFirst] = stages.try_emplace(entry);
    stage->second.set_entry(entry);
    auto chapter = state_.dailyChapters.find(chapterOf(entry));
    if (!isFirst && chapter != state_.dailyChapters.end())
        chapter->second.set_challenge_cnt(std::max<int64_t>(chapter->second.challenge_cnt() - 1, 0));
}

bool RoleBase::getStageStatusByEntry(int64_t stage, int64_t eliteStage) const
{
    int64_t required = stage ? stage : eliteStage;
    if (required == 0)
        return true;
    auto found = state_.stages.find(required);
    return found != state_.stages.end() && found->second.star() > 0;
}

/// Whether a daily chapter is open today that has a challenge left and a stage for the player's level.
bool RoleModel::getDailyCanPlay() const
{
    return std::ranges::any_of(state_.dailyChapters, [&](auto& each) {
        auto& [entry, chapter] = each;
        auto row = app.configUtils->getDailyChapterInfo(entry);
        if (!row || chapter.challenge_cnt() <= 0 || !LevelModel::isChapterOpen(entry))
            return false;
        auto won = state_.dailyStages.find(entry);
        bool hasWonOne = won != state_.dailyStages.end() && !won->second.empty();
        if (hasWonOne) // so his level suffices
            return true;
        constexpr int64_t NO_STAGE_BEFORE = 0;
        auto first = app.configUtils->getDailyStageInfoByLastEntry(entry, NO_STAGE_BEFORE);
        return first && first->unlock_level() <= getRoleLevel();
    });
}
