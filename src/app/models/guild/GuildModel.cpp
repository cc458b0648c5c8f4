#include "app/models/guild/GuildModel.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/guild.h"
#include "app/manager/constants/items.h"
#include "app/manager/merge.h"
#include "app/manager/screens/home.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/models/guildboss/GveModel.h"
#include "message/login.pb.h"
#include "vz/ranges.h"

GuildModel::GuildModel(State state) : state_(std::move(state))
{
    // At the day change a new `GuildModel` takes over the state of the old one, and with it the model of the guild's
    // boss.
    if (!state_.gveModel)
        state_.gveModel = std::make_shared<GveModel>();
    onMessage(&GuildModel::onEnterGuildRes);
    onMessage(&GuildModel::onGuildListRes);
    onMessage(&GuildModel::onGuildInfoChangeNotify);
    onMessage(&GuildModel::onGuildJoyRedPointNotify);
    // These events only tell that the message has come.
    announce<msg::CreateGuildRes>(CREATE_GUILD_RES);
    announce<msg::ApplyGuildRes>(APPLY_GUILD_RES);
    announce<msg::AutoJoinGuildRes>(APPLY_GUILD_RES);
    announce<msg::GuildCancelApplyRes>(GUILD_CANCEL_APPLY_RES);
    announce<msg::ExitGuildRes>(EXIT_GUILD_RES);
    announce<msg::GuildInBountyNotify>(GUILD_IN_BOUNTY_NOTIFY);
    // These methods also tell which guild the request was for: `onReply` passes the request.
    onReply(&GuildModel::onApplyGuildRes);
    onReply(&GuildModel::onGuildCancelApplyRes);
    // `RoleModel` hears `GuildInfoChangeNotify` too. This event says that it now has the player's new guild and job.
    listen(app.events, GUILD_INFO_CHANGE_NOTIFY, &GuildModel::onRoleChange);
    listenToHall();
    listenToResearch();
    listenToExchange();
    listenToPackets();
    listenToHappyBuy();
}

// --- the record

void GuildModel::setGuildInfo(const std::function<void(Guild&)>& change)
{
    if (!state_.guild)
        state_.guild.emplace();
    change(*state_.guild);
    setDonateLevel(state_.guild->info.donate_level()); // kept apart, as notices bring it before there is a record
    app.events.dispatch(GUILD_INFO_CHANGE);
}

void GuildModel::setInfo(const msg::EnterGuildRes& info)
{
    setGuildInfo([&](Guild& guild) { merge(guild.info, info); });
}

int64_t GuildModel::getGuildMoney() const
{
    return state_.guild ? guildMoneyAmount(state_.guild->info.inventory()) : 0;
}

void GuildModel::setGuildMoney(int64_t amount)
{
    if (state_.guild)
        guildMoneyOf(*state_.guild->info.mutable_inventory()).set_amount(amount);
}

const table::GuildLevelInfo* GuildModel::getLevelInfoByLevel(int64_t level)
{
    return app.configUtils->getGuildLevelConfigByLevel(level);
}

// --- joining and leaving

/// Loads the record of the player's guild, whose screens he opens.
void GuildModel::EnterGuildReq()
{
    state_.hasLeftByChoice = false; // he is a member: if he ever asked to leave, that is past
    send(msg::EnterGuildReq());
}

void GuildModel::showViewPreCall(std::function<void()> call)
{
    if (state_.guild)
        return call();
    state_.enterGuildCall = std::move(call);
    EnterGuildReq();
}

void GuildModel::onEnterGuildRes(const msg::EnterGuildRes& reply)
{
    state_.isOutside = false; // the notice that the player has joined may have been lost
    setInfo(reply);
    if (auto call = std::exchange(state_.enterGuildCall, {}))
        call();
}

void GuildModel::GuildListReq(std::optional<std::string> name, std::optional<int64_t> page)
{
    msg::GuildListReq request;
    if (name)
        request.set_name(*name);
    if (page)
        request.set_page(*page);
    send(request);
}

/// Only the newest list counts: the player may have searched for another name meanwhile.
void GuildModel::onGuildListRes(const msg::GuildListRes& reply)
{
    if (!awaits<msg::GuildListReq>())
        app.events.dispatch(GUILD_LIST_RES, reply);
}

void GuildModel::CreateGuildReq(const std::string& name)
{
    ask<msg::CreateGuildReq>([&](auto& request) { request.set_name(name); });
}

void GuildModel::onApplyGuildRes(const msg::ApplyGuildRes&, const msg::ApplyGuildReq& request)
{
    app.events.dispatch(GUILD_APPLICATION, {request.guild_id(), true});
}

void GuildModel::onGuildCancelApplyRes(const msg::GuildCancelApplyRes&, const msg::GuildCancelApplyReq& request)
{
    app.events.dispatch(GUILD_APPLICATION, {request.guild_id(), false});
}

void GuildModel::ExitGuildReq()
{
    state_.hasLeftByChoice = true;
    send(msg::ExitGuildReq());
}

/// Closes the guild's screens, also those behind the present one: the way back mustn't lead to them.
static void leaveGuildScreens()
{
    if (!app.scene) // no screen is open yet
        return;
    if (vz::contains(guildViews, app.scene->getTopViewName(), [](auto view) { return std::string(view); }))
        return app.scene->openView(HOME_VIEW); // this closes all others
    for (auto name : guildViews)
        if (auto view = app.scene->getView(name))
            app.scene->pop(*view);
}

/// The player has joined a guild or is no longer a member, or the level of its donations has changed.
void GuildModel::onGuildInfoChangeNotify(const msg::GuildInfoChangeNotify& notice)
{
    constexpr int64_t TEXT_REMOVED = 2734;
    setDonateLevel(notice.guild_donate_level()); // every notice has it
    if (!notice.has_guild_id())                  // the membership hasn't changed
        return;
    bool wasOutside = std::exchange(state_.isOutside, notice.guild_id() == 0);
    bool hasJustLeft = state_.isOutside && !wasOutside; // the server repeats the notice after a lost connection
    if (!hasJustLeft)
        return;
    if (!std::exchange(state_.hasLeftByChoice, false))
        toast(TEXT_REMOVED);
    leaveGuildScreens();
}

void GuildModel::onRoleChange()
{
    if (!state_.guild)
        return;
    auto& stats = app.role().getRoleStats();
    state_.guild->info.set_id(stats.guild_id());
    state_.guild->info.set_name(stats.guild_name());
    state_.guild->info.set_job(stats.guild_job());
    app.events.dispatch(GUILD_INFO_CHANGE);
}

void GuildModel::setGuildRedStatus(int64_t function, int64_t status)
{
    state_.dots[function] = status;
    app.events.dispatch(GUILD_RED_POINT_CHANGE);
}

int64_t GuildModel::getRedByFunctionID(int64_t function) const
{
    auto dot = state_.dots.find(function);
    return dot == state_.dots.end() ? 0 : dot->second;
}
