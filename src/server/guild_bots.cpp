#include "app/rules/protocol.h"
#include "message/guild.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/guild.h"

namespace server {

namespace {

/// Sends a request as a player would, by the same rules.
template<class Reply, class Request>
int sendAsBot(Player& bot, const Request& request)
{
    Reply reply;
    return handlerOf(request)->call(bot, request, &reply);
}

/// Takes back an application that nobody will answer, because a bot can only have three. False when there is none.
bool withdraw(Player& bot)
{
    for (int64_t asked : bot.state.get<save::GuildLife>().asked())
        if (!hasApprover(bot.server, bot.server.state.get<save::Guild>(asked))) {
            msg::GuildCancelApplyReq request;
            request.set_guild_id(asked);
            return sendAsBot<msg::GuildCancelApplyRes>(bot, request) == proto::OK;
        }
    return false;
}

bool answers(Player& bot, const save::Guild& guild)
{
    bool isAccepted = guild.is_auto_approve() && bot.level() >= guild.auto_apply_level();
    return isAccepted || hasApprover(bot.server, guild);
}

/// A bot without a guild may apply to one that has players. The more places are free there, the more bots apply.
int joinAsBot(Player& bot)
{
    constexpr int64_t BOTS_FOR_ONE_PLACE = 1300; // one of them applies for each free place
    auto& server = bot.server;
    if (withdraw(bot)) // it may apply to another guild on its next visit
        return 0;
    for (auto [id, guild] : guilds(server)) {
        bool hasPlayers = !std::ranges::all_of(guild->jobs(), [](auto& member) { return isBot(member.first); });
        if (!hasPlayers)
            continue;
        int64_t free = maxMembers(*guild) - std::ssize(guild->jobs()) - guild->applies_size();
        bool applies = server.botRandom.between(1, BOTS_FOR_ONE_PLACE) <= free;
        if (!applies || !answers(bot, *guild))
            continue;
        msg::ApplyGuildReq request;
        request.set_guild_id(id);
        return sendAsBot<msg::ApplyGuildRes>(bot, request);
    }
    return proto::NOT_YET;
}

/// Donates as much as possible: so the bots have filled the day's last box by the evening.
int donateAsBot(Player& bot)
{
    constexpr int64_t LARGEST_DONATION = 3;
    msg::GuildDonateReq request;
    request.set_class_(LARGEST_DONATION);
    return sendAsBot<msg::GuildDonateRes>(bot, request);
}

/// Researches any tech, if the guild has the money for it.
int researchAsBot(Player& bot)
{
    auto guild = guildOf(bot);
    if (!may(*guild, bot.info().id(), MAY_RESEARCH))
        return proto::NOT_HERE;
    msg::GuildTechLimitUpReq request;
    auto which = bot.server.botRandom.between(0, guild->techs_size() - 1);
    request.set_entry(guild->techs(static_cast<int>(which)).tech_entry());
    return sendAsBot<msg::GuildTechLimitUpRes>(bot, request);
}

/// Each bot comes some times a day. It donates the first time.
int visitAsBot(Player& bot)
{
    if (!guildOf(bot))
        return joinAsBot(bot);
    bool hasDonated = bot.state.get<save::GuildLife>().donate_class();
    return hasDonated ? researchAsBot(bot) : donateAsBot(bot);
}

void beginDay(Player& bot)
{
    bot.state.change<save::GuildLife>().set_donate_class(0);
}

constexpr int64_t INTERVAL = 90, GUILD_MIN_LEVEL = 11;
const BotRoutine visits({.name = "guild",
                         .from = GUILD_MIN_LEVEL,
                         .every = INTERVAL,
                         .act = visitAsBot,
                         .beginDay = beginDay,
                         .atMost = 24 * HOUR / INTERVAL});
}

}
