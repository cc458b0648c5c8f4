#include "app/manager/constants/activities.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/notices.h"
#include "app/manager/constants/stores.h"
#include "app/models/RoleModel.h"
#include "app/models/activity/ActivityModel.h"
#include "app/models/role/RoleState.h"
#include "app/models/role/rows.h"
#include "app/rules/ladder.h"
#include "app/rules/vip.h"
#include "message/crossteam.pb.h"
#include "message/recruit.pb.h"
#include "vz/Clock.h"
#include "vz/Storage.h"
#include "vz/at.h"

namespace {

constexpr int64_t INVITATION_VISIBLE_SECONDS = 180;

int64_t now()
{
    return vz::Clock::get().serverTime();
}

bool isWithin(const msg::ClientActivitySwitch& window)
{
    return window.start_time() <= now() && now() <= window.end_time();
}

}

bool RoleModel::isRunningIfTimed(int64_t function) const
{
    constexpr int64_t TIMED[] = {FUNCTION_SHAKE_DIAMOND, FUNCTION_FESTIVAL,       FUNCTION_TUENTABLE,
                                 FUNCTION_LIMIT_HERO,    FUNCTION_GUILD_HAPPYBUY, FUNCTION_LIMIT_DRAGON_CRYSTAL};
    if (!vz::contains(TIMED, function))
        return true;
    return app.activityModel && app.activityModel->isGMActivityIconVisible(function);
}

bool RoleBase::getFlag(int64_t function) const
{
    auto found = state_.openFlags.find(function);
    return found != state_.openFlags.end() && found->second;
}

/// Checks whether an activity of the operators opens the function now. `GameScene` calls this every second, because the
/// server sends no message when an activity begins or ends.
void RoleModel::updateFlag(int64_t function)
{
    state_.openFlags[function] = std::ranges::any_of(state_.simpleData, [&](auto& activity) {
        return activity.info.client_mark() == function && isWithin(activity.info.sw());
    });
}

const msg::DiscountActivity* RoleModel::getDistanceInfoByFuncId(int64_t function) const
{
    auto found = state_.discounts.find(function);
    return found == state_.discounts.end() ? nullptr : &found->second;
}

void RoleModel::setHomeUIActivityRed(int64_t function, bool on)
{
    if (on)
        state_.homeActivityDots.insert(function);
    else
        state_.homeActivityDots.erase(function);
}

bool RoleModel::updateLimiteGodFlag()
{
    auto& window = state_.timedHero;
    state_.timedHeroIsOpen = window && window->start_time_show() <= now() && now() <= window->end_time_show();
    return state_.timedHeroIsOpen;
}

int64_t RoleBase::getActivityDropValueByType(int64_t kind) const
{
    for (auto& drop : state_.activityDrops)
        if (drop.acd_type() == kind && isWithin(drop.switch_()))
            return drop.acd_value() + 1;
    return 1;
}

// --- growth fund and rebate

void RoleModel::fundInfoReq()
{
    send(msg::FundQueryReq());
}

void RoleModel::markFundBought()
{
    if (!state_.fund) // the server's reply with the state of the fund never came
        state_.fund.emplace();
    state_.fund->set_purchased(true);
}

void RoleModel::markFundClaimed(int tier)
{
    if (!state_.fund)
        return;
    while (state_.fund->award_status_size() < tier)
        state_.fund->add_award_status(false);
    state_.fund->set_award_status(tier - 1, true);
}

/// Whether the growth fund is still shown. It disappears when the player has bought it and claimed all its prizes.
bool RoleModel::isShowFund() const
{
    if (!state_.fund || !state_.fund->purchased())
        return true;
    int64_t claimed = std::ranges::count(state_.fund->award_status(), true);
    if (claimed == 0) // even if the settings list no prizes
        return true;
    return claimed < std::ssize(app.configUtils->getVariable("FUND_INFO").pairs());
}

void RoleModel::markLoginClaimed(int64_t days)
{
    for (auto& row : state_.loginAccumulate)
        if (row.carnival_entry() == days) // here it is the number of days, in spite of its name
            row.set_stats(LOGIN_CLAIMED);
}

/// Whether the growth fund has a red dot: after the purchase when a prize can be claimed, before it when the player
/// hasn't looked at the offer today.
bool RoleModel::getFundRedPotState() const
{
    if (!state_.fund)
        return false;
    if (state_.fund->purchased())
        return canClaimFund();
    auto lastSeenOn = vz::Storage::get().getItem("fund_rodpot_lasttime");
    return lastSeenOn != today();
}

bool RoleModel::canClaimFund() const
{
    if (!state_.fund || !state_.fund->purchased())
        return false;
    int tier = 0;
    for (auto& prize : app.configUtils->getVariable("FUND_INFO").pairs()) {
        bool claimed = vz::at(state_.fund->award_status(), tier);
        if (!claimed && !prize.empty() && static_cast<double>(getRoleLevel()) >= prize[0])
            return true;
        tier++;
    }
    return false;
}

void RoleModel::payBackReq()
{
    if (state_.stats.pay_back_status() != PAY_BACK_DONE)
        send(msg::QueryPayBackPlayerReq());
}

/// Keeps the player's refund, which a panel shows until he claims it. Without a refund, the panel's icon goes.
void RoleModel::dealPayBack(const msg::QueryPayBackPlayerRes& reply)
{
    if (reply.pay_count() == 0) {
        setPayBack(); // notes that no refund is left to claim
        app.events.dispatch(REFRESH_HOME_LEFT_BTNS);
        return;
    }
    state_.payBack = reply;
}

void RoleModel::payBackAwardReq()
{
    send(msg::PayBackAwardReq());
}

// --- lucky wish

void RoleModel::reqLuckWish()
{
    send(msg::LotteryQueryReq());
}

void RoleModel::dealLuckWish(const msg::LotteryQueryRes& reply)
{
    constexpr int PICKS = 3;
    bool isUnclaimed = reply.has_award_status() && !reply.award_status(); // without a status there is nothing to claim
    bool canClaimYesterday = reply.yesterday_numbers_size() > 0 && isUnclaimed;
    bool canPickToday = reply.today_numbers_size() != PICKS;
    state_.luckWishDot = canClaimYesterday || canPickToday;
    app.events.dispatch(WISH_LUCK_PANEL_OPEN, reply);
}

// --- invitations to team rooms

/// Another player invites this one to his room. Only his latest invitation is kept.
void RoleModel::onGeneralTeamInviteNotify(const msg::GeneralTeamInviteNotify& notice)
{
    auto& invites = state_.teamInvites[{notice.kind(), notice.sub_kind()}];
    auto fromHim =
        std::ranges::find(invites, notice.leader().owner(), [](auto& invite) { return invite.leader.owner(); });
    if (fromHim == invites.end())
        fromHim = invites.emplace(invites.begin());
    *fromHim = {.id = notice.room_id(), .created = now(), .leader = notice.leader()};
    app.events.dispatch(SHOW_NOTIFY_TIPS, {NOTIFY_HALVANE, notice}); // the only mode with such rooms
}

const std::vector<TeamInvite>& RoleModel::getTeamInviteList(int64_t kind, int64_t subKind)
{
    auto& invites = state_.teamInvites[{kind, subKind}];
    std::erase_if(invites, [](auto& invite) { return now() - invite.created >= INVITATION_VISIBLE_SECONDS; });
    return invites;
}

void RoleModel::ignoreOneInviteTeam(int64_t kind, int64_t subKind, std::string_view room)
{
    auto& invites = state_.teamInvites[{kind, subKind}];
    auto found = std::ranges::find(invites, room, &TeamInvite::id);
    if (found != invites.end())
        invites.erase(found);
}

// --- other

/// How many times the player can still refresh a store's goods for free today.
int64_t RoleModel::getStoreFreeTimeByEntry(int64_t store) const
{
    if (store == STORE_JIANG_HUN_ENTRY) // the soul store
        return state_.stats.soul_store_free_cnt();
    if (store == STORE_SHEN_HUN_ENTRY) // the star store
        return state_.stats.star_store_free_cnt();
    return 0; // other stores have no free refreshes
}

/// Whether the ladder is open. It opens at certain hours, and rests between them. On Sundays it stays closed.
RoleModel::Ladder RoleModel::getRealTimePVPState() const
{
    constexpr int SUNDAY = 7;
    if (app.timeUtils.getTodayWeekNum() == SUNDAY) // not `Season::isOver`, which is true from Saturday evening on
        return Ladder::OffSeason;
    return ladder::seasonAt(now()).isOpen ? Ladder::Open : Ladder::Rest;
}

void RoleModel::gachaWeekHeroReq()
{
    send(msg::GachaWeekHeroReq());
}
