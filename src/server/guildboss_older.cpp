#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/rules/guildboss.h"
#include "app/rules/protocol.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/developer.h"
#include "server/guildboss.h"
#include "table/guild_instance.pb.h"
#include "table/monsters.pb.h"

namespace server {

namespace {

// The older form of the guild boss: the same lion, but its prizes are kept until members claim them, and cheers make
// everybody hit harder. Only the developers' tools still lead there.

constexpr int64_t DAILY_PRIZE_DROP = 442004;

int64_t fightsToday(Player& player)
{
    auto& training = trainingOf(player);
    return std::max<int64_t>(0, guildboss::FIGHTS_A_DAY + training.bought() - training.rest());
}

msg::GuildBossInfo infoOf(Player& player, const save::GuildBoss& boss)
{
    msg::GuildBossInfo info;
    auto stage = tables().getGveInfo(boss.stage());
    auto lion = stage ? guildboss::bossNpcOf(*stage) : nullptr;
    info.set_boss_level(lion ? lion->level() : 0);
    info.set_boss_progress(progressOf(boss));
    auto fighter = fighterOf(player.server, boss);
    if (fighter && fighter.get() != &player) {
        info.set_fight_owner(fighter->info().id());
        info.set_fight_name(fighter->info().nickname());
        info.set_fight_level(fighter->level());
    }
    return info;
}

int fight(Player& player, const msg::GveEnterFightReq&, msg::GveEnterFightRes& reply)
{
    auto guild = guildOf(player);
    if (!guild)
        return proto::NOT_FOUND;
    msg::GveFightReq request;
    request.set_stage(bossOf(player.server, *guild).stage());
    msg::GveFightRes begun;
    if (int error = beginBossFight(player, request, begun))
        return error;
    trainingOf(player).set_collects(true); // the prize waits for `claimPrizes`
    *reply.mutable_fight_arg() = begun.fight_arg();
    return 0;
}

int cheer(Player& player, const msg::GveBuyBuffReq&, msg::GveBuyBuffRes&)
{
    constexpr int64_t BUFF_STEP = 5, MAX_BUFF = 50; // percent
    auto guild = guildOf(player);
    if (!guild)
        return proto::NOT_FOUND;
    auto& training = trainingOf(player);
    auto& boss = bossOf(player.server, *guild);
    if (training.buffs() >= setting("GVE_BUY_BUFF_NUM_LIMIT") || boss.buff() >= MAX_BUFF)
        return proto::LIMIT_REACHED;
    if (!player.pay({{ITEM_DIAMOND_ENTRY, setting("GVE_BUY_BUFF_COST")}}))
        return proto::NOT_ENOUGH;
    training.set_buffs(training.buffs() + 1);
    boss.set_buff(boss.buff() + BUFF_STEP);
    player.give(roll(player.server, setting("GVE_BUY_BUFF_AWARD"), player.level()));
    msg::GveBuffNotify news;
    news.set_buff_effect(boss.buff());
    player.send(news);
    forEachOtherWatcher(player, *guild, [&](Player& member) { member.send(news); });
    return 0;
}

/// A prize for whoever has used a day's free fights.
int claimDaily(Player& player, const msg::GveGetDailyAwardReq&, msg::GveGetDailyAwardRes&)
{
    auto& training = trainingOf(player);
    if (training.has_daily())
        return proto::ALREADY_DONE;
    if (fightsToday(player) < guildboss::FIGHTS_A_DAY)
        return proto::NOT_YET;
    training.set_has_daily(true);
    player.give(roll(player.server, DAILY_PRIZE_DROP, player.level()));
    return 0;
}

int claimPrizes(Player& player, const msg::GveGetAttackAwardReq&, msg::GveGetAttackAwardRes&)
{
    auto& training = trainingOf(player);
    if (training.awards().empty())
        return proto::NOT_FOUND;
    for (int64_t drop : training.awards())
        player.give(roll(player.server, drop, player.level()));
    training.clear_awards();
    return 0;
}

void beginDay(Player& player)
{
    trainingOf(player).set_has_daily(false);
    trainingOf(player).set_buffs(0);
}

Feature feature(FUNCTION_GUILD_GVE, [] {
    at(Moment::NewDay, beginDay);
    forDevelopment(fight);
    forDevelopment(cheer);
    forDevelopment(claimDaily);
    forDevelopment(claimPrizes);
});

}

void describeForOlderScreen(Player& player, const save::GuildBoss& boss, msg::GveEnterRes& reply)
{
    auto& training = trainingOf(player);
    *reply.mutable_info() = infoOf(player, boss);
    reply.set_buff_effect(boss.buff());
    reply.set_rest_fight_times(training.rest());
    reply.set_buy_fight_times(training.bought());
    reply.set_own_fight_times(fightsToday(player));
    reply.set_daily_award_drop_id(DAILY_PRIZE_DROP);
    reply.set_daily_award(training.has_daily());
    *reply.mutable_attack_awards() = training.awards();
    reply.set_buy_buff_times(training.buffs());
}

void notifyOlderScreens(Player& player, const save::Guild& guild, const save::GuildBoss& boss)
{
    forEachOtherWatcher(player, guild, [&](Player& member) {
        msg::GveChangeNotify news;
        *news.mutable_info() = infoOf(member, boss);
        *news.mutable_attack_awards() = trainingOf(member).awards();
        member.send(news);
    });
}

}
