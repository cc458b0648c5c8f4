#include "server/campaign.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/activities.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/tasks.h"
#include "app/rules/prize.h"
#include "app/rules/protocol.h"
#include "app/rules/reddots.h"
#include "app/rules/stars.h"
#include "message/campaign.pb.h"
#include "save/clears.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/changes.h"
#include "server/fights.h"
#include "server/fillPlayerInfo.h"
#include "server/heroes.h"
#include "server/multipliers.h"
#include "server/tasks.h"
#include "server/timeFields.h"
#include "table/stages.pb.h"
#include <optional>

namespace server {

namespace {

enum Catalog { NORMAL = 1, ELITE = 2 };
constexpr int64_t MAX_SWEEPS = 10;

auto& ownState(Player& player)
{
    return player.state.change<msg::QueryMyselfStageRes>();
}

msg::StageRecord* recordOf(Player& player, int64_t entry)
{
    for (auto& stage : *ownState(player).mutable_stages())
        if (stage.entry() == entry)
            return &stage;
    return nullptr;
}

msg::ChapterRecord& chapterOf(Player& player, int64_t entry)
{
    for (auto& chapter : *ownState(player).mutable_chapters())
        if (chapter.entry() == entry)
            return chapter;
    auto& chapter = *ownState(player).add_chapters();
    chapter.set_entry(entry);
    chapter.mutable_award()->Resize(STAR_BOXES, false);
    return chapter;
}

bool isElite(const table::StageInfo& stage)
{
    auto chapter = tables().getChapterInfo(stage.chapter());
    return chapter && chapter->catalog() == ELITE;
}

const table::StageInfo* stageAt(int64_t chapter, int64_t idx)
{
    for (auto& stage : tables().rows<table::StageInfo>("chapter", chapter))
        if (stage.idx() == idx)
            return &stage;
    return nullptr;
}

/// The first stage of the n-th normal or elite chapter.
const table::StageInfo* firstStageOf(int64_t catalog, int64_t n)
{
    for (auto& chapter : tables().getChapterInfoByCatalog(catalog))
        if (chapter.idx() == n)
            return stageAt(chapter.entry(), 1);
    return nullptr;
}

const table::StageInfo* nextStageOf(const table::StageInfo& stage)
{
    if (auto next = stageAt(stage.chapter(), stage.idx() + 1))
        return next;
    auto chapter = tables().getChapterInfo(stage.chapter());
    return chapter ? firstStageOf(chapter->catalog(), chapter->idx() + 1) : nullptr;
}

/// A stage has a record from the moment at which it can be reached.
void unlockStage(Player& player, const table::StageInfo* stage)
{
    if (!stage || recordOf(player, stage->entry()))
        return;
    auto& record = *ownState(player).add_stages();
    record.set_entry(stage->entry());
    record.set_rest_cnt(stage->maxcount());
    chapterOf(player, stage->chapter()); // adds the chapter's record with its first stage
    if (isElite(*stage))
        player.changeStats().set_last_stage_elite_entry(stage->entry());
    else
        player.changeStats().set_last_stage_entry(stage->entry());
}

int stageError(Player& player, const table::StageInfo* stage, int64_t times = 1)
{
    auto record = stage ? recordOf(player, stage->entry()) : nullptr;
    if (!record)
        return proto::NOT_FOUND;
    if (player.level() < stage->unlock_level())
        return proto::LEVEL_TOO_LOW;
    if (!isPassed(player, stage->relation_stage())) // of another chapter
        return proto::NOT_YET;
    if (stage->maxcount() > 0 && record->rest_cnt() < times)
        return proto::LIMIT_REACHED;
    return player.amount(ITEM_ENERGY_ENTRY) < stage->energy() * times ? proto::NOT_ENOUGH : 0;
}

Prizes rollStagePrizes(Player& player, const table::StageInfo& stage)
{
    return roll(player.server, stage.visible_drops(), player.level());
}

/// The prizes of a stage are drawn once and wait until the player wins: beginning again brings no better ones.
const Prizes& storedPrizes(Player& player, const table::StageInfo& stage)
{
    auto& waiting = player.state.change<msg::StageChallengeRes>(stage.entry());
    if (!waiting.stage_entry())
        *waiting.mutable_prizes() = rollStagePrizes(player, stage);
    waiting.set_stage_entry(stage.entry());
    return waiting.prizes();
}

/// After a win: new prizes are drawn for the next one.
void forgetStoredPrizes(Player& player, const table::StageInfo& stage)
{
    player.state.remove<msg::StageChallengeRes>(stage.entry());
}

/// All that a win brings: the prizes that were drawn, which an activity can multiply, what only the first win brings,
/// and the stage's gold.
Prizes prizesOf(Player& player, const table::StageInfo& stage, Prizes prizes, bool isFirst)
{
    multiply(prizes, prizeFactor(player.server, isElite(stage) ? ACTIVITY_ELILEVEL : ACTIVITY_NORLEVEL));
    if (isFirst)
        prizes.MergeFrom(roll(player.server, stage.first_drop(), player.level()));
    if (stage.gold() > 0)
        *prizes.Add() = makePrize(ITEM_GOLD_ENTRY, stage.gold());
    return prizes;
}

/// What a win costs and brings, whether fought or swept.
void applyWin(Player& player, const table::StageInfo& stage, const Prizes& prizes)
{
    player.pay({{ITEM_ENERGY_ENTRY, stage.energy()}});
    count(player, ENERGY_SPENT, stage.energy());
    auto& record = *recordOf(player, stage.entry());
    if (stage.maxcount() > 0)
        record.set_rest_cnt(std::max<int64_t>(0, record.rest_cnt() - 1));
    player.give(prizes);
    addLineupExperience(player, stage.unit_xp(), stage.player_xp());
    count(player, isElite(stage) ? TASK_ELITE : TASK_STAGE);
    count(player, TASK_STAGE_ENTRY, 1, stage.entry());
}

// --- how others won

constexpr int CLEARS_SHOWN = 5;

/// The groups of enemies against which a stage is fought, one after the other. The table fills up its list with 0.
std::vector<int64_t> enemyGroupsOf(const table::StageInfo& stage)
{
    std::vector<int64_t> groups;
    std::ranges::copy_if(stage.group(), std::back_inserter(groups), [](int64_t group) { return group > 0; });
    return groups;
}

void removeClears(google::protobuf::RepeatedPtrField<msg::StageClear>& clears, const auto& isUnwanted)
{
    clears.erase(std::remove_if(clears.begin(), clears.end(), isUnwanted), clears.end());
}

/// Older records only have the name.
auto isClearBy(Player& player)
{
    return [&player](const msg::StageClear& clear) {
        return clear.has_player() ? clear.player() == player.info().id() : clear.name() == player.info().nickname();
    };
}

/// Each stage has a message of its own. Older worlds have all in one.
msg::StageRecordRes& clearsOf(Server& server, int64_t stage)
{
    if (!server.state.get<save::StageClears>().stages().empty()) {
        auto& all = *server.state.change<save::StageClears>().mutable_stages();
        for (auto& [entry, clears] : all)
            server.state.change<msg::StageRecordRes>(entry).Swap(&clears);
        all.clear();
    }
    return server.state.change<msg::StageRecordRes>(stage);
}

/// Keeps only the latest win of each player, and of those the latest five.
void saveClear(Player& player, int64_t stage, int64_t moment, const Results& results)
{
    auto& clears = *clearsOf(player.server, stage).mutable_clears();
    removeClears(clears, isClearBy(player));
    auto& clear = *clears.Add();
    fillPlayerInfo(clear, player.info());
    clear.set_player(player.info().id());
    clear.set_ability(player.info().ability());
    clear.set_created(moment);
    for (auto& result : results)
        clear.add_reporter_ids(result.reporter_id());
    std::ranges::stable_sort(clears, std::greater(), &msg::StageClear::created);
    if (clears.size() > CLEARS_SHOWN)
        clears.DeleteSubrange(CLEARS_SHOWN, clears.size() - CLEARS_SHOWN);
}

/// Lets some bots of about the player's strength fight the stage, to show players how it can be won.
void addBotClears(Player& player, const table::StageInfo& stage)
{
    constexpr size_t TRIES = 3;
    auto isStrong = [&](Player& other) { return other.info().ability() >= stage.ability(); };
    for (auto& other : player.server.bots.bestMatches(player, TRIES, isStrong)) {
        auto fight = autoFight(*other, FIGHT_TYPE_LEVEL, enemyGroupsOf(stage));
        auto results = computeWithReport(player.server, fight);
        if (isWon(fight, results))
            saveClear(*other, stage.entry(), player.server.now() - player.server.botRandom.between(HOUR, 20 * HOUR),
                      results);
    }
}

int queryClears(Player& player, const msg::StageRecordReq& request, msg::StageRecordRes& reply)
{
    auto stage = tables().getStageInfoByEntry(request.stage_entry());
    if (!stage || !recordOf(player, stage->entry()))
        return proto::NOT_FOUND;
    auto& clears = clearsOf(player.server, stage->entry());
    removeClears(*clears.mutable_clears(), [&](auto& clear) { // those that can't be watched any more
        return !std::ranges::all_of(clear.reporter_ids(), [&](auto& id) { return hasReport(player.server, id); });
    });
    if (std::ranges::all_of(clears.clears(), isClearBy(player))) // there is nobody else to learn from
        addBotClears(player, *stage);
    reply = clears;
    removeClears(*reply.mutable_clears(), isClearBy(player));
    reply.set_stage_entry(stage->entry());
    return 0;
}

// --- fights

int challenge(Player& player, const msg::StageChallengeReq& request, msg::StageChallengeRes& reply)
{
    auto stage = tables().getStageInfoByEntry(request.stage_entry());
    if (int error = stageError(player, stage))
        return error;
    reply.set_stage_entry(stage->entry());
    *reply.mutable_fight_arg() = fightAgainst(player, FIGHT_TYPE_LEVEL, LINEUP_TYPE_MAIN, enemyGroupsOf(*stage));
    *reply.mutable_prizes() = prizesOf(player, *stage, storedPrizes(player, *stage), !isPassed(player, stage->entry()));
    return begin(player, request, reply);
}

/// The first win opens the next stage; more stars than before count for the chapter.
void pass(Player& player, const table::StageInfo& stage, int64_t stars)
{
    auto& record = *recordOf(player, stage.entry());
    if (stars > record.star()) {
        auto& chapter = chapterOf(player, stage.chapter());
        chapter.set_stars(chapter.stars() + stars - record.star());
        record.set_star(stars);
    }
    unlockStage(player, nextStageOf(stage));
}

/// In the fight on the first bridge, the client stops before a hero falls whom the story still needs. So the player
/// wins it with all stars, whatever the server computes.
bool isAlwaysWon(const table::StageInfo& stage)
{
    constexpr int64_t BRIDGE = 5;
    auto chapter = tables().getChapterInfo(stage.chapter());
    return chapter && chapter->catalog() == NORMAL && chapter->idx() == 1 && stage.idx() == BRIDGE;
}

/// Turns a result into a win with all stars, also for those who watch the fight again.
void turnIntoWin(Server& server, msg::FightResult& result)
{
    result.set_result(FIGHT_WIN);
    result.set_star(MAX_STARS);
    changeReport(server, result);
}

int complete(Player& player, const msg::StageCompletedReq& request, msg::StageCompletedRes& reply)
{
    return finish<msg::StageChallengeRes>(player, request.results(), reply, [&](bool isWon) -> int {
        auto& fightUnderWay = player.state.get<msg::StageChallengeRes>();
        auto stage = tables().getStageInfoByEntry(fightUnderWay.stage_entry());
        if (!stage)
            return proto::NOT_FOUND;
        if (isAlwaysWon(*stage)) {
            turnIntoWin(player.server, *reply.mutable_results()->rbegin());
            isWon = true;
        }
        reply.set_old_level(player.level());
        reply.set_old_exp(player.info().xp());
        if (!isWon)
            return 0;
        if (int error = stageError(player, stage))
            return error;
        saveClear(player, stage->entry(), player.server.now(), reply.results());
        applyWin(player, *stage, fightUnderWay.prizes());
        forgetStoredPrizes(player, *stage);
        reply.set_add_xp(stage->player_xp());
        pass(player, *stage, std::clamp<int64_t>(reply.results().rbegin()->star(), 1, MAX_STARS));
        return 0;
    });
}

/// Wins a stage several times without a fight. Stops early when the player has got as much of an item as he wants.
int sweep(Player& player, const msg::StageCleanReq& request, msg::StageCleanRes& reply)
{
    auto stage = tables().getStageInfoByEntry(request.stage_entry());
    if (request.clean_num() < 1 || request.clean_num() > MAX_SWEEPS)
        return proto::NOT_FOUND;
    if (int error = stageError(player, stage, request.clean_num()))
        return error;
    if (recordOf(player, stage->entry())->star() < MAX_STARS)
        return proto::NOT_YET;
    reply.set_stage_entry(stage->entry());
    int64_t wanted = player.amount(request.item_entry()) + request.item_amount(); // of what the player collects
    for (int64_t i = 0; i < request.clean_num(); i++) {
        // Only stages that are won can be swept.
        auto prizes = prizesOf(player, *stage, rollStagePrizes(player, *stage), /*isFirst=*/false);
        applyWin(player, *stage, prizes);
        *reply.add_results()->mutable_prizes() = prizes;
        if (request.item_amount() > 0 && player.amount(request.item_entry()) >= wanted)
            break;
    }
    return 0;
}

/// What the stage's next reset costs today. Nothing when the price list has no more of them.
std::optional<int64_t> priceOfNextReset(const msg::StageRecord& stage)
{
    auto prices = tables().getVariable("STAGE_RESET_COST").pairs();
    int64_t price = priceOf(prices, stage.reset_cnt() + 1, BeyondPriceList::Free);
    bool isOnList = price > 0; // no reset on the list is free
    return isOnList ? std::optional(price) : std::nullopt;
}

/// Buys all of the day's challenges of a stage once more.
int buyReset(Player& player, const msg::StageBuyResetReq& request, msg::StageBuyResetRes&)
{
    auto stage = tables().getStageInfoByEntry(request.stage_entry());
    auto record = stage ? recordOf(player, stage->entry()) : nullptr;
    if (!record || stage->maxcount() <= 0)
        return proto::NOT_FOUND;
    if (record->rest_cnt() > 0) // some are left: a new day has begun since the player was asked
        return proto::NOT_YET;
    auto price = priceOfNextReset(*record);
    if (!price)
        return proto::LIMIT_REACHED;
    if (!player.pay({{ITEM_DIAMOND_ENTRY, *price}}))
        return proto::NOT_ENOUGH;
    record->set_reset_cnt(record->reset_cnt() + 1);
    record->set_rest_cnt(stage->maxcount());
    return 0;
}

// --- star boxes

int openBox(Player& player, int64_t chapter, int64_t box, Prizes& prizes)
{
    auto row = tables().getChapterInfo(chapter);
    if (!row || box < 0 || box >= std::min({row->star_req_size(), row->award_size(), STAR_BOXES}))
        return proto::NOT_FOUND;
    auto& record = chapterOf(player, chapter);
    int place = static_cast<int>(box);
    bool hasBox = row->star_req(place) > 0; // the table has 0 where a chapter has no box
    if (!hasBox || record.stars() < row->star_req(place))
        return proto::NOT_YET;
    if (record.award(place))
        return proto::ALREADY_DONE;
    record.set_award(place, true);
    auto content = roll(player.server, row->award(place), player.level());
    player.give(content);
    prizes.MergeFrom(content);
    return 0;
}

int takeBox(Player& player, const msg::StageChapterRewardReq& request, msg::StageChapterRewardRes& reply)
{
    reply.set_chapter_entry(request.chapter_entry());
    reply.set_award_idx(request.award_idx());
    return openBox(player, request.chapter_entry(), request.award_idx(), *reply.mutable_prizes());
}

int takeBoxes(Player& player, const msg::StageBoxOnekeyReq& request, msg::StageBoxOnekeyRes& reply)
{
    reply.set_chapter_entry(request.chapter_entry());
    for (int64_t box = 0; box < STAR_BOXES; box++)
        if (openBox(player, request.chapter_entry(), box, *reply.mutable_prizes()) == 0)
            reply.add_idx(box);
    return reply.idx().empty() ? proto::NOT_YET : 0;
}

/// The reply is empty: it only says that the player can reach the stage.
int queryStage(Player& player, const msg::StageQueryInfoReq& request, msg::StageQueryInfoRes&)
{
    return recordOf(player, request.stage_entry()) ? 0 : proto::NOT_FOUND;
}

bool hasBoxToOpen(const msg::ChapterRecord& chapter, const table::ChapterInfo& row)
{
    for (int box = 0; box < std::min(row.star_req_size(), chapter.award_size()); box++)
        if (!chapter.award(box) && row.star_req(box) > 0 && chapter.stars() >= row.star_req(box))
            return true;
    return false;
}

/// The red dot is on when a star box can be opened.
void updateRedDots(Player& player)
{
    std::set<int64_t> catalogs;
    for (auto& chapter : player.state.get<msg::QueryMyselfStageRes>().chapters())
        if (auto row = tables().getChapterInfo(chapter.entry()); row && hasBoxToOpen(chapter, *row))
            catalogs.insert(row->catalog());
    setRedDot(player.state, proto::RED_STAGE, catalogs.contains(NORMAL));
    setRedDot(player.state, proto::RED_ELITE_STAGE, catalogs.contains(ELITE));
}

// --- moments

void unlockFirstStage(Player& player)
{
    unlockStage(player, firstStageOf(NORMAL, 1));
    unlockStage(player, firstStageOf(ELITE, 1));
}

/// Stages may have been added behind the last one that the player has won.
void unlockAddedStages(Player& player)
{
    for (int64_t last : {player.stats().last_stage_entry(), player.stats().last_stage_elite_entry()})
        if (auto stage = tables().getStageInfoByEntry(last); stage && isPassed(player, last))
            unlockStage(player, nextStageOf(*stage));
}

void beginDay(Player& player)
{
    for (auto& record : *ownState(player).mutable_stages()) {
        auto stage = tables().getStageInfoByEntry(record.entry());
        record.set_rest_cnt(stage ? stage->maxcount() : 0);
        record.set_reset_cnt(0);
    }
}

}

bool isPassed(Player& player, int64_t entry)
{
    auto& stages = player.state.get<msg::QueryMyselfStageRes>().stages();
    auto stage = std::ranges::find(stages, entry, &msg::StageRecord::entry);
    bool asksForNone = entry == 0;
    return asksForNone || (stage != stages.end() && stage->star() > 0);
}

void passAllStages(Player& player)
{
    for (auto& stage : tables().getTable<table::StageInfo>()) {
        auto chapter = tables().getChapterInfo(stage.chapter());
        bool isOfCampaign = chapter && (chapter->catalog() == NORMAL || chapter->catalog() == ELITE);
        if (!isOfCampaign)
            continue;
        unlockStage(player, &stage);
        auto record = recordOf(player, stage.entry());
        auto& chapterRecord = chapterOf(player, stage.chapter());
        int64_t missing = MAX_STARS - record->star();
        chapterRecord.set_stars(chapterRecord.stars() + missing);
        record->set_star(MAX_STARS);
    }
}

namespace {

Feature feature(ALWAYS_OPEN, [] {
    registerTimeFields<msg::StageRecordRes>({"clears.created"});
    at(Moment::Created, unlockFirstStage);
    at(Moment::SignedIn, unlockAddedStages);
    at(Moment::NewDay, beginDay);
    at(Moment::Settled, updateRedDots);
    on<msg::StageQueryInfoReq>(queryStage);
    on<msg::StageRecordReq>(queryClears);
    on<msg::StageChallengeReq>(challenge);
    on<msg::StageCompletedReq>(complete);
    on<msg::StageCleanReq>(sweep);
    on<msg::StageBuyResetReq>(buyReset);
    on<msg::StageChapterRewardReq>(takeBox);
    on<msg::StageBoxOnekeyReq>(takeBoxes);
});

}

}
