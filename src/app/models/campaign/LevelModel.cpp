/*
 * Answers questions about stages by joining configuration rows with the player's progress in
 * `app.roleModel`, and exchanges the campaign's requests and replies with the server. Rows of the
 * campaign table and of the daily table both become a `Stage`, so locks, limits and sweeps can
 * branch on `isDaily()`. A challenge reply goes out as an event first and opens the fight here
 * only if no listener stops it; daily replies are recast to take the same path. Replies that
 * change daily counters or star boxes update `app.roleModel` before their event, so listeners read
 * the new state. The counters of daily challenges depend on `curChapterEntry`.
 */
#include "app/models/campaign/LevelModel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/notices.h"
#include "app/manager/constants/stores.h"
#include "app/manager/events/campaign.h"
#include "app/manager/events/fight.h"
#include "app/manager/screens/battle.h"
#include "app/manager/screens/campaign.h"
#include "app/models/RoleModel.h"
#include "app/models/battle/Fights.h"
#include "app/rules/stars.h"
#include "app/rules/vip.h"
#include "message/login.pb.h"
#include "table/items.pb.h"
#include "table/stages.pb.h"
#include "vz/Json.h"
#include "vz/Storage.h"
#include "vz/ranges.h"

namespace {

constexpr int64_t TEXT_NEW_CHAPTER = 1364;

/// The key under which the device stores the last chapter that was announced.
std::string announcedChapterKey(int64_t kind)
{
    // The role and district keep the marks of several characters on one device apart. Any kind but
    // `Elite` gets the normal key, so storing a mark for another kind would overwrite the normal
    // one.
    return (kind == LevelModel::Elite ? "elitNewChapterTipIndex" : "norNewChapterTipIndex") +
           app.roleModel->getRoleIDAndDistrict();
}

// The result points into the player's state, so look it up again after an update instead of
// keeping it. Null means that the stage has no record.
const msg::StageRecord* recordOf(int64_t stage)
{
    auto& stages = app.roleModel->getStages();
    auto found = stages.find(stage);
    return found == stages.end() ? nullptr : &found->second;
}

// Looked up by chapter, not by stage: the stages of a daily chapter share one count of challenges.
const msg::DailyChapterRecord* dailyRecordOf(int64_t chapter)
{
    auto& chapters = app.roleModel->getDailyChapters();
    auto found = chapters.find(chapter);
    return found == chapters.end() ? nullptr : &found->second;
}

/// The player's level and experience before the fight, and what was gained, for the result panel.
template<class Reply>
std::string growthJson(const Reply& reply, const FightParam&)
{
    // The player's level before the fight. A reply without it (0) means that the present level was also the old one.
    int64_t oldLevel = reply.old_level() ? reply.old_level() : app.roleModel->getRoleLevel();
    return vz::Json{{"old_level", oldLevel}, {"old_exp", reply.old_exp()}, {"add_xp", reply.add_xp()}}.dump();
}

const Fights<msg::StageCompletedReq, msg::StageCompletedRes> fights{
    FIGHT_TYPE_LEVEL, {.back = LEVEL_VIEW, .notice = NOTICE_ENTRY_LEVEL_REPORT, .showsPower = false}, growthJson};
const Fights<msg::DailyStageCompletedReq, msg::DailyStageCompletedRes> dailyFights{
    FIGHT_TYPE_DAILY_STAGE,
    {.back = LEVEL_VIEW, .notice = NOTICE_ENTRY_DAILY_REPORT, .canSkip = true, .usesStageGround = true},
    growthJson};

}

LevelModel::LevelModel()
{
    listen(app.events, START_STAGE, &LevelModel::startStage);
    listen(app.events, FIGHT_END, &LevelModel::onFightEnd);
    onReply(&LevelModel::onStageChallengeRes);
    onReply(&LevelModel::onDailyStageChallengeRes);
    onReply(&LevelModel::onStageCleanRes);
    onReply(&LevelModel::onDailyStageCleanRes);
    onReply(&LevelModel::onDailyChapterBuyCntRes);
    onReply(&LevelModel::onStageChapterRewardRes);
    onReply(&LevelModel::onStageBoxOnekeyRes);
    onReply(&LevelModel::onTeamInfoRes);
    onMessage(&LevelModel::onTeamBuyChallengeRes); // the reply to a request of the teams' model
    forwardAs<msg::StageRecordRes>(OPEN_REVIEW_PASS_PANEL_EVENT);
}

// --- stages and chapters

std::optional<Stage> LevelModel::stage(int64_t entry) const
{
    auto row = app.configUtils->getStageInfoByEntry(entry);
    // The table also has fights of the tutorial and of other modes, which belong to no chapter.
    bool isOfCampaign = row && app.configUtils->getChapterInfo(row->chapter());
    // A campaign row whose chapter is unknown isn't an answer yet: the search goes on in the daily
    // table.
    if (isOfCampaign)
        return Stage(*row);
    if (auto daily = app.configUtils->getDailyStageInfoByEntry(entry))
        return Stage(*daily);
    return {};
}

std::vector<Stage> LevelModel::stagesOf(int64_t chapter) const
{
    std::vector<Stage> stages;
    for (auto& row : app.configUtils->rows<table::StageInfo>("chapter", chapter))
        stages.emplace_back(row);
    for (auto& row : app.configUtils->rows<table::DailyStageInfo>("chapter", chapter))
        stages.emplace_back(row);
    // The rows come from two tables in their own order, so only this sort puts them in the order
    // of play. An unknown chapter gives an empty list.
    std::ranges::sort(stages, {}, &Stage::idx);
    return stages;
}

int64_t LevelModel::getLevelTypeByStageEntry(int64_t entry) const
{
    auto known = stage(entry);
    return known ? known->kind : 0;
}

int64_t LevelModel::getLastStageEntry(int64_t kind) const
{
    if (kind == Elite)
        return app.roleModel->getRoleStats().last_stage_elite_entry();
    // The kind alone doesn't name a daily chapter, so the answer changes with `curChapterEntry`.
    if (kind == Daily)
        return getLastDailyStageEntry(curChapterEntry);
    // An unknown kind, such as the 0 of `getLevelTypeByStageEntry`, is treated like `Normal`.
    return kind == Team ? getTeamLastStageEntry() : app.roleModel->getRoleStats().last_stage_entry();
}

int64_t LevelModel::getLastChapterIndex(int64_t kind) const
{
    auto last = app.configUtils->getStageInfoByEntry(getLastStageEntry(kind));
    auto chapter = last ? app.configUtils->getChapterInfo(last->chapter()) : nullptr;
    // If the furthest stage or its chapter isn't found, the first chapter stands in, so callers
    // get a usable position even without progress.
    return chapter ? chapter->idx() : 1;
}

LevelModel::Status LevelModel::getStageStatus(int64_t entry, int64_t kind) const
{
    auto record = recordOf(entry);
    if (!record) // a stage has one as soon as it can be reached
        return Locked;
    // Only the furthest stage can be `Current`, and only while it has no star: with 0 stars it is
    // `Current`, with 2 it is `Passed`. Any other stage with a record counts as passed, whatever
    // its stars.
    return entry == getLastStageEntry(kind) && record->star() <= 0 ? Current : Passed;
}

int64_t LevelModel::starsOf(int64_t entry) const
{
    auto record = recordOf(entry);
    // A missing record and a record without stars both give 0, so `starsOf(entry) > 0` is the test
    // for a stage that was won.
    return record ? record->star() : 0;
}

/// Why the player can't enter a stage yet: his level, or a stage that he must pass first.
LevelModel::Lock LevelModel::lockOf(const Stage& stage) const
{
    // Level and stage are checked independently, so a lock can name both.
    Lock lock;
    if (app.roleModel->getRoleLevel() < stage.unlock_level)
        lock.level = stage.unlock_level;
    auto isMissing = [&](int64_t required) {
        if (required == 0) // no stage is required
            return false;
        // Wins are kept in different places: a daily stage is won when it is listed among the
        // player's daily stages, a campaign stage when it has a star.
        return stage.isDaily() ? !isWonOnce(required) : starsOf(required) <= 0;
    };
    // Only one stage is reported, and the predecessor goes first. The related stage shows up once
    // the predecessor is won; daily stages leave `relation` at 0, which requires nothing.
    if (isMissing(stage.before))
        lock.stage = stage.before;
    else if (isMissing(stage.relation)) // the normal stage that an elite stage also requires
        lock.stage = stage.relation;
    return lock;
}

std::optional<int64_t> LevelModel::restTimes(const Stage& stage) const
{
    if (stage.isDaily()) {
        auto chapter = dailyRecordOf(stage.chapter);
        if (!chapter || !isWonOnce(stage.entry)) // until its first win, a daily stage can be fought without limit
            return {};
        return chapter->challenge_cnt();
    }
    auto record = recordOf(stage.entry);
    // A stage without a record also gives an empty result, so "no limit" doesn't mean that the
    // player can enter it; that is for `lockOf` to say.
    if (!record || stage.maxcount <= 0)
        return {};
    return record->rest_cnt();
}

bool LevelModel::canSweep(const Stage& stage) const
{
    // The two kinds have different conditions: a daily stage needs one win and the VIP level, a
    // campaign stage needs full stars and no VIP level.
    if (stage.isDaily())
        return isWonOnce(stage.entry) && getSweepVip() <= app.roleModel->getVip();
    return starsOf(stage.entry) >= MAX_STARS;
}

int64_t LevelModel::getSweepVip() const
{
    return firstVipWith(VIP_STAGE_SWEEP);
}

/// How many of them a win at the stage brings on average.
static double averageAmount(int64_t drops, int64_t item)
{
    // Sums the expected amount over the groups. A group with probability 0.5 and two prizes, 2 of
    // the item at weight 30 and something else at weight 70, has `found` 60 and `weights` 100, and
    // adds 0.5 * 60 / 100 = 0.3. Callers only compare the results with 0 or with each other, so a
    // common scale of the probabilities wouldn't matter to them.
    double amount = 0;
    for (auto& group : app.configUtils->rows<table::DropGroup>("drop_id", drops)) {
        double found = 0, weights = 0;
        for (auto& prize : app.configUtils->rows<table::DropBase>("drop_group_id", group.drop_group_id())) {
            weights += static_cast<double>(prize.weight());
            if (prize.item_id() == item)
                found += static_cast<double>(prize.weight() * prize.amount());
        }
        // The condition also keeps a group without prizes or weights from dividing by zero.
        if (found > 0)
            amount += group.probability() * found / weights;
    }
    return amount;
}

int64_t LevelModel::reachedStageWith(int64_t item, int64_t kind) const
{
    // Tuples compare from left to right, so the order of the fields is the order of preference:
    // unlocked, tries left, amount, chapter, can be swept. An unlocked stage with an average of
    // 0.3 beats a locked one with 0.9. The entry comes last, as the result and as the final
    // tie-break. The initial value is all false and 0, so any candidate beats it, and without one
    // the result is 0.
    std::tuple<bool, bool, double, int64_t, bool, int64_t> best;
    for (auto& [entry, record] : app.roleModel->getStages()) {
        auto known = stage(entry);
        double amount = known && known->kind == kind ? averageAmount(known->drops, item) : 0;
        if (amount > 0)
            best = std::max(best,
                            {!lockOf(*known), restTimes(*known) != 0, amount, known->chapter, canSweep(*known), entry});
    }
    return std::get<5>(best);
}

std::optional<Stage> LevelModel::firstStageWith(int64_t item, int64_t kind) const
{
    for (auto& row : app.configUtils->getTable<table::StageInfo>())
        if (averageAmount(row.visible_drops(), item) > 0 && getLevelTypeByStageEntry(row.entry()) == kind)
            return Stage(row);
    return {};
}

std::vector<Stage> LevelModel::getUnLockStoryInfo() const
{
    std::vector<Stage> stages;
    // Either of the two story ids is enough, but the stage must have been won with at least one
    // star.
    for (auto& row : app.configUtils->getTable<table::StageInfo>())
        if ((row.cgstory_id() > 0 || row.story_id() > 0) && starsOf(row.entry()) > 0)
            stages.emplace_back(row);
    return stages;
}

// --- daily resources

bool LevelModel::isChapterOpen(int64_t chapter)
{
    auto row = app.configUtils->getDailyChapterInfo(chapter);
    // The days in the table must be numbered as `getTodayWeekNum` numbers them. A chapter without
    // a row counts as closed.
    return row && vz::contains(Setting(row->open_days()).numbers(), app.timeUtils.getTodayWeekNum());
}

std::vector<const table::DailyChapterInfo*> LevelModel::getDailyChapterInfo() const
{
    std::vector<const table::DailyChapterInfo*> chapters;
    for (auto& row : app.configUtils->getTable<table::DailyChapterInfo>())
        chapters.push_back(&row);
    // False sorts before true, hence the negation: a chapter open today with unlock level 40 comes
    // before a closed one with level 10. Within each half the lower unlock level goes first, and
    // the stable sort leaves equal ones in the table's order.
    std::ranges::stable_sort(chapters, {},
                             [](auto row) { return std::pair(!isChapterOpen(row->entry()), row->unlock_level()); });
    return chapters;
}

int64_t LevelModel::getLastDailyStageEntry(int64_t chapter) const
{
    auto& all = app.roleModel->getDailyStages();
    auto stages = all.find(chapter);
    // The last key of the ordered map is the highest entry won, which is the furthest stage only
    // as long as entries rise along the chapter. Without a win the result is 0.
    return stages == all.end() || stages->second.empty() ? 0 : stages->second.rbegin()->first;
}

/// `Current` only means that the map shows the stage as the next one to fight: `lockOf` says whether the player can
/// enter it. By the game's rules, that is the stage after the last one won, and any whose successor needs a higher
/// level than he has.
LevelModel::Status LevelModel::getDailyStageStatus(int64_t entry) const
{
    auto row = app.configUtils->getDailyStageInfoByEntry(entry);
    if (!row)
        return Locked;
    // Stages are compared by their entries. If 101, 102 and 103 follow each other and 101 was won
    // last, 102 is `Current` because its predecessor is 101, 103 is `Locked` because 102 > 101,
    // and 101 is `Passed`, or `Current` if the player's level is too low for 102. Before the first
    // win `lastWon` is 0, which matches a stage that requires none.
    int64_t before = row->pre_stage_need(), lastWon = getLastDailyStageEntry(row->chapter());
    bool isNext = before == lastWon;
    auto successor = app.configUtils->getDailyStageInfoByLastEntry(row->chapter(), entry);
    bool isSuccessorTooHigh = successor && successor->unlock_level() > app.roleModel->getRoleLevel();
    if (isNext || isSuccessorTooHigh)
        return Current;
    return before > lastWon ? Locked : Passed;
}

bool LevelModel::isWonOnce(int64_t dailyStage) const
{
    auto row = app.configUtils->getDailyStageInfoByEntry(dailyStage);
    auto& all = app.roleModel->getDailyStages();
    // Wins are grouped by chapter, so the row is needed to find the group. An unknown stage ends
    // up at `all.end()` and counts as not won.
    auto stages = row ? all.find(row->chapter()) : all.end();
    return stages != all.end() && stages->second.contains(dailyStage);
}

int64_t LevelModel::getDailyChallengeTime() const
{
    auto record = dailyRecordOf(curChapterEntry);
    return record ? record->challenge_cnt() : -1; // the player's state isn't loaded yet
}

int64_t LevelModel::dailyRoom() const
{
    auto record = dailyRecordOf(curChapterEntry);
    auto row = app.configUtils->getDailyChapterInfo(curChapterEntry);
    if (!record || !row)
        return 0;
    int64_t left = record->challenge_cnt();
    // With a maximum of 10 and 3 challenges left, there is room for 7. What was bought earlier
    // doesn't enter into it, so using up a challenge makes room for another.
    return row->max_times() - left;
}

int64_t LevelModel::dailyBought() const
{
    auto record = dailyRecordOf(curChapterEntry);
    return record ? record->buy_cnt() : 0;
}

// --- new chapters

int64_t LevelModel::getLastTipIndex(int64_t kind) const
{
    // Without a stored mark the first chapter counts as announced, so a new player gets no tip for
    // it.
    return static_cast<int64_t>(vz::Storage::get().getNumber(announcedChapterKey(kind), 1));
}

void LevelModel::setLastTipIndex(int64_t chapterIndex, int64_t kind)
{
    vz::Storage::get().setItem(announcedChapterKey(kind), chapterIndex);
}

void LevelModel::newChapterOpenTipCall(int64_t kind)
{
    int64_t chapter = getLastChapterIndex(kind);
    if (chapter <= getLastTipIndex(kind))
        return;
    // The mark is stored before the event, so a listener that calls this again gets no second tip.
    // If the player went from chapter 3 to 5 since the last call, only 5 is announced.
    setLastTipIndex(chapter, kind);
    app.events.dispatch(NEW_CHAPTER_OPEN_TIP_EVENT, text(TEXT_NEW_CHAPTER, {chapter}));
}

// --- fights

void LevelModel::startStage(int64_t entry)
{
    if (auto known = stage(entry))
        requestChallenges(*known);
}

void LevelModel::requestChallenges(const Stage& stage)
{
    // The kinds have separate messages, but both replies end up in `onStageChallengeRes`.
    if (stage.isDaily())
        return ask(&msg::DailyStageChallengeReq::set_stage_entry, stage.entry);
    ask(&msg::StageChallengeReq::set_stage_entry, stage.entry);
}

void LevelModel::onStageChallengeRes(const msg::StageChallengeRes& reply)
{
    // If the campaign's screen is open, it stops this event and opens the fight itself.
    bool isStopped = !app.events.dispatch(INTO_FIGHT_FORM_LEVEL_EVENT, reply);
    if (!isStopped)
        openFight(fightOf(reply));
}

/// The title of a fight. The stages of all daily chapters have the same names, so the chapter's name stands before
/// them.
static std::string fightTitle(const Stage& stage)
{
    return stage.isDaily() ? stage.title() : text(stage.name);
}

FightParam LevelModel::fightOf(const msg::StageChallengeRes& reply)
{
    // The function is static, so it reaches the tables through the global model. A stage that
    // isn't found leaves the title empty, and the fight can still be described.
    auto fought = app.levelModel->stage(reply.stage_entry());
    return {.fight_arg = reply.fight_arg(),
            .stage_entry = reply.stage_entry(),
            .prizes = {reply.prizes().begin(), reply.prizes().end()},
            .title = fought ? fightTitle(*fought) : ""};
}

/// Counts a won daily stage: unlike a win in the campaign, the server doesn't send it as a change.
void LevelModel::onFightEnd(const FightEnd& end)
{
    // Fights of other modes end with the same event. The cast gives null for their results, and
    // for a missing one, so they are ignored here.
    auto daily = dynamic_cast<const msg::DailyStageCompletedRes*>(end.serverResult.get());
    if (daily && daily->fight_result())
        app.roleModel->updateDailyStageInfo(daily->stage_entery());
}

void LevelModel::onDailyStageChallengeRes(const msg::DailyStageChallengeRes& reply)
{
    // Copies the shared fields into the campaign's message, so one path serves both. Whatever else
    // `fightOf` or a listener comes to read from the reply has to be copied here too, or it stays
    // at its default for daily fights.
    msg::StageChallengeRes alike;
    *alike.mutable_fight_arg() = reply.fight_arg();
    alike.set_stage_entry(reply.stage_entry());
    *alike.mutable_prizes() = reply.prizes();
    onStageChallengeRes(alike);
}

// --- sweeps, resets, boxes

void LevelModel::requestSweepReward(const Stage& stage, int64_t times, int64_t item, int64_t amount)
{
    if (stage.isDaily()) {
        msg::DailyStageCleanReq request;
        request.set_stage_entry(stage.entry);
        request.set_clean_num(times); // the server sweeps only once, whatever this says
        return send(request);
    }
    msg::StageCleanReq request;
    request.set_stage_entry(stage.entry);
    request.set_clean_num(times);
    // Without an item both fields stay unset, so the amount has no effect on its own. Daily sweeps
    // return above and don't use either.
    if (item) {
        request.set_item_entry(item);
        request.set_item_amount(amount);
    }
    send(request);
}

void LevelModel::onStageCleanRes(const msg::StageCleanRes& reply)
{
    app.events.dispatch(OPEN_LEVEL_SWEEP_PANEL_EVENT,
                        {reply.stage_entry(), {reply.results().begin(), reply.results().end()}});
}

/// Counts the challenge that the sweep has used up: the server doesn't send how many are left.
void LevelModel::onDailyStageCleanRes(const msg::DailyStageCleanRes& reply)
{
    auto row = app.configUtils->getDailyStageInfoByEntry(reply.stage_entry());
    auto record = row ? dailyRecordOf(row->chapter()) : nullptr;
    // The count must be updated before the event, or the panel could show the old one. Without a
    // record there is nothing to count, but the panel still opens with the results.
    if (record) {
        // From 3 left it goes to 2; at 0 it stays there instead of turning negative.
        int64_t left = std::max<int64_t>(record->challenge_cnt() - 1, 0);
        app.roleModel->updateDailyChapterInfo(row->chapter(), left, record->buy_cnt());
    }
    app.events.dispatch(OPEN_LEVEL_SWEEP_PANEL_EVENT,
                        {reply.stage_entry(), {reply.results().begin(), reply.results().end()}});
}

int64_t LevelModel::getCostForReset(int64_t reset) const
{
    return priceOf(app.configUtils->getVariable("STAGE_RESET_COST").pairs(), reset, BeyondPriceList::Free);
}

void LevelModel::requestRest(int64_t stage)
{
    ask(&msg::StageBuyResetReq::set_stage_entry, stage);
}

void LevelModel::requestGainStarBox(int64_t chapter, int64_t box)
{
    msg::StageChapterRewardReq request;
    request.set_chapter_entry(chapter);
    request.set_award_idx(box);
    send(request);
}

/// Boxes count from 0 in messages, from 1 in the player's state.
static void markOpened(int64_t chapter, int64_t box)
{
    // Box 0 is stored as 1 and box 2 as 3. An index outside the range is dropped before it can
    // reach the player's state, which also keeps the cast to `int` within bounds.
    if (box >= 0 && box < STAR_BOXES)
        app.roleModel->updateChapterInfo(chapter, static_cast<int>(box) + 1);
}

void LevelModel::onStageChapterRewardRes(const msg::StageChapterRewardRes& reply)
{
    markOpened(reply.chapter_entry(), reply.award_idx());
    app.events.dispatch(GAIN_CHAPTER_BOX_SUCCESS_EVENT, reply);
}

void LevelModel::requestOneGetBoxs(int64_t chapter)
{
    ask(&msg::StageBoxOnekeyReq::set_chapter_entry, chapter);
}

void LevelModel::onStageBoxOnekeyRes(const msg::StageBoxOnekeyRes& reply)
{
    // All boxes in the reply are marked before the single event, so listeners don't see a
    // half-updated chapter.
    for (int64_t box : reply.idx())
        markOpened(reply.chapter_entry(), box);
    app.events.dispatch(LEVEL_ONE_GET_BOX_SECCES_EVENT, reply);
}

void LevelModel::requestDailyBuyTimes(int64_t chapter, int64_t times)
{
    msg::DailyChapterBuyCntReq request;
    request.set_chapter_entry(chapter);
    request.set_need_cnt(times);
    send(request);
}

void LevelModel::onDailyChapterBuyCntRes(const msg::DailyChapterBuyCntRes& reply)
{
    // The reply carries totals, not increments, so they replace the stored numbers as they are.
    // That must happen before the event, which carries no data: listeners have to read the new
    // counts from the model.
    app.roleModel->updateDailyChapterInfo(reply.chapter_entry(), reply.chapter_cnt(), reply.buy_cnt());
    app.events.dispatch(UPDATE_AFTER_BUY_DAILY_CHALLENGE_TIME);
}
