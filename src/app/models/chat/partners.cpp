#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/colors.h"
#include "app/manager/constants/fights.h"
#include "app/manager/events/fight.h"
#include "app/manager/screens/battle.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/models/battle/Fights.h"
#include "app/models/chat/ChatModel.h"
#include "app/models/chat/ChatSender.h"
#include "app/models/friends/FriendsModel.h"
#include "app/models/getOrMake.h"

static const Fights<> duels{FIGHT_TYPE_PK, {.showsEmptyPrizes = true}};

static bool isSame(const msg::FriendInfo& one, const msg::FriendInfo& other)
{
    return one.owner() == other.owner() && one.district() == other.district();
}

// --- cards

/// Asks for the card of another player, or of a robot.
void ChatModel::requestOtherInfo(int64_t owner, int64_t district, const PlayerCardOptions& options)
{
    constexpr int64_t TEXT_LEAVE_ROOM_FIRST = 91100599;
    if (room_) // the card offers duels, which would lead the player away from his team
        return toast(text(TEXT_LEAVE_ROOM_FIRST), colors::ITEM_NAME_ORGIN_COLOR);
    isCardRequested_ = true;
    cardOptions_ = options;
    if (options.isRobot) {
        msg::ArenaQueryRobotInfoReq request;
        request.set_owner(owner);
        request.set_district(district);
        return send(request);
    }
    msg::QueryPlayerInfoReq request;
    request.set_owner(owner);
    request.set_district(district);
    request.set_lineup_entry(options.lineup_entry);
    send(request);
}

/// Shows a player's card, if it was requested here. Other replies of the same kind open no panel.
void ChatModel::showCard(const PlayerCard& card)
{
    if (std::exchange(isCardRequested_, false))
        app.events.dispatch(OPEN_OTHER_PLAYER_BASE_INFO_PANEL, card);
}

/// Whether other models hear the reply with a card, too. The guild's hall wants that while it is open, for the cards of
/// its members.
vz::Pass ChatModel::passCardOn() const
{
    return isForOthersToo_ ? vz::Pass::On : vz::Pass::Stop;
}

vz::Pass ChatModel::onQueryPlayerInfoRes(const msg::QueryPlayerInfoRes& reply)
{
    showCard(
        {.data = reply, .isHideCompare = !cardOptions_.offersComparison, .lineup_entry = cardOptions_.lineup_entry});
    return passCardOn();
}

vz::Pass ChatModel::onArenaQueryRobotInfoRes(const msg::ArenaQueryRobotInfoRes& reply)
{
    msg::QueryPlayerInfoRes card; // it has the same fields
    card.ParseFromString(reply.SerializeAsString());
    showCard({.data = card, .isHideCompare = true, .isRobot = true});
    return passCardOn();
}

// --- duels

void ChatModel::requestPK(const std::string& guid)
{
    if (!tellsPlayerToFinishFight())
        ask<msg::PkReq>([&](auto& request) { request.set_defender(guid); });
}

/// The server has already computed the duel. Now the player sees it.
void ChatModel::onPkRes(const msg::PkRes& reply)
{
    app.events.dispatch(CLOSE_OTHER_PLAYER_BASE_INFO_PANEL);
    app.events.dispatch(CLOSE_FRIENDS_VIEW_EVENT);
    app.role().reportFight({reply.result().reporter_id()}, COMPETE_STAGE_ENTRY, {.back = cardOptions_.back});
}

// --- private talks

msg::FriendInfo partnerOf(const msg::QueryPlayerInfoRes& player)
{
    msg::FriendInfo partner;
    partner.set_owner(player.owner());
    partner.set_district(player.district());
    partner.set_name(player.name());
    partner.set_avatar(player.avatar());
    partner.set_level(player.level());
    partner.set_vip(player.vip());
    partner.set_status(player.friend_status());
    if (player.has_frame()) // a player without one has no frame in the list either
        partner.set_frame(player.frame());
    return partner;
}

/// Opens the talk with a player. If the friends' panel is closed, its lists are loaded first.
void ChatModel::privateChatCall(const msg::QueryPlayerInfoRes& player, bool robot)
{
    app.events.dispatch(CLOSE_OTHER_PLAYER_BASE_INFO_PANEL);
    closeDetailPanel();
    auto partner = partnerOf(player);
    partner.set_robot(robot);
    addRecentlyPeopleCache(partner);
    auto& friends = getOrMake(app.friendsModel);
    if (auto panel = friends.panel())
        return panel->privateChatCall(); // opens the talk with the first partner in the list
    newPartner_ = partner;               // the loaded list replaces this one, so the partner is added again then
    friends.requestMainData(FriendsModel::Talk);
}

/// Moves the partner to the front of the list.
void ChatModel::addRecentlyPeopleCache(const msg::FriendInfo& partner)
{
    auto known = std::ranges::find_if(recentPartners_, [&](auto& one) { return isSame(one, partner); });
    if (known != recentPartners_.end())
        std::rotate(recentPartners_.begin(), known, known + 1);
    else
        recentPartners_.insert(recentPartners_.begin(), partner);
}

void ChatModel::addSenderToPartners(const Line& line)
{
    auto speaker = ChatSender::of(line);
    bool isServer = speaker.id == 0, isBlocked = FriendsModel::checkInBackList(speaker.id);
    if (isServer || isBlocked)
        return;
    msg::FriendInfo partner;
    partner.set_owner(speaker.id);
    partner.set_district(speaker.district);
    partner.set_name(speaker.name);
    partner.set_avatar(speaker.avatar);
    partner.set_frame(speaker.frame);
    partner.set_level(speaker.level);
    partner.set_vip(speaker.vip);
    addRecentlyPeopleCache(partner);
    auto& sender = recentPartners_.front();
    int64_t unread = sender.talk_new();
    sender.set_talk_new(unread + 1);
}

void ChatModel::setRecentlyData(std::vector<msg::FriendInfo> partners)
{
    recentPartners_ = std::move(partners);
    if (auto waiting = std::exchange(newPartner_, {}))
        addRecentlyPeopleCache(*waiting);
}

void ChatModel::updatePartner(const msg::FriendNotify& notice)
{
    auto partner = std::ranges::find(recentPartners_, notice.friend_owner(), &msg::FriendInfo::owner);
    if (partner == recentPartners_.end())
        return;
    partner->set_name(notice.friend_name());
    partner->set_avatar(notice.friend_avatar());
    partner->set_level(notice.friend_level());
}

/// The partners in the list's order. Leaves out records without a player's id, which only a faulty server sends: a talk
/// with them couldn't be opened.
std::vector<msg::FriendInfo> ChatModel::getRecentlyData() const
{
    std::vector<msg::FriendInfo> partners;
    std::ranges::copy_if(recentPartners_, std::back_inserter(partners), [](auto& one) { return one.owner() != 0; });
    return partners;
}

/// Removes the partner from the list, and the talk from the server.
void ChatModel::removeRecentlyForData(const msg::FriendInfo& partner, bool robot)
{
    auto known = std::ranges::find_if(recentPartners_, [&](auto& one) { return isSame(one, partner); });
    if (known != recentPartners_.end())
        recentPartners_.erase(known);
    removeChatListForSer(partner.owner(), robot);
    app.events.dispatch(UPDATE_AFTER_CHANGE_RECENTLY_CHAT_LIST);
}

void ChatModel::removeChatListForSer(int64_t partner, bool robot)
{
    msg::FriendDeleteTalkReq request;
    request.set_friend_owner(partner);
    request.set_robot(robot);
    send(request);
}

/// Tells the server that the player has read what a partner wrote. `scene` is the chat's channel.
void ChatModel::chatReadCall(const std::string& scene, int64_t partner)
{
    msg::TalkHasReadReq request;
    request.set_scene(scene);
    request.set_sender_id(partner);
    send(request);
}

void ChatModel::onTalkHasReadRes(const msg::TalkHasReadRes& reply)
{
    auto partner = std::ranges::find(recentPartners_, reply.sender_id(), &msg::FriendInfo::owner);
    if (partner != recentPartners_.end())
        partner->set_talk_new(0);
    app.events.dispatch(CHAT_MESSAGE_READ_CALL_EVENT, reply);
}
