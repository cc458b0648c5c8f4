/*
 * Handles the guild hall: members, applications, notice, log, salary, badges and donations.
 * Requests go out through `ask` or `send`, and `listenToHall` ties their replies to handlers.
 * These mostly write into `state_` first and dispatch last, so that a listener which reads the
 * model finds the new values. A reply may come while there is no guild record: most handlers then
 * skip the writing but still dispatch, while those for the hall and for the badge list can create
 * the record. Donation replies go straight to the screens without changing the state.
 */
#include "app/config/ConfigUtils.h"
#include "app/manager/constants/items.h"
#include "app/manager/events/role.h"
#include "app/manager/merge.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/models/guild/GuildModel.h"

// Has to run for each new model, also after the day change, because registrations belong to the
// object and aren't part of `State`.
void GuildModel::listenToHall()
{
    // These methods need to know what was requested: `onReply` also passes the request.
    onReply(&GuildModel::onApproveGuildApplyRes);
    onReply(&GuildModel::onGuildDonateRes);
    onReply(&GuildModel::onGuildProgressAwardRes);
    // For these the reply is enough.
    onMessage(&GuildModel::onGuildHallInfoRes);
    onMessage(&GuildModel::onQueryGuildMemberRes);
    onMessage(&GuildModel::onGuildApplyListRes);
    onMessage(&GuildModel::onGuildApproveApplyAutoRes);
    onMessage(&GuildModel::onGuildApplyLimitRes);
    onMessage(&GuildModel::onEditGuildNoticeRes);
    onMessage(&GuildModel::onGuildLogListRes);
    onMessage(&GuildModel::onGuildGetDailyAwardRes);
    onMessage(&GuildModel::onGuildBadgeBuyInfoRes);
    onMessage(&GuildModel::onGuildBuyBadgeRes);
    onMessage(&GuildModel::onGuildChangeAvatarRes);
    // These events only tell that the reply has come.
    announce<msg::GuildAppointRes>(GUILD_APPOINT_RES);
    // Nothing is removed from `state_.members` here; the list changes with the next member reply.
    announce<msg::GuildKickRes>(GUILD_KICK_RES);
    announce<msg::GuildMailRes>(GUILD_MAIL_RES);
    announce<msg::GuildMemberLevelUpRes>(GUILD_MEMBER_LEVEL_UP_RES);
    onRefusal<msg::ApproveGuildApplyRes>(&GuildModel::guildApplyListReq); // the list is outdated: loads it again
}

void GuildModel::onGuildHallInfoRes(const msg::GuildHallInfoRes& reply)
{
    msg::EnterGuildRes info; // it has the same fields
    // On the wire protobuf knows fields by number, not by name. The copy is right only while both
    // messages use the same numbers and types, so change them together.
    info.ParseFromString(reply.SerializeAsString());
    // This dispatches `GUILD_INFO_CHANGE` first; the hall's own event follows when the record is
    // complete.
    setInfo(info);
    app.events.dispatch(GUILD_HALL_INFO_RES);
}

void GuildModel::onQueryGuildMemberRes(const msg::QueryGuildMemberRes& reply)
{
    state_.members.assign(reply.members().begin(), reply.members().end());
    app.events.dispatch(QUERY_GUILD_MEMBER_RES, reply);
}

int64_t GuildModel::getGuildViceChairmanNum() const
{
    // Counts by job in the loaded list: one leader, two vice leaders and five others give 2.
    // Before the first member reply it gives 0, whatever the guild really has.
    return std::ranges::count(state_.members, int64_t{VICE_LEADER}, &msg::GuildMember::guild_job);
}

// --- applications

void GuildModel::onGuildApplyListRes(const msg::GuildApplyListRes& reply)
{
    // Without a record there is no place for the list. The event below is dispatched all the same,
    // so its listeners can't rely on a record.
    if (state_.guild) {
        auto& guild = *state_.guild;
        guild.applies.assign(reply.applies().begin(), reply.applies().end());
        guild.is_auto_approve = reply.is_auto_approve();
        guild.apply_limit = reply.apply_limit();
        guild.auto_apply_level = reply.auto_apply_level();
    }
    app.events.dispatch(SHOW_APPROVE_PANEL);
}

// The application stays in the list until the reply comes. If the server refuses, the whole list
// is loaded again instead.
void GuildModel::manageApply(int64_t owner, bool agree)
{
    ask<msg::ApproveGuildApplyReq>([&](auto& request) {
        request.set_owner(owner);
        request.set_agree(agree);
    });
}

void GuildModel::onApproveGuildApplyRes(const msg::ApproveGuildApplyRes& reply,
                                        const msg::ApproveGuildApplyReq& request)
{
    constexpr int64_t TEXT_JOINED = 48009;
    // Depends on the reply and not on `agree`: having accepted somebody doesn't by itself mean
    // that he has joined.
    if (reply.is_joined())
        toast(TEXT_JOINED);
    // The applicant's index before the removal, for the event below. With owners 7, 9 and 12 and a
    // request for 9 it is 1, and 7 and 12 remain. For an owner who isn't listed it is 3, the size
    // of the list, and without a record it stays 0.
    int place = 0;
    if (state_.guild) {
        auto& applies = state_.guild->applies;
        auto applicant = std::ranges::find(applies, request.owner(), &msg::GuildApply::owner);
        // Must come before `erase`, which invalidates the iterator.
        place = static_cast<int>(applicant - applies.begin());
        // Erasing `end()` would be undefined behaviour, and the list may have been replaced since
        // the request.
        if (applicant != applies.end())
            applies.erase(applicant);
        // Sent after a rejection too, although only an acceptance can add a member.
        QueryGuildMemberReq();
    }
    app.events.dispatch(UPDATE_APPLY_PANEL_AFTER_MANAGE, {place, request.agree()});
    app.events.dispatch(UPDATE_AFTER_CHANGE_APPLY_LIMIT); // no screen listens to it
}

// None of the three values is stored here. The record gets them with the next application list.
void GuildModel::requestApplyAuto(bool open, int64_t approveLevel, int64_t limitLevel)
{
    ask<msg::GuildApproveApplyAutoReq>([&](auto& request) {
        request.set_open(open);
        request.set_level(approveLevel);
        request.set_limit_level(limitLevel);
    });
}

void GuildModel::onGuildApplyLimitRes(const msg::GuildApplyLimitRes& reply)
{
    constexpr int64_t TEXT_LIMIT_CHANGED = 2267;
    toast(TEXT_LIMIT_CHANGED);
    // The limit comes from the reply, so the record has the value that the server reports.
    if (state_.guild)
        state_.guild->apply_limit = reply.limit_level();
    app.events.dispatch(UPDATE_AFTER_CHANGE_APPLY_LIMIT);
}

void GuildModel::openSetLevelLimitDialog(bool isAuto, JoinSettings::Type type)
{
    app.events.dispatch(OPEN_SET_COME_GUILD_LEVEL_LIMIT_DIALOG, {isAuto, type});
}

// --- members

void GuildModel::GuildAppointReq(int64_t owner, int64_t job)
{
    ask<msg::GuildAppointReq>([&](auto& request) {
        request.set_owner(owner);
        request.set_job(job);
    });
}

void GuildModel::EditGuildNoticeReq(const std::string& notice)
{
    ask<msg::EditGuildNoticeReq>([&](auto& request) { request.set_notice(notice); });
}

void GuildModel::onEditGuildNoticeRes(const msg::EditGuildNoticeRes& reply)
{
    constexpr int64_t TEXT_NOTICE_CHANGED = 2289;
    // Takes the text of the reply, which is what the server has returned, even if it differs from
    // what the player typed.
    if (state_.guild)
        state_.guild->info.set_notice(reply.notice());
    toast(TEXT_NOTICE_CHANGED);
    app.events.dispatch(GUILD_CHANGE_NOTICE);
}

void GuildModel::GuildMailReq(const std::string& body)
{
    ask<msg::GuildMailReq>([&](auto& request) { request.set_body(body); });
}

void GuildModel::onGuildLogListRes(const msg::GuildLogListRes& reply)
{
    // If the reply has no batch, protobuf gives a default one with no logs, and the stored log
    // becomes empty.
    auto& logs = reply.logbatch().logs();
    state_.logs.assign(logs.begin(), logs.end());
    app.events.dispatch(GUILD_LOG_LIST_RES);
}

void GuildModel::onGuildGetDailyAwardRes(const msg::GuildGetDailyAwardRes& reply)
{
    // Only the amount of the first prize is used, and it is shown as gold: a first prize of 500
    // gives one entry of 500 gold. `prizes(0)` needs the check, as an empty list has no such
    // element.
    if (!reply.prizes().empty()) // the salary is gold
        app.events.dispatch(PRIZES_GAINED, {{.entry = ITEM_GOLD_ENTRY, .amount = reply.prizes(0).amount()}});
    // Marks the salary as taken even if the reply has no prize, and before the event that tells of
    // the new state.
    if (state_.guild)
        state_.guild->info.set_is_salary(true);
    app.events.dispatch(GUILD_SALARY_GET_STATE_CHANGE);
    app.events.dispatch(GUILD_GET_DAILY_AWARD_RES);
}

// --- badges

void GuildModel::onGuildBadgeBuyInfoRes(const msg::GuildBadgeBuyInfoRes& reply)
{
    bool isEmpty = reply.ByteSizeLong() == 0; // the reply of an older server, which doesn't know the request
    // Copying an empty reply would set badge and frame to 0 and clear the buyers and the
    // inventory. Otherwise `setGuildInfo` stores the data even if there was no record yet.
    if (!isEmpty)
        setGuildInfo([&](Guild& guild) {
            guild.info.set_badge(reply.badge());
            guild.info.set_frame(reply.frame());
            *guild.info.mutable_badge_buyer_name() = reply.badge_buyer_name();
            *guild.info.mutable_inventory() = reply.inventory();
        });
    // Opens the panel also after an empty reply, with whatever the record already has.
    app.events.dispatch(OPEN_GUILD_BADGE_PANEL);
}

void GuildModel::onGuildBuyBadgeRes(const msg::GuildBuyBadgeRes& reply)
{
    // The reply names the badge, but the inventory lists items, so the row is needed to get from
    // one id to the other.
    auto row = app.configUtils->getGuildBadgeConfig(reply.badge_entry());
    if (state_.guild && row) // without a record, `setGuildInfo` would make one with nothing but this badge
        setGuildInfo([&](Guild& guild) {
            // This entry makes `isHaveFormInventory` true for the badge's item without loading the
            // inventory again.
            auto& owned = *guild.info.add_inventory();
            owned.set_entry(row->item_entry());
            owned.set_amount(1);
            guild.info.set_member_max(reply.max_member());
            guild.info.add_badge_buyer_name(app.role().getNickName());
            // The new badge is also the one the guild now wears.
            guild.info.set_badge(reply.badge_entry());
        });
    app.events.dispatch(BUY_BADGE_SUCCESS, reply.badge_entry());
}

bool GuildModel::isHaveFormInventory(int64_t item) const
{
    // Looks for an entry and ignores its amount, so an entry with amount 0 counts as owned. False
    // without a record.
    return state_.guild && std::ranges::count(state_.guild->info.inventory(), item, &msg::GuildItem::entry) > 0;
}

void GuildModel::requestSaveBadge(int64_t badge, int64_t frame)
{
    // The event is the same as after a successful save, so a screen that waits for it goes on
    // without a request.
    if (!badge && !frame) // nothing has changed
        return void(app.events.dispatch(UPDATE_AFTER_CHANGE_BADGE_EVENT));
    msg::GuildChangeAvatarReq request;
    // Leaves the field out instead of sending 0. With badge 0 and frame 3 the request has only the
    // frame.
    if (badge)
        request.set_badge_entry(badge);
    if (frame)
        request.set_frame_entry(frame);
    send(request);
}

void GuildModel::onGuildChangeAvatarRes(const msg::GuildChangeAvatarRes& reply)
{
    // A part that wasn't changed comes as 0 and mustn't overwrite the stored one. A reply with
    // badge 0 and frame 3 changes only the frame.
    if (state_.guild && reply.badge_entry() > 0)
        state_.guild->info.set_badge(reply.badge_entry());
    if (state_.guild && reply.frame_entry() > 0)
        state_.guild->info.set_frame(reply.frame_entry());
    app.events.dispatch(UPDATE_AFTER_CHANGE_BADGE_EVENT);
}

// --- donations

const table::GuildDonateInfo* GuildModel::getDonateInfoByClass(int64_t donateClass)
{
    return app.configUtils->row<table::GuildDonateInfo>(donateClass);
}

/// Ignores a level that the table doesn't have.
void GuildModel::setDonateLevel(int64_t level)
{
    constexpr int64_t FIRST = 1;
    // Level 0 becomes 1. If the table ended at 10, level 12 would find no row below and the former
    // level would stay.
    level = std::max(level, FIRST); // messages without a level give 0
    if (getLevelInfoByLevel(level))
        state_.donateLevel = level;
}

std::vector<PrizeBox> GuildModel::getDonateProInfo() const
{
    auto row = getLevelInfoByLevel(state_.donateLevel);
    // No boxes if the table lacks the level, which can only concern the initial 1, as later levels
    // are checked before they are stored.
    return row ? prizeBoxesOf(Setting(row->donate_progress_award())) : std::vector<PrizeBox>();
}

void GuildModel::onGuildDonateRes(const msg::GuildDonateRes& reply, const msg::GuildDonateReq& request)
{
    // The class is taken from the request and travels with the reply, so the listener knows which
    // donation was made.
    app.events.dispatch(UPDATE_AFTER_GUILD_DONATE, {reply, request.class_()});
}

void GuildModel::onGuildProgressAwardRes(const msg::GuildProgressAwardRes& reply,
                                         const msg::GuildProgressAwardReq& request)
{
    // Likewise the index tells the listener which box was opened; the model itself keeps no mark
    // of it.
    app.events.dispatch(UPDATE_AFTER_GET_DONATE_PRO_BOX, {reply, request.idx()});
}
