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

/// Icons of timed activities are only visible while the operators let them run.
bool RoleModel::isActivityIconVisible(int64_t function) const
{
    constexpr int64_t TIMED[] = {FUNCTION_SHAKE_DIAMOND, FUNCTION_FESTIVAL,       FUNCTION_TUENTABLE,
                                 FUNCTION_LIMIT_HERO,    FUNCTION_GUILD_HAPPYBUY, FUNCTION_LIMIT_DRAGON_CRYSTAL};
    return !vz::contains(TIMED, function) ||
           (app.activityModel && app.activityModel->isGMActivityIconVisible(function));
}

/// Whether an activity of the operators opens this function, as of the last `updateFlag`.
bool RoleBase::getFlag(int64_t function) const
{
    auto found = state_.openFlags.find(function);
    return found != state_.openFlags.end() && found->second;
}

/// Activities begin and end by the clock, without a message from the server.
void RoleModel::updateFlag(int64_t function)
{
    state_.openFlags[function] = std::ranges::any_of(state_.simpleData, [&](auto& activity) {
        return activity.info.client_mark() == function && isWithin(activity.info.sw());
    });
}

/// The function's discount; null without one.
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

/// How many times as much as usual a mode gives, during an activity of the operators.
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
    if (!state_.fund) // the reply to `fundInfoReq` never came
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

/// Whether the growth fund is shown: until everything in it has been claimed.
bool RoleModel::isShowFund() const
{
    auto tiers = static_cast<int64_t>(app.configUtils->getVariable("FUND_INFO").pairs().size());
    if (!state_.fund || !state_.fund->purchased())
        return true;
    int64_t claimed = std::ranges::count(state_.fund->award_status(), true);
    bool hasClaimedAll = claimed > 0 && claimed >= tiers;
    return !hasClaimedAll;
}

void RoleModel::markLoginClaimed(int64_t day)
{
    for (auto& row : state_.loginAccumulate)
        if (row.carnival_entry() == day)
            row.set_stats(LOGIN_CLAIMED);
}

/// Before the purchase, the fund has a red dot until the player has looked at it on that day.
bool RoleModel::getFundRedPotState() const
{
    if (!state_.fund)
        return false;
    return state_.fund->purchased() ? canClaimFund() : vz::Storage::get().getItem("fund_rodpot_lasttime") != today();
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

void RoleModel::dealPayBack(const msg::QueryPayBackPlayerRes& reply)
{
    if (reply.pay_count() == 0) { // nothing has to be paid back
        setPayBack();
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
    bool canClaim = reply.yesterday_numbers_size() > 0 && reply.has_award_status() && !reply.award_status();
    state_.luckWishDot = canClaim || reply.today_numbers_size() != PICKS;
    app.events.dispatch(WISH_LUCK_PANEL_OPEN, reply);
}

// --- invitations to team rooms

void RoleModel::onGeneralTeamInviteNotify(const msg::GeneralTeamInviteNotify& notice)
{
    auto& invites = state_.teamInvites[{notice.kind(), notice.sub_kind()}];
    auto known =
        std::ranges::find(invites, notice.leader().owner(), [](auto& invite) { return invite.leader.owner(); });
    if (known == invites.end())
        known = invites.emplace(invites.begin());
    *known = {notice.room_id(), now(), notice.leader()};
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
    if (store == STORE_JIANG_HUN_ENTRY)
        return state_.stats.soul_store_free_cnt();
    return store == STORE_SHEN_HUN_ENTRY ? state_.stats.star_store_free_cnt() : 0;
}

RoleModel::Ladder RoleModel::getRealTimePVPState() const
{
    constexpr int SUNDAY = 7;
    if (app.timeUtils.getTodayWeekNum() == SUNDAY)
        return Ladder::OffSeason;
    return ladder::seasonAt(now()).isOpen ? Ladder::Open : Ladder::Rest;
}

void RoleModel::gachaWeekHeroReq()
{
    send(msg::GachaWeekHeroReq());
}
