#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/items.h"
#include "app/rules/protocol.h"
#include "app/rules/reddots.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/changes.h"
#include "server/guild.h"
#include "table/guild.pb.h"

// A guild researches levels of its techs with its money. Each member learns these levels with coins of their own.

namespace server {

namespace {

/// What the player has learned of a tech, created on first use.
msg::PlayerGuildTech& ownTech(Player& player, int64_t tech)
{
    auto& techs = *player.state.change<save::GuildLife>().mutable_tech();
    auto known = std::ranges::find(techs, tech, &msg::PlayerGuildTech::tech_entry);
    if (known != techs.end())
        return *known;
    techs.Add()->set_tech_entry(tech);
    return *techs.rbegin();
}

msg::GuildTech* guildTech(save::Guild* guild, int64_t tech)
{
    if (!guild)
        return nullptr;
    auto& techs = *guild->mutable_techs();
    auto found = std::ranges::find(techs, tech, &msg::GuildTech::tech_entry);
    return found == techs.end() ? nullptr : &*found;
}

int query(Player& player, const msg::GuildTechInfoReq&, msg::GuildTechInfoRes& reply)
{
    auto guild = guildOf(player);
    if (!guild)
        return proto::NOT_FOUND;
    *reply.mutable_techs() = guild->techs();
    reply.set_job(guild->jobs().at(player.info().id()));
    return 0;
}

int queryOwn(Player& player, const msg::PlayerGuildTechQueryReq&, msg::PlayerGuildTechQueryRes& reply)
{
    for (auto& row : tables().getTable<table::GuildTechInfo>())
        *reply.add_tech() = ownTech(player, row.entry());
    return 0;
}

/// Raises the player's own level of a tech, up to the level that the guild has researched.
int learn(Player& player, const msg::PlayerGuildTechLevelUpReq& request, msg::PlayerGuildTechLevelUpRes& reply)
{
    auto tech = guildTech(guildOf(player), request.entry());
    if (!tech)
        return proto::NOT_FOUND;
    auto& own = ownTech(player, request.entry());
    auto step = guildTechRow(request.entry(), own.level() + 1);
    if (!step || own.level() >= tech->limit())
        return proto::LIMIT_REACHED;
    if (!player.pay({{ITEM_GUILD_TOKEN, step->cost_player_coin()}}))
        return proto::NOT_ENOUGH;
    own.set_level(own.level() + 1);
    reply.set_level_now(own.level());
    return 0;
}

/// Raises the level up to which members can learn a tech, as far as the guild's own level allows.
int research(Player& player, const msg::GuildTechLimitUpReq& request, msg::GuildTechLimitUpRes& reply)
{
    auto guild = guildOf(player);
    auto tech = guildTech(guild, request.entry());
    if (!tech || !may(*guild, player.info().id(), MAY_RESEARCH))
        return proto::NOT_FOUND;
    auto step = guildTechRow(request.entry(), tech->limit() + 1);
    if (!step || tech->limit() >= tech->can_limit())
        return proto::LIMIT_REACHED;
    auto& money = guildMoneyOf(*guild);
    if (money.amount() < step->cost_guild_money())
        return proto::NOT_ENOUGH;
    money.set_amount(money.amount() - step->cost_guild_money());
    tech->set_limit(tech->limit() + 1);
    logAndNotify(player.server, *guild, LOG_RESEARCHED,
                 {player.info().nickname(), std::to_string(request.entry()), std::to_string(tech->limit())});
    reply.set_money(money.amount());
    reply.set_limit(tech->limit());
    reloadListsOfOtherMembers(player); // their list of techs shows the new limit and the guild's money
    return 0;
}

bool canLearn(Player& player, const msg::GuildTech& tech)
{
    auto& own = player.state.get<save::GuildLife>().tech();
    auto known = std::ranges::find(own, tech.tech_entry(), &msg::PlayerGuildTech::tech_entry);
    int64_t level = known == own.end() ? 0 : known->level();
    auto step = guildTechRow(tech.tech_entry(), level + 1);
    return step && level < tech.limit() && player.amount(ITEM_GUILD_TOKEN) >= step->cost_player_coin();
}

bool canResearch(const save::Guild& guild, const msg::GuildTech& tech)
{
    auto step = guildTechRow(tech.tech_entry(), tech.limit() + 1);
    return step && tech.limit() < tech.can_limit() &&
           guildMoneyAmount(guild.record().inventory()) >= step->cost_guild_money();
}

void updateRedDots(Player& player)
{
    auto guild = guildToRead(player);
    bool learns = guild && std::ranges::any_of(guild->techs(), [&](auto& tech) { return canLearn(player, tech); });
    bool researches = guild && may(*guild, player.info().id(), MAY_RESEARCH) &&
                      std::ranges::any_of(guild->techs(), [&](auto& tech) { return canResearch(*guild, tech); });
    setRedDot(player.state, proto::RED_GUILD_TECH_STUDY, learns);
    setRedDot(player.state, proto::RED_GUILD_TECH, researches);
}

Feature feature(FUNCTION_GUILD_TECH, [] {
    on<msg::GuildTechInfoReq>(query);
    on<msg::PlayerGuildTechQueryReq>(queryOwn);
    on<msg::PlayerGuildTechLevelUpReq>(learn);
    on<msg::GuildTechLimitUpReq>(research);
    at(Moment::Settled, updateRedDots);
});

}

}
