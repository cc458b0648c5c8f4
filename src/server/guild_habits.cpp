#include "app/rules/protocol.h"
#include "message/guild.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/guild.h"

namespace server {

namespace {

/// Sends a request as a player would, by the same rules.
template<class Reply, class Request>
int asks(Player& resident, const Request& request)
{
    Reply reply;
    return handlerOf(request)->call(resident, request, &reply);
}

/// Bots join guilds with players in them, and the more likely, the more places are free. The others have enough
/// members.
int lookForGuild(Player& resident)
{
    constexpr int64_t PASSED_BY = 1300; // a guild with one free place draws one bot in so many
    auto& server = resident.server;
    std::map<int64_t, const save::Guild*> open;
    for (auto [id, guild] : guilds(server))
        if (!std::ranges::all_of(guild->jobs(), [](auto& member) { return Residents::isOne(member.first); }))
            open[id] = guild;
    for (auto& [id, guild] : open) {
        int64_t free = mostMembers(*guild) - std::ssize(guild->jobs()) - guild->applies_size();
        if (server.chance.between(1, PASSED_BY) > free)
            continue;
        msg::ApplyGuildReq request;
        request.set_guild_id(id);
        return asks<msg::ApplyGuildRes>(resident, request);
    }
    return proto::NOT_YET;
}

/// Donates as much as possible. By the evening the bots have filled the day's last chest.
int donate(Player& resident)
{
    constexpr int64_t MOST = 3;
    msg::GuildDonateReq request;
    request.set_class_(MOST);
    return asks<msg::GuildDonateRes>(resident, request);
}

/// Researches any art, if the guild has the money for it.
int research(Player& resident)
{
    auto guild = guildOf(resident);
    if (!may(*guild, resident.info().id(), MAY_RESEARCH))
        return proto::NOT_HERE;
    msg::GuildTechLimitUpReq request;
    auto which = resident.server.chance.between(0, guild->techs_size() - 1);
    request.set_entry(guild->techs(static_cast<int>(which)).tech_entry());
    return asks<msg::GuildTechLimitUpRes>(resident, request);
}

/// Each bot comes some times a day. It donates the first time.
int visit(Player& resident)
{
    if (!guildOf(resident))
        return lookForGuild(resident);
    bool hasDonated = resident.state.look<save::GuildLife>().donate_class();
    return hasDonated ? research(resident) : donate(resident);
}

void beginDay(Player& resident)
{
    resident.state.change<save::GuildLife>().set_donate_class(0);
}

constexpr int64_t EVERY = 90, GUILDS_FROM = 11;
const Habit visits({.name = "guild",
                    .from = GUILDS_FROM,
                    .every = EVERY,
                    .act = visit,
                    .beginDay = beginDay,
                    .atMost = 24 * HOUR / EVERY});

}

}
