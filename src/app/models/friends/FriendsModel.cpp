#include "app/models/friends/FriendsModel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/config/texts.h"
#include "app/manager/toast.h"
#include "app/models/chat/ChatModel.h"
#include "vz/ranges.h"

namespace {

enum Text {
    TEXT_APPLIED = 1453,
    TEXT_ENERGY_GIVEN = 1454,
    TEXT_DELETED = 1456,
    TEXT_ENERGY_TAKEN = 1457,
    TEXT_GIVEN_TO = 1458,
    TEXT_NOBODY = 1459,
    TEXT_ALL_APPLIED = 1460,
    TEXT_NOTHING_TO_GIVE = 91200065,
};

std::map<int64_t, msg::FriendInfo> peopleById(const Friends& list)
{
    std::map<int64_t, msg::FriendInfo> people;
    for (auto& one : list)
        people[one.owner()] = one;
    return people;
}
}

FriendsModel::FriendsModel()
    : maxFriendNum_(app.configUtils->getVariable("FRIEND_MAX_NUM").text()), // as text: it is only shown
      coolTime_(setting("MATCH_FRIEND_COOL_TIME")), energy_{setting("FRIEND_GIVE_ENERGY_NUM"),
                                                            setting("FRIEND_RECEIVE_ENERGY_TIMES")}
{
    // These methods need to know what was requested: `onReply` also passes the request.
    onReply(&FriendsModel::onApplyFriendRes);
    onReply(&FriendsModel::onGiveEnergyRes);
    onReply(&FriendsModel::onGetEnergyRes);
    // For the others the message is enough.
    onMessage(&FriendsModel::onFriendListRes);
    onMessage(&FriendsModel::onBatchApplyFriendRes);
    onMessage(&FriendsModel::onFriendNotify);
    onMessage(&FriendsModel::onFriendDeleteRes);
    onMessage(&FriendsModel::onFriendSendEnergyNotify);
    onMessage(&FriendsModel::onOnekeyFriendEnergyRes);
    onMessage(&FriendsModel::onFindFriendRes);
    onRefusal<msg::GiveEnergyRes>(&FriendsModel::reloadLists);
    onRefusal<msg::GetEnergyRes>(&FriendsModel::reloadLists);
    onRefusal<msg::OnekeyFriendEnergyRes>(&FriendsModel::reloadLists);
}

/// A refusal can mean that the lists on the screen are out of date, for example because an earlier reply was lost.
void FriendsModel::reloadLists()
{
    if (panel_) // else the lists would open it
        requestMainData();
}

// --- requests

void FriendsModel::requestMainData(std::optional<int> tab)
{
    selectTabIndex_ = tab;
    if (!panel_)
        isOpening_ = true; // the reply opens the panel
    send(msg::FriendListReq());
}

void FriendsModel::requestFriend(int64_t id, const std::string& name, bool isRobot)
{
    msg::ApplyFriendReq request;
    request.set_friend_owner(id);
    request.set_friend_name(name);
    request.set_robot(isRobot);
    send(request);
}

void FriendsModel::batchApplyFriends(const std::vector<int64_t>& ids)
{
    msg::BatchApplyFriendReq request;
    request.mutable_ids()->Add(ids.begin(), ids.end());
    send(request);
}

void FriendsModel::treateApple(int64_t applicant, FriendAnswer answer)
{
    msg::TreatFriendApplyReq request;
    request.set_friend_owner(applicant);
    request.set_operator_(answer);
    send(request);
}

void FriendsModel::batchDealFriendsApply(const std::vector<int64_t>& ids, FriendAnswer answer)
{
    msg::BatchTreatFriendApplyReq request;
    request.mutable_ids()->Add(ids.begin(), ids.end());
    request.set_operator_(answer);
    send(request);
}

void FriendsModel::requestCancleFriend(const msg::FriendInfo& friendInfo)
{
    ask(&msg::FriendDeleteReq::set_friend_owner, friendInfo.owner());
}

/// Blocks a player. The chat hides him at once, without waiting for the reply.
void FriendsModel::requestBlackFriend(const msg::FriendInfo& player, bool isRobot)
{
    blackList_.push_back(player.owner());
    app.chatModel->removeRecentlyForData(player, isRobot); // also asks the server to delete their talk
    if (panel_)
        panel_->updateRecentlyList();
    app.events.dispatch(CHAT_FILTER_CHANGED);
    msg::PushFriendBlackReq request;
    request.set_friend_owner(player.owner());
    request.set_robot(isRobot);
    send(request);
}

void FriendsModel::requestRmoveBlack(const msg::FriendInfo& player, bool isRobot)
{
    msg::PullFriendBlackReq request;
    request.set_friend_owner(player.owner());
    request.set_robot(isRobot);
    send(request);
    std::erase(blackList_, player.owner());
    app.events.dispatch(CHAT_FILTER_CHANGED);
}

bool FriendsModel::checkInBackList(int64_t owner)
{
    return app.friendsModel && vz::contains(app.friendsModel->blackList_, owner);
}

void FriendsModel::findFriendsCall(const std::string& word, bool isFirstSearch)
{
    msg::FindFriendReq request;
    request.set_keyword(word);
    request.set_first(isFirstSearch);
    send(request);
}

void FriendsModel::requestOneForEnergy()
{
    send(msg::OnekeyFriendEnergyReq());
}

void FriendsModel::firendRenderClickCall(const msg::FriendInfo& data, int index)
{
    app.events.dispatch(FRIEND_RENDER_CLICK_EVENT, {data, index});
}

void FriendsModel::openManagePanel(const msg::FriendInfo& data, int index)
{
    app.events.dispatch(OPEN_FRIEND_MANAGER_PENEL_EVENT, {data, index});
}

// --- replies

void FriendsModel::onFriendListRes(const msg::FriendListRes& reply)
{
    app.chatModel->setFriendsKVData(
        {peopleById(reply.friends()), peopleById(reply.blacks()), peopleById(reply.applys())});
    app.chatModel->setRecentlyData({reply.recents().begin(), reply.recents().end()});
    bool opensPanel = std::exchange(isOpening_, false);
    if (!opensPanel && !panel_) // the panel was closed while its lists were being updated
        return;
    app.events.dispatch(OPEN_FRIENDS_VIEW_EVENT, {reply, std::exchange(selectTabIndex_, {})});
}

void FriendsModel::onApplyFriendRes(const msg::ApplyFriendRes&, const msg::ApplyFriendReq& request)
{
    app.events.dispatch(FRIENDS_BATCH_DEAL_APPLY_SUCCESS_EVENT, {request.friend_owner()});
    toast(TEXT_APPLIED);
}

void FriendsModel::onBatchApplyFriendRes(const msg::BatchApplyFriendRes& reply)
{
    toast(TEXT_ALL_APPLIED);
    app.events.dispatch(FRIENDS_BATCH_DEAL_APPLY_SUCCESS_EVENT, {reply.ids().begin(), reply.ids().end()});
}

/// Somebody is now a friend, has asked for friendship, is blocked, or has changed his name, picture or level.
void FriendsModel::onFriendNotify(const msg::FriendNotify& notice)
{
    // The protocol has two numbers for a blocked player. `Black` is the lower one.
    bool isBlocked = notice.new_status() >= Relation::Black;
    if (isBlocked) { // private talks with him end
        auto partners = app.chatModel->getRecentlyData();
        auto blocked = std::ranges::find(partners, notice.friend_owner(), &msg::FriendInfo::owner);
        if (blocked != partners.end())
            app.chatModel->removeRecentlyForData(*blocked);
    }
    app.chatModel->updatePartner(notice);
    app.events.dispatch(UPDATE_FRIENDS_LIST_FOR_NOTIFY, notice);
}

void FriendsModel::onGiveEnergyRes(const msg::GiveEnergyRes&, const msg::GiveEnergyReq& request)
{
    app.events.dispatch(UPDATE_AFTER_GIVE_ENERGY_EVENT, request.friend_owner());
    toast(TEXT_ENERGY_GIVEN);
}

void FriendsModel::onGetEnergyRes(const msg::GetEnergyRes& reply, const msg::GetEnergyReq& request)
{
    energyGiftsLeft_ = reply.rest_get_energy_times();
    toast(text(TEXT_ENERGY_TAKEN, {energy_.amount, energyGiftsLeft_ * energy_.amount}));
    app.events.dispatch(UPDATE_AFTER_GET_ENERGY_EVENT, request.friend_owner());
}

void FriendsModel::onFriendDeleteRes(const msg::FriendDeleteRes&)
{
    toast(TEXT_DELETED);
}

void FriendsModel::onFriendSendEnergyNotify(const msg::FriendSendEnergyNotify& notice)
{
    app.events.dispatch(UPDATE_BY_SEND_NERGY_NOTIFY, notice);
}

void FriendsModel::onOnekeyFriendEnergyRes(const msg::OnekeyFriendEnergyRes& reply)
{
    energyGiftsLeft_ = reply.rest_recv_num();
    std::string words;
    if (reply.energy() > 0)
        words = text(TEXT_ENERGY_TAKEN, {reply.energy(), energyGiftsLeft_ * energy_.amount});
    if (!reply.send_ids().empty())
        words += (words.empty() ? "" : "，") + text(TEXT_GIVEN_TO, {reply.send_ids_size()});
    toast(words.empty() ? text(TEXT_NOTHING_TO_GIVE) : words);
    app.events.dispatch(FRIEND_ONE_FOR_ENERGY_SUCCESS_EVENT, reply);
}

void FriendsModel::onFindFriendRes(const msg::FindFriendRes& reply)
{
    if (reply.friends().empty())
        return toast(TEXT_NOBODY);
    app.events.dispatch(FRIEND_FIND_NEW_PLYAERS_EVENT, reply.friends());
}
