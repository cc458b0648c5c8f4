/*
 * Declares the events that carry guild news and panel requests between the code that learns of
 * them and the screens that react. Many have no payload: they only say that something happened,
 * and a listener has to fetch the current data elsewhere, such as from the guild model. Others
 * hand on a server message whole, or a small struct that puts a reply together with the number it
 * belongs to. Each group follows one part of the guild, from joining to shared purchases.
 */
#pragma once
#include "app/rules/displayInfo.h"
#include "message/guild.pb.h"
#include "vz/Events.h"

// Events of the guild model.

/// The guild's record has changed.
inline constexpr vz::Event<> GUILD_INFO_CHANGE{"GUILD_INFO_CHANGE"};

// --- joining and leaving
inline constexpr vz::Event<> CREATE_GUILD_RES{"CREATE_GUILD_RES"};
inline constexpr vz::Event<msg::GuildListRes> GUILD_LIST_RES{"GUILD_LIST_RES"};
inline constexpr vz::Event<> APPLY_GUILD_RES{"APPLY_GUILD_RES"};
inline constexpr vz::Event<> GUILD_CANCEL_APPLY_RES{"GUILD_CANCEL_APPLY_RES"};
// Names the guild and tells both outcomes apart in one event, which the two empty replies above
// can't do. For example, {7, true} means that an application to guild 7 is pending, and {7, false}
// that it no longer is.
struct Application
{
    int64_t guild = 0;
    bool isWaiting = false; // false: it was withdrawn
};
inline constexpr vz::Event<Application> GUILD_APPLICATION{"GUILD_APPLICATION"};
inline constexpr vz::Event<> EXIT_GUILD_RES{"EXIT_GUILD_RES"};
inline constexpr vz::Event<> GUILD_IN_BOUNTY_NOTIFY{"GUILD_IN_BOUNTY_NOTIFY"};
inline constexpr vz::Event<> GUILD_RED_POINT_CHANGE{"GUILD_RED_POINT_CHANGE"};

// --- the hall
inline constexpr vz::Event<> GUILD_HALL_INFO_RES{"GUILD_HALL_INFO_RES"};
// The one event of this group that hands on a server message; a listener gets the members from the
// payload itself.
inline constexpr vz::Event<msg::QueryGuildMemberRes> QUERY_GUILD_MEMBER_RES{"QUERY_GUILD_MEMBER_RES"};
inline constexpr vz::Event<> GUILD_APPOINT_RES{"GUILD_APPOINT_RES"};
inline constexpr vz::Event<> GUILD_KICK_RES{"GUILD_KICK_RES"};
inline constexpr vz::Event<> GUILD_CHANGE_NOTICE{"GUILD_CHANGE_NOTICE"};
inline constexpr vz::Event<> GUILD_MAIL_RES{"GUILD_MAIL_RES"};
inline constexpr vz::Event<> GUILD_LOG_LIST_RES{"GUILD_LOG_LIST_RES"};
inline constexpr vz::Event<> GUILD_MEMBER_LEVEL_UP_RES{"GUILD_MEMBER_LEVEL_UP_RES"};
inline constexpr vz::Event<> GUILD_GET_DAILY_AWARD_RES{"GUILD_GET_DAILY_AWARD_RES"};
inline constexpr vz::Event<> GUILD_SALARY_GET_STATE_CHANGE{"GUILD_SALARY_GET_STATE_CHANGE"};
inline constexpr vz::Event<> SHOW_APPROVE_PANEL{"SHOW_APPROVE_PANEL"};
struct ApplicationDecided
{
    // An index, not a player's id, so it only fits as long as sender and listener count through
    // the same list in the same order.
    int index = 0;
    bool isAgree = false;
};
inline constexpr vz::Event<ApplicationDecided> UPDATE_APPLY_PANEL_AFTER_MANAGE{"UPDATE_APPLY_PANEL_AFTER_MANAGE"};
inline constexpr vz::Event<> UPDATE_AFTER_CHANGE_APPLY_LIMIT{"UPDATE_AFTER_CHANGE_APPLY_LIMIT"};
inline constexpr vz::Event<> UPDATE_AFTER_SET_AUTO_DEAL_APPLY{"UPDATE_AFTER_SET_AUTO_DEAL_APPLY"};
inline constexpr vz::Event<> CLOSE_SET_COME_GUILD_LEVEL_LIMIT_DIALOG{"CLOSE_SET_COME_GUILD_LEVEL_LIMIT_DIALOG"};
struct JoinSettings
{
    // Starts at 1, so Limit is 2 and zero matches neither. A default JoinSettings opens the dialog
    // for Approval with automatic acceptance off.
    enum Type { Approval = 1, Limit };

    /// Whether the guild accepts applications automatically now.
    bool isAuto = false;
    /// Which level the player came to set. The dialog shows both, and adds "or higher" to the limit if it is that one.
    Type eType = Approval;
};
inline constexpr vz::Event<JoinSettings> OPEN_SET_COME_GUILD_LEVEL_LIMIT_DIALOG{
    "OPEN_SET_COME_GUILD_LEVEL_LIMIT_DIALOG"};
inline constexpr vz::Event<> GUILD_NOTICE_PANEL_CHANGE_ANNOUNCEMENT{"GUILD_NOTICE_PANEL_CHANGE_ANNOUNCEMENT"};
inline constexpr vz::Event<> GUILD_NOTICE_PANEL_MASS_MAIL{"GUILD_NOTICE_PANEL_MASS_MAIL"};

// --- badges
inline constexpr vz::Event<> OPEN_GUILD_BADGE_PANEL{"OPEN_GUILD_BADGE_PANEL"};
inline constexpr vz::Event<int64_t> BUY_BADGE_SUCCESS{"BUY_BADGE_SUCCESS"};
// Carries nothing, unlike the purchase above, so a listener has to look up the badge that is now
// in use.
inline constexpr vz::Event<> UPDATE_AFTER_CHANGE_BADGE_EVENT{"UPDATE_AFTER_CHANGE_BADGE_EVENT"};

// --- donations
struct Donated
{
    msg::GuildDonateRes data;
    // Travels beside the reply, so that a listener needn't remember which class was requested.
    int64_t donateClass = 0;
};
inline constexpr vz::Event<Donated> UPDATE_AFTER_GUILD_DONATE{"UPDATE_AFTER_GUILD_DONATE"};
struct DonationBox
{
    msg::GuildProgressAwardRes data;
    // The default 0 lies outside the 1 to 4 that OPEN_GUILD_DONATE_BOX_PANEL carries. That event
    // uses int, this field int64_t.
    int64_t idx = 0;
};
inline constexpr vz::Event<DonationBox> UPDATE_AFTER_GET_DONATE_PRO_BOX{"UPDATE_AFTER_GET_DONATE_PRO_BOX"};
/// A box from 1 to 4.
inline constexpr vz::Event<int> OPEN_GUILD_DONATE_BOX_PANEL{"OPEN_GUILD_DONATE_BOX_PANEL"};
inline constexpr vz::Event<> CLOSE_GUILD_DONATE_BOX_PANEL{"CLOSE_GUILD_DONATE_BOX_PANEL"};

// --- research
inline constexpr vz::Event<> GUILD_INFO_TECH_RES{"GUILD_INFO_TECH_RES"};
inline constexpr vz::Event<> GET_GUILD_TECH_INFO_EVENT{"GET_GUILD_TECH_INFO_EVENT"};
// Shared by the two events below. Nothing in it says whose research rose, so a listener to both
// has to tell them apart by the event, not by the payload.
struct TechLevel
{
    int64_t entry = 0;
    int64_t newLevel = 0;
};
inline constexpr vz::Event<TechLevel> UPDATE_AFTER_UP_PLAYER_TECH_LEVEL{"UPDATE_AFTER_UP_PLAYER_TECH_LEVEL"};
inline constexpr vz::Event<TechLevel> UPDATE_AFTER_UP_TECH_LEVEL{"UPDATE_AFTER_UP_TECH_LEVEL"};
inline constexpr vz::Event<msg::GuildTechUnlockNotify> UPDATE_FOR_TECH_UNLOCK_NOTIFY{"UPDATE_FOR_TECH_UNLOCK_NOTIFY"};

// --- exchange
inline constexpr vz::Event<> GUILD_EXCHANGE_QUERY_RES{"GUILD_EXCHANGE_QUERY_RES"};
inline constexpr vz::Event<> GUILD_EXCHANGE_ACTIVE_RES{"GUILD_EXCHANGE_ACTIVE_RES"};
inline constexpr vz::Event<> EXCHANGE_REST_SUPPORT_CHANGE{"EXCHANGE_REST_SUPPORT_CHANGE"};
inline constexpr vz::Event<> GUILD_EXCHANGE_DATA_CHANGE{"GUILD_EXCHANGE_DATA_CHANGE"};
// As empty as GUILD_EXCHANGE_DATA_CHANGE; only the event itself tells the two cases apart.
inline constexpr vz::Event<> GUILD_EXCHANGE_DATA_NEW{"GUILD_EXCHANGE_DATA_NEW"};
inline constexpr vz::Event<int64_t> GUILD_EXCHANGE_GIVE_RES{"GUILD_EXCHANGE_GIVE_RES"};
inline constexpr vz::Event<msg::GuildExchangeOwnerNotify> GUILD_EXCHANGE_OWNER_NOTIFY{"GUILD_EXCHANGE_OWNER_NOTIFY"};

// --- red packets
inline constexpr vz::Event<> GUILD_RED_PACKETS_SYS_QUERY_RES{"GUILD_RED_PACKETS_SYS_QUERY_RES"};
inline constexpr vz::Event<> GUILD_RED_PACKETS_CHANGE{"GUILD_RED_PACKETS_CHANGE"};
inline constexpr vz::Event<msg::GuildRedPacketsRecordsRes> GUILD_RED_PACKETS_RECORDS_RES{
    "GUILD_RED_PACKETS_RECORDS_RES"};
inline constexpr vz::Event<Prizes> GUILD_RED_PACKETS_REWARDS{"GUILD_RED_PACKETS_REWARDS"};
inline constexpr vz::Event<msg::GuildRedPacketsLadderRes> GUILD_RED_PACKETS_LADDER_RES{"GUILD_RED_PACKETS_LADDER_RES"};
inline constexpr vz::Event<> GUILD_RED_PACKETS_BUY_TIMES_CHANGE{"GUILD_RED_PACKETS_BUY_TIMES_CHANGE"};
inline constexpr vz::Event<> GUILD_GRANT_RED_PACKETS_QUERY_RES{"GUILD_GRANT_RED_PACKETS_QUERY_RES"};
inline constexpr vz::Event<> GUILD_GRANT_RED_PACKETS_RES{"GUILD_GRANT_RED_PACKETS_RES"};
inline constexpr vz::Event<> GUILD_ROB_RED_PACKETS_QUERY_RES{"GUILD_ROB_RED_PACKETS_QUERY_RES"};
inline constexpr vz::Event<> GUILD_RED_PACKETS_ROB_TIMES_CHANGE{"GUILD_RED_PACKETS_ROB_TIMES_CHANGE"};

// --- buying together
struct HappyBuy
{
    // Puts the server's description of an item next to its purchase count, since both are needed
    // to show one entry.
    struct Goods
    {
        msg::HappyBuyGoods goods;
        int64_t buy_times = 0;
    };
    int64_t award = 0;
    int64_t guild_point = 0;
    int64_t my_point = 0;
    // Empty by default, so a listener must cope with a list without goods.
    std::vector<Goods> itemInfo;
};
inline constexpr vz::Event<HappyBuy> GUILD_HAPPY_BUY_QUERY_RES{"GUILD_HAPPY_BUY_QUERY_RES"};
/// The bought items.
inline constexpr vz::Event<Prizes> GUILD_HAPPY_BUY_BUY_RES{"GUILD_HAPPY_BUY_BUY_RES"};
// The ranking has an event of its own; HappyBuy holds only the two point totals, not the places of
// others.
inline constexpr vz::Event<msg::Ladder> GUILD_HAPPY_BUY_RANK_RES{"GUILD_HAPPY_BUY_RANK_RES"};
