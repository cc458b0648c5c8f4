#include "app/config/ConfigUtils.h"
#include "app/models/guild/GuildModel.h"

void GuildModel::hearResearch()
{
    hear(&GuildModel::onTechs);
    hear(&GuildModel::onOwnTechs);
    hear(&GuildModel::onLearned);
    hear(&GuildModel::onResearched);
    tell(UPDATE_FOR_TECH_UNLOCK_NOTIFY);
}

void GuildModel::onTechs(const msg::GuildTechInfoRes& reply)
{
    setGuildInfo([&](Guild& guild) {
        guild.techs.assign(reply.techs().begin(), reply.techs().end());
        if (reply.has_job())
            guild.info.set_job(reply.job());
    });
    app.events.dispatch(GUILD_INFO_TECH_RES);
}

void GuildModel::onOwnTechs(const msg::PlayerGuildTechQueryRes& reply)
{
    if (reply.tech().empty())
        return;
    state_.ownTechs.clear();
    for (auto& tech : reply.tech())
        state_.ownTechs[tech.tech_entry()] = tech.level();
    app.events.dispatch(GET_GUILD_TECH_INFO_EVENT);
}

void GuildModel::requestPlayerTechLevel(int64_t tech)
{
    learnt_ = tech;
    ask(&msg::PlayerGuildTechLevelUpReq::set_entry, tech);
}

void GuildModel::onLearned(const msg::PlayerGuildTechLevelUpRes& reply)
{
    state_.ownTechs[learnt_] = reply.level_now();
    app.events.dispatch(UPDATE_AFTER_UP_PLAYER_TECH_LEVEL, {learnt_, reply.level_now()});
}

void GuildModel::requestTechLevel(int64_t tech)
{
    researched_ = tech;
    ask(&msg::GuildTechLimitUpReq::set_entry, tech);
}

void GuildModel::onResearched(const msg::GuildTechLimitUpRes& reply)
{
    setGuildMoney(reply.money());
    if (state_.guild)
        for (auto& tech : state_.guild->techs)
            if (tech.tech_entry() == researched_)
                tech.set_limit(reply.limit());
    app.events.dispatch(UPDATE_AFTER_UP_TECH_LEVEL, {researched_, reply.limit()});
}

const table::GuildTechLevelup* GuildModel::getTechStep(int64_t tech, int64_t level)
{
    for (auto& row : app.configUtils->getGuildTechLevelInfoByEntry(tech))
        if (row.level() == level)
            return &row;
    return nullptr;
}
