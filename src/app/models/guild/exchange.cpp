#include "app/config/ConfigUtils.h"
#include "app/manager/constants/functions.h"
#include "app/manager/events/role.h"
#include "app/manager/gained.h"
#include "app/models/RoleBase.h"
#include "app/models/guild/GuildModel.h"
#include "table/guild.pb.h"
#include "table/heroes.pb.h"

void GuildModel::listenToExchange()
{
    onMessage(&GuildModel::onGuildExchangeQueryRes);
    onMessage(&GuildModel::onGuildExchangeActiveRes);
    onReply(&GuildModel::onGuildExchangeGiveRes); // only to own requests: `givenStones_` has what they gave
    onRefusal<msg::GuildExchangeGiveRes>(&GuildModel::GuildExchangeQueryReq);
    onMessage(&GuildModel::onGuildExchangeNotify);
    onMessage(&GuildModel::onGuildNewExchangeNotify);
    forwardAs<msg::GuildExchangeOwnerNotify>(GUILD_EXCHANGE_OWNER_NOTIFY);
}

const msg::GuildExchange* GuildModel::getExchangeInfoByID(int64_t id) const
{
    auto found = state_.exchanges.find(id);
    return found == state_.exchanges.end() ? nullptr : &found->second;
}

/// How many soul stones of a hero a member can ask the others for, and what they get for giving one. That depends on
/// the hero's quality. Null for other items.
static const table::GuildExchangeInfo* termsOf(int64_t stone)
{
    auto hero = app.configUtils->getHeroInfoByEntry(stone); // a hero and his stone have the same id
    return hero ? app.configUtils->getGuildExchangeConfigByTalent(hero->quality()) : nullptr;
}

int64_t GuildModel::stonesWanted(const msg::GuildExchange& exchange)
{
    // After a gift of the player only `rest_cnt` is up to date, after a gift of somebody else only `progress`: the
    // lower number is the newer one.
    int64_t wanted = exchange.rest_cnt();
    if (auto terms = termsOf(exchange.hero_stone()))
        wanted = std::min(wanted, terms->stone_get() - exchange.progress());
    return std::max<int64_t>(0, wanted);
}

GuildModel::Help GuildModel::getOutlineHelp() const
{
    auto& helpers = state_.exchange.helper_outline();
    return {state_.exchange.hero_stone(), {helpers.begin(), helpers.end()}};
}

void GuildModel::onGuildExchangeQueryRes(const msg::GuildExchangeQueryRes& reply)
{
    bool isEmpty = reply.ByteSizeLong() == 0; // the reply of an older server, which doesn't know the request
    if (!isEmpty) {
        state_.exchange = reply;
        state_.exchanges.clear();
        for (auto& exchange : reply.exchanges())
            state_.exchanges[exchange.id()] = exchange;
        app.events.dispatch(EXCHANGE_REST_SUPPORT_CHANGE);
    }
    constexpr int64_t NO_DOT = 0; // the player sees the exchanges now
    setGuildRedStatus(FUNCTION_GUILD_EXCHANGE, NO_DOT);
    app.events.dispatch(GUILD_EXCHANGE_QUERY_RES);
}

/// The player has asked the other members for soul stones, at the time `my_created`. After a while he can ask again.
void GuildModel::onGuildExchangeActiveRes(const msg::GuildExchangeActiveRes& reply)
{
    state_.exchange.set_my_created(reply.my_created());
    app.events.dispatch(GUILD_EXCHANGE_ACTIVE_RES);
}

/// Counts the stone as given at once. Before the reply comes, the stone leaves the player's bag, and the list is drawn
/// again.
void GuildModel::GuildExchangeGiveReq(int64_t exchange, int64_t stone)
{
    givenStones_[exchange] = stone;
    ask(&msg::GuildExchangeGiveReq::set_ex_id, exchange);
    if (auto found = state_.exchanges.find(exchange); found != state_.exchanges.end())
        found->second.set_rest_cnt(stonesWanted(found->second) - 1);
}

void GuildModel::onGuildExchangeGiveRes(const msg::GuildExchangeGiveRes& reply)
{
    state_.exchange.set_rest_support(reply.rest_support());
    app.events.dispatch(EXCHANGE_REST_SUPPORT_CHANGE);
    if (auto terms = termsOf(givenStones_[reply.ex_id()]))
        showGained(app.role().getItemsByDropId(terms->drop()));
    app.events.dispatch(GUILD_EXCHANGE_GIVE_RES, reply.ex_id());
}

/// Another member has given a stone, or an exchange has ended.
void GuildModel::onGuildExchangeNotify(const msg::GuildExchangeNotify& notice)
{
    if (!notice.has_exchange())
        return;
    int64_t id = notice.exchange().id();
    bool hasEnded = !notice.valid();
    if (hasEnded)
        state_.exchanges.erase(id);
    if (auto running = state_.exchanges.find(id); running != state_.exchanges.end())
        running->second.set_progress(notice.exchange().progress());
    else
        app.events.dispatch(GUILD_EXCHANGE_DATA_NEW); // the list is shown again, without this exchange
    app.events.dispatch(GUILD_EXCHANGE_DATA_CHANGE);
}

void GuildModel::onGuildNewExchangeNotify(const msg::GuildNewExchangeNotify& notice)
{
    if (!notice.has_exchange())
        return;
    state_.exchanges[notice.exchange().id()] = notice.exchange();
    app.events.dispatch(GUILD_EXCHANGE_DATA_NEW);
    app.events.dispatch(GUILD_EXCHANGE_DATA_CHANGE);
}
