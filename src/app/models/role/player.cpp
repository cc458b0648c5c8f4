/*
 * Keeps the player's own record, statistics and daily counters in `state_`. Whole messages from
 * the server replace or merge these records, while the handlers that `apply` calls write single
 * values through tables of setters, in which a setter's place is its field's number. Another part
 * compares eight-byte ids with the player and his guild. The last part works out what the player
 * had before a level-up: it relies on `levelBefore`, which `playerChanged` has to set before
 * `setOldEnergyAndPower` runs.
 */
#include "app/manager/constants/fights.h"
#include "app/models/RoleModel.h"
#include "app/models/role/RoleState.h"
#include "app/models/role/fields.h"
#include "app/models/role/rows.h"
#include "app/rules/protocol.h"
#include "app/rules/vip.h"
#include "message/guild.pb.h"
#include "table/player.pb.h"
#include "vz/Clock.h"
#include "vz/bits.h"

std::string today()
{
    return vz::dateText("%x", vz::localDate(vz::Clock::get().serverTime()));
}

namespace {

/// An id that is valid on all servers: two numbers of four bytes each. The second is the server's district, or says
/// whether an arena's opponent is a robot.
struct CrossId
{
    uint32_t first = 0;
    uint32_t second = 0;
};

std::optional<CrossId> readId(std::string_view bytes)
{
    // Too few bytes give no id, so the callers' comparisons fail instead of reading past the end.
    // Bytes after the eighth are ignored.
    if (bytes.size() < 8)
        return {};
    // The lowest byte comes first: 2C 01 00 00 gives 0x2C + (0x01 << 8) = 44 + 256 = 300. Without
    // the cast to `uint8_t`, a byte from 0x80 up could be negative as a `char` and fill the higher
    // bits with ones.
    auto number = [&](size_t at) {
        uint32_t value = 0;
        for (size_t i = 0; i < 4; i++)
            value |= static_cast<uint32_t>(static_cast<uint8_t>(bytes[at + i])) << 8 * i;
        return value;
    };
    return CrossId{number(0), number(4)};
}

}

void RoleModel::updateRoleInfo(const msg::RoleInfo& role)
{
    auto former = std::exchange(state_.role, role);
    if (!role.has_team_spell() && former.has_team_spell()) // the server may leave out this one
        state_.role.set_team_spell(former.team_spell());
    state_.role.set_level(clampedLevel(role.level()));
    // With both levels equal, `setOldEnergyAndPower` adds up no gains until a level-up is
    // notified.
    state_.levelBefore = state_.role.level();
    setLineInfo(FIGHT_TYPE_LEVEL, mainLineup()); // notes who is in the main line-up, and announces it
}

void RoleModel::updateRoleStats(const msg::RoleStats& stats)
{
    // Fields that the server doesn't send keep their values.
    state_.stats.MergeFrom(stats);
}

const msg::DailyStats& RoleBase::getDailyStats() const
{
    // Before the first daily values arrive, callers get protobuf's shared default message. A
    // reference to that one doesn't follow later changes, so don't keep it.
    return state_.daily ? *state_.daily : msg::DailyStats::default_instance();
}

std::string RoleBase::getRoleIDAndDistrict() const
{
    return std::to_string(getRoleId()) + std::to_string(getDistrict());
}

void RoleModel::playerStatsChanged(const Delta& delta)
{
    using Stats = msg::RoleStats;
    // The null entries hold places: removing one would shift all later setters to wrong fields.
    static constexpr void (Stats::*SETTERS[])(int64_t) = {&Stats::set_last_energy_retime,
                                                          &Stats::set_last_spell_point_retime,
                                                          &Stats::set_last_stage_entry,
                                                          &Stats::set_last_stage_elite_entry,
                                                          nullptr, // the title isn't shown anywhere
                                                          nullptr, // no field has this number
                                                          &Stats::set_last_explore_fight_retime,
                                                          &Stats::set_last_soul_store_retime,
                                                          &Stats::set_soul_store_free_cnt,
                                                          &Stats::set_change_nickname_cnt,
                                                          &Stats::set_last_star_store_retime,
                                                          &Stats::set_star_store_free_cnt,
                                                          &Stats::set_last_power_retime,
                                                          nullptr, // the arena's store has no free refreshes
                                                          &Stats::set_dipper_box_stat};
    forEachField(delta, std::size(SETTERS), [&state = state_](int field, int64_t value) {
        if (auto set = SETTERS[field])
            (state.stats.*set)(value);
    });
    // Goes out at once, whichever fields have changed, whereas `PLAYER_STATS_CHANGED` waits for
    // the rest of the notification.
    if (state_.isInitSuccess)
        app.events.dispatch(STORE_FREE_TIME_CHANGE);
}

void RoleModel::dailyStatsChanged(const Delta& delta)
{
    using Daily = msg::DailyStats;
    constexpr void (Daily::*SETTERS[])(int64_t) = {&Daily::set_task_score,          &Daily::set_task_score_status,
                                                   &Daily::set_buy_energy_times,    &Daily::set_buy_gold_times,
                                                   &Daily::set_buy_gold_box_status, &Daily::set_buy_power_times};
    if (!state_.daily)
        state_.daily.emplace();
    copyFields(delta, *state_.daily, SETTERS);
    // `dealNotification` reads this flag after the last change, so the tasks' red dots are worked
    // out once for each notification.
    tasksChanged_ = true;
}

void RoleModel::avatarFrameChange(const Delta& delta)
{
    constexpr int FRAME = 0, COUNT = 2; // the second value isn't used
    if (delta.data_size() < COUNT)
        return;
    setRoleFrame(delta.data(FRAME));
    // This event is also sent while the game loads; `ROLE_FRAME_CHANGE` isn't.
    app.events.dispatch(PLAYER_HEAD_INFO_CHANGE_EVENT);
}

void RoleModel::onGuildInfoChangeNotify(const msg::GuildInfoChangeNotify& notice)
{
    auto& stats = state_.stats;
    // Presence decides, not the value: a 0 that was sent is stored, and a field that was left out
    // keeps its old value.
    if (notice.has_guild_id())
        stats.set_guild_id(notice.guild_id());
    if (notice.has_guild_name())
        stats.set_guild_name(notice.guild_name());
    if (notice.has_guild_job())
        stats.set_guild_job(notice.guild_job());
    if (notice.has_guild_level())
        stats.set_guild_level(notice.guild_level());
    app.events.dispatch(GUILD_INFO_CHANGE_NOTIFY);
}

void RoleModel::setCommonStatus(int64_t marker)
{
    state_.stats.set_common_stats(vz::withBit(state_.stats.common_stats(), marker));
}

bool RoleModel::getCommonStatus(int64_t marker) const
{
    return vz::hasBit(state_.stats.common_stats(), marker);
}

bool RoleBase::equalGuid(std::string_view guid) const
{
    auto id = readId(guid);
    // Both halves must match, because the role's number alone doesn't tell the district.
    return id && id->first == getRoleId() && id->second == getDistrict();
}

bool RoleBase::equalGuildId(std::string_view guid) const
{
    auto id = readId(guid);
    return id && id->first == state_.stats.guild_id() && id->second == getDistrict();
}

RoleModel::ArenaId RoleModel::getArenaIdByRuid(std::string_view ruid)
{
    auto id = readId(ruid);
    // Any second number but 0 sets the flag: 300 and 1 give {300, true}. An unreadable id gives an
    // empty `ArenaId`.
    return id ? ArenaId{id->first, id->second != 0} : ArenaId{};
}

double RoleBase::getVipTimes(int64_t privilege) const
{
    return static_cast<double>(privilegeAt(privilege, getVip()));
}

double RoleBase::getVipMaxTimes(int64_t privilege) const
{
    auto row = app.configUtils->getVipInfo(privilege);
    // The last value in the row counts, whatever the player's own VIP level is. A missing or empty
    // row gives 0.
    return row && row->vip_size() > 0 ? Setting(row->vip(row->vip_size() - 1)).number() : 0;
}

/// Each level-up gives the player energy and vitality ("power"). Computes how much he had before the last one, for the
/// panel that shows what he has gained.
void RoleModel::setOldEnergyAndPower()
{
    int64_t energy = 0, vitality = 0;
    // The row of the level that is left holds the gain: from level 10 to 12, rows 10 and 11 are
    // added up.
    for (int64_t level = state_.levelBefore; level < getRoleLevel(); level++) {
        auto row = app.configUtils->getPlayerInfo(level);
        if (!row)
            break; // beyond the highest level
        energy += row->recovery_energy();
        vitality += row->recovery_power();
    }
    auto before = [](int64_t now, int64_t gained) {
        bool hasSpentSome = now < gained; // then nobody knows how much he had
        // With a gain of 120, 150 now means 30 before, but 100 now stays 100 rather than becoming
        // -20.
        return hasSpentSome ? now : now - gained;
    };
    state_.energyBefore = before(getEnergy(), energy);
    state_.vitalityBefore = before(getVitality(), vitality);
}

RoleModel::PlayerBefore RoleModel::getLastPlayerInfo() const
{
    // Vitality comes before energy here. Both come from `int64_t` amounts, so the compiler
    // wouldn't notice a swap.
    return {state_.levelBefore, state_.vitalityBefore, state_.energyBefore};
}
