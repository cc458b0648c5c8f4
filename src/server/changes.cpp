#include "server/changes.h"
#include "app/models/logic/constants.h"
#include "app/rules/differences.h"
#include "app/rules/notification.h"
#include "app/rules/protocol.h"
#include "app/rules/rates.h"
#include "message/arena.pb.h"
#include "message/bounty.pb.h"
#include "message/hero.pb.h"
#include "message/lineup.pb.h"
#include "message/mine.pb.h"
#include "message/player.pb.h"
#include "save/guildboss.pb.h"
#include "server/growth.h"
#include "vz/ranges.h"
#include <compare>
#include <optional>
#include <ranges>

namespace server {

namespace {

using namespace differences;

constexpr const Values* SENDS_ALL = nullptr; // no values from before, so every field counts as changed

/// Sends the daily stages whose flag has changed, with their values in the order of `NOTIFY_DST`. Nothing uses that
/// flag yet, but the client keeps it. A new stage isn't sent, because the client adds it by itself after the first win.
void compareDailyStages(Deltas& deltas, const List<msg::DailyStageRecord>& before,
                        const List<msg::DailyStageRecord>& after)
{
    constexpr int64_t COMPLETE = 1; // always: only stages that were won are listed
    auto known = byKey(before, &msg::DailyStageRecord::entry);
    for (auto& stage : after)
        if (auto old = known.find(stage.entry()); old != known.end() && old->second->flag() != stage.flag())
            compare(deltas, proto::DAILY_STAGE_CHANGED, stage.entry(), SENDS_ALL, {COMPLETE, stage.flag()});
}

// --- the values of each record, which the client knows by their order

/// In the order of `NOTIFY_P`.
Values playerValues(const msg::RoleInfo& player)
{
    return {player.level(), player.xp(), player.vip(), player.vip_xp(), player.ability()};
}

/// In the order of `NOTIFY_PS`.
Values statsValues(const msg::RoleStats& stats)
{
    return {stats.last_energy_retime(),
            stats.last_spell_point_retime(),
            stats.last_stage_entry(),
            stats.last_stage_elite_entry(),
            UNUSED,
            UNUSED,
            stats.last_explore_fight_retime(),
            stats.last_soul_store_retime(),
            stats.soul_store_free_cnt(),
            stats.change_nickname_cnt(),
            stats.last_star_store_retime(),
            stats.star_store_free_cnt(),
            stats.last_power_retime(),
            UNUSED,
            stats.dipper_box_stat()};
}

/// In the order of `NOTIFY_DS`.
Values dailyValues(const msg::DailyStats& daily)
{
    return {daily.task_score(),     daily.task_score_status(),   daily.buy_energy_times(),
            daily.buy_gold_times(), daily.buy_gold_box_status(), daily.buy_power_times()};
}

/// In the order of `NOTIFY_H`.
Values heroValues(const msg::HeroRecord& hero)
{
    constexpr int SPELLS = 3, STAR_ITEMS = 4; // each with a field of its own
    Values values{hero.grade(), hero.star(),    hero.star_level(), hero.xp(),
                  hero.level(), hero.ability(), hero.friendship()};
    for (int id :
         {logic::UNIT_ATTR_MAX_HP, logic::UNIT_ATTR_ATTACK, logic::UNIT_ATTR_DEFENCE, logic::UNIT_ATTR_AGILITY})
        values.push_back(std::llround(attribute(hero, id)));
    for (int id : {logic::UNIT_ATTR_CRIT_PROB, logic::UNIT_ATTR_ANTI_CRIT_PROB, logic::UNIT_ATTR_BLOCK_PROB,
                   logic::UNIT_ATTR_ANTI_BLOCK_PROB, logic::UNIT_ATTR_GIVE_DMG_MUL, logic::UNIT_ATTR_GET_DMG_MUL,
                   logic::UNIT_ATTR_IGNORE_DEFENCE_MUL})
        values.push_back(std::llround(attribute(hero, id) * RATE_UNIT));
    values.push_back(hero.normal_attack_spell());
    append(values, hero.spells(), SPELLS);
    values.insert(values.end(), {hero.aureole(), hero.advance_exp(), hero.advance_level()});
    append(values, hero.star_items(), STAR_ITEMS);
    values.push_back(hero.quality());
    return values;
}

/// In the order of `NOTIFY_E`.
Values equipValues(const msg::HeroEquipRecord& equip)
{
    return {equip.position(),     equip.quality(),      equip.exp(),       equip.level(),
            equip.awaken_level(), equip.refine_level(), equip.refine_exp()};
}

/// In the order of `NOTIFY_ST`.
Values stageValues(const msg::StageRecord& stage)
{
    return {stage.star(), stage.reset_cnt(), stage.rest_cnt()};
}

/// In the order of `NOTIFY_CHP`.
Values chapterValues(const msg::ChapterRecord& chapter)
{
    return {chapter.stars()};
}

/// In the order of `NOTIFY_TK`.
Values taskValues(const msg::TaskRecord& task)
{
    return {task.entry(), task.progress(), task.status()};
}

/// In the order of `NOTIFY_CNV`.
Values carnivalValues(const msg::CarnivalTaskData& task)
{
    return {task.carnival_entry(), task.progress(), task.stats()};
}

Values dipperValues(const msg::DipperTask& task)
{
    return {task.entry(), task.progress(), task.status()};
}

/// Of a bond between heroes. Its fields have no names: the client reads them in this order.
Values fetterValues(const msg::HeroFetterRecord& fetter)
{
    constexpr int PARTNERS = 3;
    Values values{fetter.entry(), fetter.hero(), fetter.level(), fetter.status()};
    append(values, fetter.conds(), PARTNERS);
    append(values, fetter.actives(), PARTNERS);
    return values;
}

/// Sends all items whose amount has changed, as pairs of item and amount; 0 when it is gone.
void compareItems(Deltas& deltas, const List<msg::InventoryItem>& before, const List<msg::InventoryItem>& after)
{
    std::map<int64_t, int64_t> amounts;
    for (auto& item : before)
        amounts[item.entry()] = item.amount();
    msg::NotificationDelta delta;
    auto tell = [&delta](int64_t entry, int64_t amount) { delta.add_data(entry), delta.add_data(amount); };
    for (auto& item : after) {
        auto old = amounts.find(item.entry());
        if (old == amounts.end() || old->second != item.amount())
            tell(item.entry(), item.amount());
        if (old != amounts.end())
            amounts.erase(old);
    }
    for (auto& [entry, amount] : amounts)
        if (amount != 0)
            tell(entry, 0);
    if (delta.data().empty())
        return;
    delta.set_ident(proto::ITEM_CHANGED);
    delta.set_flags(""); // in other notifications, they say which fields follow
    *deltas.Add() = std::move(delta);
}

Values dotsOf(const Deltas& kept, int64_t kind)
{
    constexpr int MAXIMUM = 64;
    Values dots(MAXIMUM);
    for (auto& delta : kept)
        if (delta.ident() == kind)
            forEachField(delta, MAXIMUM, [&](int field, int64_t value) { dots[static_cast<size_t>(field)] = value; });
    return dots;
}

void compareDots(Deltas& deltas, const Deltas& before, const Deltas& after)
{
    for (auto& delta : after) {
        auto old = dotsOf(before, delta.ident());
        compare(deltas, static_cast<Kind>(delta.ident()), 0, &old, dotsOf(after, delta.ident()));
    }
}

/// A new hero is sent whole, in a message of its own. Of the others only the changes are sent.
void compareHeroes(Deltas& deltas, const msg::QueryMyselfHeroRes& before, const msg::QueryMyselfHeroRes& after,
                   std::vector<std::unique_ptr<Message>>& messages)
{
    auto known = byKey(before.heroes(), &msg::HeroRecord::entry);
    for (auto& hero : after.heroes()) {
        auto old = known.find(hero.entry());
        if (old == known.end()) {
            auto got = std::make_unique<msg::HeroGetNotify>();
            *got->mutable_hero() = hero;
            messages.push_back(std::move(got));
            continue;
        }
        auto values = heroValues(*old->second);
        compare(deltas, proto::HERO_CHANGED, hero.entry(), &values, heroValues(hero));
        for (int i = 0; i < hero.equips_size(); i++) {
            auto equip = equipValues(i < old->second->equips_size() ? old->second->equips(i) : msg::HeroEquipRecord());
            // The first field, the position, always goes along: it says which piece is meant.
            compare(deltas, proto::EQUIP_CHANGED, hero.entry(), &equip, equipValues(hero.equips(i)), FIRST);
        }
        // The client replaces a whole bond, so it needs all values.
        compare(deltas, proto::FETTER_CHANGED, old->second->fetters(), hero.fetters(), &msg::HeroFetterRecord::entry,
                fetterValues, ALL);
    }
}

}

/// In the order of `NOTIFY_BS`.
static Values bountyValues(const msg::BountyStats& stats)
{
    return {stats.points(),       stats.rest_num(),   stats.refresh_cnt(),        stats.rank(),
            stats.guild_points(), stats.guild_rank(), stats.points_reward_stats()};
}

/// Sends the counters of a player's guild that have changed. There are none while the guild's screen is closed. When it
/// opens, a single empty one notes that, and soon after all are filled in.
static void compareCounters(Deltas& deltas, Kind kind, const google::protobuf::RepeatedField<int64_t>& before,
                            const google::protobuf::RepeatedField<int64_t>& after)
{
    bool areFilledIn = after.size() > 1;
    if (!areFilledIn)
        return;
    bool isFirstTime = before.size() != after.size();
    Values old(before.begin(), before.end());
    compare(deltas, kind, 0, isFirstTime ? SENDS_ALL : &old, Values(after.begin(), after.end()));
}

/// In the order of `NOTIFY_AP`.
static Values arenaValues(const msg::ArenaEnterRes& arena)
{
    auto& player = arena.player();
    auto& stats = arena.player_stats();
    return {player.rank(),           player.snapshot_rank(), player.win_times(),   player.lose_times(),
            stats.snapshot_awards(), stats.refresh_times(),  stats.fight_times(),  stats.rest_fight_times(),
            stats.buy_fight_times(), stats.score(),          stats.score_awards(), UNUSED,
            stats.rank_down()};
}

/// In the order of `NOTIFY_MI`.
static Values mineralValues(const msg::MineralInfo& point)
{
    return {UNUSED,
            point.mineral_id(),
            point.mineral_entry(),
            point.status(),
            point.isoccupy(),
            point.canchoice(),
            point.prototect_time(),
            point.occupy_time(),
            point.occupy_lineup(),
            point.defence_add()};
}

static void compareRole(Deltas& deltas, const msg::QueryMyselfRes& before, const msg::QueryMyselfRes& after,
                        std::vector<std::unique_ptr<Message>>& messages)
{
    compareItems(deltas, before.inventory(), after.inventory());
    compare(deltas, proto::PLAYER_CHANGED, before.player(), after.player(), playerValues);
    compare(deltas, proto::PLAYER_STATS_CHANGED, before.player_stats(), after.player_stats(), statsValues);
    compare(deltas, proto::DAILY_STATS_CHANGE, before.daily_stats(), after.daily_stats(), dailyValues);
    // The client replaces a whole wish task, so it needs all values. It looks for the task among today's and
    // yesterday's.
    compare(deltas, proto::DIPPER_TASK_CHANGED, before.dipper_tasks(), after.dipper_tasks(), &msg::DipperTask::entry,
            dipperValues, ALL);
    compare(deltas, proto::DIPPER_TASK_CHANGED, before.prev_dipper_tasks(), after.prev_dipper_tasks(),
            &msg::DipperTask::entry, dipperValues, ALL);
    compareDots(deltas, before.notifications(), after.notifications());
    if (std::ranges::equal(before.player().units(), after.player().units()))
        return;
    auto lineup = std::make_unique<msg::PlayerLineupNotify>();
    *lineup->mutable_units() = after.player().units();
    messages.push_back(std::move(lineup));
}

static void compareStages(Deltas& deltas, const msg::QueryMyselfStageRes& before, const msg::QueryMyselfStageRes& after)
{
    compare(deltas, proto::STAGE_CHANGED, before.stages(), after.stages(), &msg::StageRecord::entry, stageValues);
    compare(deltas, proto::CHAPTER_CHANGED, before.chapters(), after.chapters(), &msg::ChapterRecord::entry,
            chapterValues);
    compareDailyStages(deltas, before.daily_stage(), after.daily_stage());
}

static void compareTasks(Deltas& deltas, const msg::QueryMyselfActivityRes& before,
                         const msg::QueryMyselfActivityRes& after)
{
    compare(deltas, proto::TASK_CHANGED, before.tasks(), after.tasks(), &msg::TaskRecord::entry, taskValues, FIRST);
    // The client replaces a whole carnival task, so it needs all values. Of other tasks it keeps what isn't sent.
    compare(deltas, proto::CARNIVAL_CHANGED, before.carnival(), after.carnival(),
            &msg::CarnivalTaskData::carnival_entry, carnivalValues, ALL);
}

/// Sends the points of the mine that have changed in the player's room. When he enters another room, the reply holds
/// all of its points.
static void compareMine(Deltas& deltas, const msg::MiningRoomInfo& before, const msg::MiningRoomInfo& after)
{
    bool isSameRoom = before.room_id() == after.room_id();
    if (isSameRoom)
        compare(deltas, proto::MINING_MINERAL_CHAGE, before.minerals(), after.minerals(), &msg::MineralInfo::mineral_id,
                mineralValues);
}

/// Calls with a message as it was and as it is, if the transaction has touched it.
template<class Type, class Call>
static void ifChanged(const Transaction& transaction, State& state, Call call)
{
    if (auto before = state.before<Type>(transaction))
        call(*before, state.get<Type>());
}

std::vector<std::unique_ptr<Message>> changes(const Transaction& transaction, State& state)
{
    std::vector<std::unique_ptr<Message>> messages;
    auto notification = std::make_unique<msg::ClientNotification>();
    Deltas& deltas = *notification->mutable_notifications();
    ifChanged<msg::QueryMyselfHeroRes>(transaction, state, [&](auto& before, auto& after) {
        compareBelongings(deltas, before, after); // artifacts come before the heroes that wear them
        compareHeroes(deltas, before, after, messages);
    });
    ifChanged<msg::QueryMyselfRes>(transaction, state,
                                   [&](auto& before, auto& after) { compareRole(deltas, before, after, messages); });
    ifChanged<msg::QueryMyselfStageRes>(transaction, state,
                                        [&](auto& before, auto& after) { compareStages(deltas, before, after); });
    ifChanged<msg::QueryMyselfActivityRes>(transaction, state,
                                           [&](auto& before, auto& after) { compareTasks(deltas, before, after); });
    ifChanged<msg::ArenaEnterRes>(transaction, state, [&](auto& before, auto& after) {
        compare(deltas, proto::ARENA_PLAYER_CHANGED, before, after, arenaValues);
    });
    ifChanged<msg::BountyEnterRes>(transaction, state, [&](auto& before, auto& after) {
        compare(deltas, proto::BOUNTY_CHANGE, before.stats(), after.stats(), bountyValues);
    });
    ifChanged<msg::MiningQueryRes>(transaction, state, [&](auto& before, auto& after) {
        compareMine(deltas, before.room_info(), after.room_info());
    });
    ifChanged<save::GuildLife>(transaction, state, [&](auto& before, auto& after) {
        compareCounters(deltas, proto::GUILD_INFO_CHANGE, before.counters(), after.counters());
    });
    ifChanged<save::GuildTraining>(transaction, state, [&](auto& before, auto& after) {
        compareCounters(deltas, proto::GVE_CHANGE, before.counters(), after.counters());
    });
    if (!deltas.empty())
        messages.push_back(std::move(notification));
    return messages;
}

namespace {

/// Brings changes up to date. They have to come from the newest to the oldest, so that the first value of a field is
/// its newest one.
class NewestValues
{
public:
    void refresh(msg::NotificationDelta& delta);

private:
    struct Field
    {
        int64_t kind, record;
        int64_t piece; // of a hero's equipment; 0 in all other records
        int64_t field; // or the item whose amount it is
        auto operator<=>(const Field&) const = default;
    };

    void refreshValue(msg::NotificationDelta& delta, int64_t piece, int64_t field, int index);

    std::map<Field, int64_t> newest_;
};

void NewestValues::refresh(msg::NotificationDelta& delta)
{
    // These stay as they were. Their first value says whether the record exists: with the newest one, the message that
    // adds a record could turn into one that removes it.
    constexpr Kind REMOVABLE[] = {proto::ARTIFACT_CHANGE, proto::ELEMENT_SPRITE_CHANGE, proto::ELEMENT_JEWEL_CHANGE,
                                  proto::DRAGON_CRYSTAL_CHANGE};
    constexpr int64_t NO_PIECE = 0;
    if (vz::contains(REMOVABLE, delta.ident()))
        return;
    if (delta.ident() == proto::ITEM_CHANGED) {
        for (int i = 0; i + 1 < delta.data_size(); i += 2) // pairs of an item and its amount
            refreshValue(delta, NO_PIECE, delta.data(i), i + 1);
        return;
    }
    int64_t piece = delta.ident() == proto::EQUIP_CHANGED ? delta.data(proto::EQUIP_POSITION) : NO_PIECE;
    int all = static_cast<int>(delta.flags().size()) * 8; // a bit for each field
    int next = 0;
    forEachField(delta, all, [&](int field, int64_t) { refreshValue(delta, piece, field, next++); });
}

/// Sets the value at `index` to the newest one of that field.
void NewestValues::refreshValue(msg::NotificationDelta& delta, int64_t piece, int64_t field, int index)
{
    auto [value, isNewest] = newest_.try_emplace(Field{delta.ident(), delta.refer(), piece, field}, delta.data(index));
    if (!isNewest)
        delta.set_data(index, value->second);
}

}

void refreshValues(const std::vector<msg::ClientNotification*>& notifications)
{
    NewestValues newest;
    for (auto* notification : notifications | std::views::reverse)
        for (auto& delta : *notification->mutable_notifications() | std::views::reverse)
            newest.refresh(delta);
}

void setRedDot(State& state, int64_t kind, int field, int64_t value)
{
    auto dots = dotsOf(state.get<msg::QueryMyselfRes>().notifications(), kind);
    auto& dot = dots[static_cast<size_t>(field)];
    if (dot.value_or(0) == value) // a dot that was never set is off
        return;
    dot = value;
    auto& kept = *state.change<msg::QueryMyselfRes>().mutable_notifications();
    auto same = std::ranges::find(kept, kind, &msg::NotificationDelta::ident);
    if (same != kept.end())
        kept.erase(same);
    compare(kept, static_cast<Kind>(kind), 0, SENDS_ALL, dots); // adds all dots of this kind again
}

void setRedDot(State& state, proto::NOTIFY_RP dot, int64_t value)
{
    setRedDot(state, proto::RED_POINT_CHANGED, dot, value);
}

void setRedDot(State& state, proto::NOTIFY_ERP dot, int64_t value)
{
    setRedDot(state, proto::EXTRA_RED_POINT_CHANGED, dot, value);
}

void setRedDot(State& state, proto::NOTIFY_CRP dot, int64_t value)
{
    setRedDot(state, proto::CROSS_RED_POINT_CHANGED, dot, value);
}

void setRedDot(State& state, proto::NOTIFY_AN dot, int64_t value)
{
    setRedDot(state, proto::ACTIVITY_CHANGE, dot, value);
}

}
