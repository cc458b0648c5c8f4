#include "app/rules/dungeon.h"
#include "app/config/ConfigUtils.h"
#include "app/config/DungeonOffer.h"
#include "app/config/tables.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/stores.h"
#include "app/rules/protocol.h"
#include "app/rules/reddots.h"
#include "message/dungeon.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/access.h"
#include "server/changes.h"
#include "server/fights.h"
#include "server/refusals.h"
#include "table/towers.pb.h"
#include "vz/Text.h"
#include "vz/ranges.h"

// The dungeon: thirty steps in a row, of which each is done once a run.

namespace server {

namespace {

constexpr int BUFFS_OFFERED = 3;
constexpr int64_t FIRST_LEVEL = 55, LAST_LEVEL = 100; // of the monsters
constexpr int64_t BUFF_SPELL = 800010;                // the first kind's; the others follow in tens

auto& ownRun(Player& player)
{
    return player.state.change<msg::DungeonBaseInfo>();
}
auto& ownStep(Player& player)
{
    return player.state.change<save::DungeonStep>();
}

/// The player's next step. Null when all of them are done, or when the dungeon isn't open to the player.
const table::DungeonProgress* nextStep(Player& player)
{
    if (!hasLevelFor(player, FUNCTION_DUNGEON))
        return nullptr;
    return tables().getDungeonProgressInfo(player.state.get<msg::DungeonBaseInfo>().current_progress() + 1);
}
/// The same, but null when it is of another kind than these.
const table::DungeonProgress* nextStep(Player& player, std::initializer_list<int64_t> kinds)
{
    auto row = nextStep(player);
    return row && vz::contains(kinds, row->catalog()) ? row : nullptr;
}

/// Moves to another step. A fight that was begun at the old one doesn't count any more.
void moveTo(Player& player, int64_t progress)
{
    ownRun(player).set_current_progress(progress);
    ownStep(player).Clear();
    player.state.change<msg::DungeonFightChallengeRes>().Clear();
}

void moveToNext(Player& player)
{
    moveTo(player, ownRun(player).current_progress() + 1);
}

int query(Player& player, const msg::DungeonQueryReq&, msg::DungeonQueryRes& reply)
{
    *reply.mutable_info() = ownRun(player);
    return 0;
}

/// Begins a new run, in which the fights of the best one can be swept. Pieces of the map stay with the player.
int restart(Player& player, const msg::DungeonRefreshReq&, msg::DungeonRefreshRes& reply)
{
    auto& info = ownRun(player);
    if (info.refresh_cnt() <= 0)
        return proto::LIMIT_REACHED;
    if (info.treasure_map_progress() >= MAX_MAP_NUM)
        return proto::NOT_YET; // the whole map has to be used first
    bool bringsMoreSweeps = info.can_clean_fight_progress() < info.refresh_clean_fight_progress();
    if (info.current_progress() == 0 && !bringsMoreSweeps)
        return ALREADY_THERE;
    info.set_refresh_cnt(info.refresh_cnt() - 1);
    info.set_can_clean_fight_progress(info.refresh_clean_fight_progress()); // the most fights won in any run so far
    moveTo(player, 0);
    info.set_fight_progress(0);
    info.clear_buff_list();
    *reply.mutable_info() = info;
    return 0;
}

// --- fights

bool canSweep(Player& player)
{
    auto& own = player.state.get<msg::DungeonBaseInfo>();
    return own.fight_progress() < own.can_clean_fight_progress();
}

/// The monsters of a step stay the same until they are beaten.
int64_t groupOf(Player& player, const table::DungeonProgress& row)
{
    if (ownStep(player).group())
        return ownStep(player).group();
    int64_t level = std::clamp(player.level(), FIRST_LEVEL, LAST_LEVEL);
    for (auto& fight : tables().getTable<table::DungeonFight>())
        if (fight.progress() == row.progress() && fight.level() == level) {
            auto groups = vz::split(fight.groups(), ",");
            ownStep(player).set_group(
                static_cast<int64_t>(vz::toNumber(player.server.random.oneOf(groups)).value_or(0)));
        }
    return ownStep(player).group();
}

int queryFight(Player& player, const msg::DungeonFightQueryReq&, msg::DungeonFightQueryRes& reply)
{
    auto row = nextStep(player, {DUNGEON_FIGHT, DUNGEON_BOSS});
    if (!row)
        return proto::NOT_FOUND;
    reply.set_npc_group(groupOf(player, *row));
    reply.set_isclean(canSweep(player));
    return 0;
}

int challenge(Player& player, const msg::DungeonFightChallengeReq& request, msg::DungeonFightChallengeRes& reply)
{
    auto row = nextStep(player, {DUNGEON_FIGHT, DUNGEON_BOSS});
    if (!row)
        return proto::NOT_FOUND;
    auto fight = fightAgainst(player, FIGHT_TYPE_DUNGEON, LINEUP_TYPE_DUNGEON, {groupOf(player, *row)});
    for (auto& buff : ownRun(player).buff_list()) {
        auto& effect = *fight.mutable_attackers(0)->add_effects();
        effect.set_id(BUFF_SPELL + 10 * buff.catalog());
        effect.set_level(buff.value());
    }
    *reply.mutable_fight_arg() = fight;
    return begin(player, request, reply);
}

/// A sweep brings only a part of the prizes.
Prizes win(Player& player, const table::DungeonProgress& row, int64_t percent = 100)
{
    auto prizes = roll(player.server, row.award_info(), player.level());
    for (auto& prize : prizes)
        prize.set_amount(std::max<int64_t>(1, prize.amount() * percent / 100));
    player.give(prizes);
    auto& info = ownRun(player);
    info.set_fight_progress(info.fight_progress() + 1);
    // After a restart, fights can be swept up to the furthest one of all runs.
    info.set_refresh_clean_fight_progress(std::max(info.refresh_clean_fight_progress(), info.fight_progress()));
    moveToNext(player);
    return prizes;
}

int complete(Player& player, const msg::DungeonFightCompleteReq& request, msg::DungeonFightCompleteRes& reply)
{
    return finish<msg::DungeonFightChallengeRes>(player, request.result(), reply, [&](bool isWon) -> int {
        auto row = nextStep(player, {DUNGEON_FIGHT, DUNGEON_BOSS});
        if (!row)
            return proto::NOT_FOUND;
        if (isWon)
            *reply.mutable_prizes() = win(player, *row);
        *reply.mutable_info() = ownRun(player);
        return 0;
    });
}

int sweep(Player& player, const msg::DungeonFightCleanReq&, msg::DungeonFightCleanRes& reply)
{
    auto row = nextStep(player, {DUNGEON_FIGHT, DUNGEON_BOSS});
    if (!row || !canSweep(player))
        return proto::NOT_YET;
    *reply.mutable_prizes() = win(player, *row, player.privilege(VIP_DUNGEON_SWEEP));
    *reply.mutable_info() = ownRun(player);
    return 0;
}

// --- boxes and maps

int openBox(Player& player, const msg::DungeonTreasureChestGetReq&, msg::DungeonTreasureChestGetRes& reply)
{
    auto row = nextStep(player, {DUNGEON_BOX});
    if (!row)
        return proto::NOT_FOUND;
    *reply.mutable_prizes() = roll(player.server, row->award_info(), player.level());
    player.give(reply.prizes());
    moveToNext(player);
    *reply.mutable_info() = ownRun(player);
    return 0;
}

int queryMap(Player& player, const msg::DungeonTreasureMapQueryReq&, msg::DungeonTreasureMapQueryRes& reply)
{
    reply.set_isget(ownStep(player).has_map());
    return nextStep(player, {DUNGEON_MAP}) ? 0 : proto::NOT_FOUND;
}

/// Takes the piece of the treasure map that lies at this step.
int takeMap(Player& player, const msg::DungeonTreasureMapGetReq&, msg::DungeonTreasureMapGetRes& reply)
{
    auto& info = ownRun(player);
    if (!nextStep(player, {DUNGEON_MAP}))
        return proto::NOT_FOUND;
    if (ownStep(player).has_map())
        return proto::ALREADY_DONE;
    if (info.treasure_map_progress() >= MAX_MAP_NUM)
        return proto::LIMIT_REACHED;
    info.set_treasure_map_progress(info.treasure_map_progress() + 1);
    ownStep(player).set_has_map(true);
    reply.set_isget(true);
    *reply.mutable_info() = info;
    return 0;
}

/// The drop to which a whole map leads. All steps with a map name the same one. None when no step has a map.
std::optional<int64_t> treasureOfMap()
{
    auto steps = tables().getTable<table::DungeonProgress>();
    auto map = std::ranges::find(steps, int64_t{DUNGEON_MAP}, &table::DungeonProgress::catalog);
    if (map == steps.end())
        return {};
    return static_cast<int64_t>(vz::toNumber(map->server_arg()).value_or(0));
}

/// Digs up the treasure of a whole map. The player can do that at any step.
int digUp(Player& player, const msg::DungeonTreasureMapAwardReq&, msg::DungeonTreasureMapAwardRes& reply)
{
    auto& info = ownRun(player);
    auto treasure = treasureOfMap();
    if (!treasure)
        return proto::NOT_FOUND;
    if (info.treasure_map_progress() < MAX_MAP_NUM)
        return proto::NOT_YET;
    info.set_treasure_map_progress(0);
    *reply.mutable_prizes() = roll(player.server, *treasure, player.level());
    player.give(reply.prizes());
    *reply.mutable_info() = info;
    return 0;
}

int leaveMap(Player& player, const msg::DungeonTreasureMapFinishReq&, msg::DungeonTreasureMapFinishRes& reply)
{
    if (!nextStep(player, {DUNGEON_MAP}))
        return proto::NOT_FOUND;
    moveToNext(player);
    *reply.mutable_info() = ownRun(player);
    return 0;
}

// --- buffs

/// Draws three different buffs, which stay the same as long as the player is at this step.
int offerBuffs(Player& player, const msg::DungeonBuffQueryReq&, msg::DungeonBuffQueryRes& reply)
{
    if (!nextStep(player, {DUNGEON_BUFF}))
        return proto::NOT_FOUND;
    auto rows = tables().getTable<table::DungeonBuff>();
    auto& offered = *ownStep(player).mutable_buffs();
    while (offered.size() < std::min<int>(BUFFS_OFFERED, static_cast<int>(rows.size()))) {
        int64_t entry = player.server.random.oneOf(rows).entry();
        if (!vz::contains(offered, entry))
            offered.Add(entry);
    }
    for (auto& row : rows)
        if (vz::contains(offered, row.entry())) {
            auto& buff = *reply.add_buff_choice();
            buff.set_catalog(row.catalog());
            buff.set_value(row.arg());
        }
    return 0;
}

/// Takes one of the buffs that the player was offered. If he has one of its kind already, that one gets stronger.
int takeBuff(Player& player, const msg::DungeonBuffGetReq& request, msg::DungeonBuffGetRes& reply)
{
    msg::DungeonBuffQueryRes offer; // at the same step the same buffs are offered again
    if (int error = offerBuffs(player, {}, offer))
        return error;
    if (request.index() < 0 || request.index() >= offer.buff_choice_size())
        return proto::NOT_FOUND;
    auto& chosen = offer.buff_choice(static_cast<int>(request.index()));
    auto& list = *ownRun(player).mutable_buff_list();
    auto known = std::ranges::find(list, chosen.catalog(), &msg::ClientDungeonBuff::catalog);
    if (known == list.end())
        *list.Add() = chosen;
    else
        known->set_value(known->value() + chosen.value());
    moveToNext(player);
    *reply.mutable_info() = ownRun(player);
    return 0;
}

// --- the store

int queryStore(Player& player, const msg::DungeonBuyQueryReq&, msg::DungeonBuyQueryRes& reply)
{
    reply.set_buy_cnt(ownStep(player).bought());
    return nextStep(player, {DUNGEON_STORE}) ? 0 : proto::NOT_FOUND;
}

/// The pedlar sells one thing after the other, in the order in which the step's `range` lists them.
int buy(Player& player, const msg::DungeonBuyGetReq&, msg::DungeonBuyGetRes& reply)
{
    auto row = nextStep(player, {DUNGEON_STORE});
    if (!row)
        return proto::NOT_FOUND;
    int64_t purchase = ownStep(player).bought() + 1;
    auto offer = DungeonOffer::find(row->range(), purchase);
    if (!offer)
        return proto::LIMIT_REACHED;
    if (!player.pay({{ITEM_DIAMOND_ENTRY, offer->cost_num}}))
        return proto::NOT_ENOUGH;
    ownStep(player).set_bought(ownStep(player).bought() + 1);
    int64_t amount = player.server.random.between(offer->min_num, offer->max_num);
    player.give(offer->category, offer->item_id, amount, reply.mutable_prizes());
    reply.set_buy_cnt(ownStep(player).bought());
    return 0;
}

int leaveStore(Player& player, const msg::DungeonBuyFinishReq&, msg::DungeonBuyFinishRes& reply)
{
    if (!nextStep(player, {DUNGEON_STORE}))
        return proto::NOT_FOUND;
    moveToNext(player);
    *reply.mutable_info() = ownRun(player);
    return 0;
}

/// The red dot is on when the player's next step needs no fight, or can be swept.
void updateRedDots(Player& player)
{
    auto row = nextStep(player);
    bool needsNoFight = row && row->catalog() > DUNGEON_BOSS; // the kinds after it are boxes, maps, buffs and stores
    bool waits = row && (needsNoFight || canSweep(player));
    setRedDot(player.state, proto::RED_DUNGEON, waits);
}

void beginDay(Player& player)
{
    ownRun(player).set_refresh_cnt(setting("DUNGEON_DAILY_REFRESH_NUM", 1));
}

Feature feature(FUNCTION_DUNGEON, [] {
    at(Moment::NewDay, beginDay);
    at(Moment::Settled, updateRedDots);
    on<msg::DungeonQueryReq>(query);
    on<msg::DungeonRefreshReq>(restart);
    on<msg::DungeonFightQueryReq>(queryFight);
    on<msg::DungeonFightChallengeReq>(challenge);
    on<msg::DungeonFightCompleteReq>(complete);
    on<msg::DungeonFightCleanReq>(sweep);
    on<msg::DungeonTreasureChestGetReq>(openBox);
    on<msg::DungeonTreasureMapQueryReq>(queryMap);
    on<msg::DungeonTreasureMapGetReq>(takeMap);
    on<msg::DungeonTreasureMapAwardReq>(digUp);
    on<msg::DungeonTreasureMapFinishReq>(leaveMap);
    on<msg::DungeonBuffQueryReq>(offerBuffs);
    on<msg::DungeonBuffGetReq>(takeBuff);
    on<msg::DungeonBuyQueryReq>(queryStore);
    on<msg::DungeonBuyGetReq>(buy);
    on<msg::DungeonBuyFinishReq>(leaveStore);
});

}

}
