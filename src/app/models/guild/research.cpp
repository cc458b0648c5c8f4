/*
 * Keeps two sets of tech levels: the guild's, inside the guild record, and the player's own, by
 * tech entry in ownTechs. A full reply replaces its set, while a level-up or limit-up reply
 * patches one entry. Those two handlers take the entry from the request, which onReply hands them
 * along with the reply.
 */
#include "app/config/ConfigUtils.h"
#include "app/models/guild/GuildModel.h"

void GuildModel::listenToResearch()
{
    onMessage(&GuildModel::onGuildTechInfoRes);
    onMessage(&GuildModel::onPlayerGuildTechQueryRes);
    onReply(&GuildModel::onPlayerGuildTechLevelUpRes);
    onReply(&GuildModel::onGuildTechLimitUpRes);
    forwardAs<msg::GuildTechUnlockNotify>(UPDATE_FOR_TECH_UNLOCK_NOTIFY);
}

void GuildModel::onGuildTechInfoRes(const msg::GuildTechInfoRes& reply)
{
    setGuildInfo([&](Guild& guild) {
        guild.techs.assign(reply.techs().begin(), reply.techs().end());
        // A reply without a job leaves the known one in place instead of resetting it to 0.
        if (reply.has_job())
            guild.info.set_job(reply.job());
    });
    app.events.dispatch(GUILD_INFO_TECH_RES);
}

void GuildModel::onPlayerGuildTechQueryRes(const msg::PlayerGuildTechQueryRes& reply)
{
    if (reply.tech().empty()) // the reply of an older server, which doesn't know the request
        return;
    state_.ownTechs.clear();
    for (auto& tech : reply.tech())
        state_.ownTechs[tech.tech_entry()] = tech.level();
    app.events.dispatch(GET_GUILD_TECH_INFO_EVENT);
}

void GuildModel::onPlayerGuildTechLevelUpRes(const msg::PlayerGuildTechLevelUpRes& reply,
                                             const msg::PlayerGuildTechLevelUpReq& request)
{
    state_.ownTechs[request.entry()] = reply.level_now();
    app.events.dispatch(UPDATE_AFTER_UP_PLAYER_TECH_LEVEL, {request.entry(), reply.level_now()});
}

void GuildModel::onGuildTechLimitUpRes(const msg::GuildTechLimitUpRes& reply, const msg::GuildTechLimitUpReq& request)
{
    setGuildMoney(reply.money());
    // Without a loaded guild there is no tech to patch, but the money and the event still go
    // through.
    if (state_.guild)
        for (auto& tech : state_.guild->techs)
            if (tech.tech_entry() == request.entry())
                tech.set_limit(reply.limit());
    app.events.dispatch(UPDATE_AFTER_UP_TECH_LEVEL, {request.entry(), reply.limit()});
}
