#pragma once
#include "app/manager/events/friends.h"
#include "app/models/ModelBase.h"
#include "app/rules/friends.h"

/// What others can do with the friends panel while it is open.
class FriendsPanelPort
{
public:
    virtual ~FriendsPanelPort() = default;
    /// Shows the private talk with the first partner in the list.
    virtual void privateChatCall() = 0;
    virtual int64_t getCurChatFriendId() const = 0;
    virtual void updateRecentlyList() = 0;
};

/// Friends, requests for friendship and the blacklist: `app.friendsModel`. Created by the first screen that needs it.
class FriendsModel : public ModelBase
{
public:
    FriendsModel();

    enum Tab { List = 1, Applications, BlackList, Talk };

    /// Requests the lists. The reply opens the panel, on the given tab if there is one.
    void requestMainData(std::optional<int> tab = {});
    void requestFriend(int64_t id, const std::string& name, bool isRobot = false);
    void batchApplyFriends(const std::vector<int64_t>& ids);
    /// Answers a request for friendship.
    void treateApple(int64_t applicant, FriendAnswer answer);
    void batchDealFriendsApply(const std::vector<int64_t>& ids, FriendAnswer answer);
    void requestCancleFriend(const msg::FriendInfo& friendInfo);
    void requestBlackFriend(const msg::FriendInfo& player, bool isRobot = false);
    void requestRmoveBlack(const msg::FriendInfo& player, bool isRobot = false);
    /// Searches players. Without a word the server suggests some. `isFirstSearch` makes no difference to it.
    void findFriendsCall(const std::string& word = "", bool isFirstSearch = false);
    void requestGiveEnergy(int64_t owner) { ask(&msg::GiveEnergyReq::set_friend_owner, owner); }
    void requestGetEnergy(int64_t owner) { ask(&msg::GetEnergyReq::set_friend_owner, owner); }
    /// Sends energy to all friends and takes all that they have sent.
    void requestOneForEnergy();

    void firendRenderClickCall(const msg::FriendInfo& data, int index);
    // These three ask the player to confirm.
    void cancelFriendCall(const msg::FriendInfo& data) { confirm({data, FriendQuestion::Delete}); }
    void blackFriendCall(const msg::FriendInfo& data, bool isRobot = false)
    {
        confirm({data, FriendQuestion::Black, isRobot});
    }
    void removeFromBlackCall(const msg::FriendInfo& data, bool isRobot = false)
    {
        confirm({data, FriendQuestion::Forgive, isRobot});
    }
    void openManagePanel(const msg::FriendInfo& data, int index);
    void openAddFriendDialog() { app.events.dispatch(OPEN_ADD_FRIENDS_DIALOG_EVENT); }

    void setFriendTabIndex(std::optional<int> index) { tabIndex_ = index; }
    std::optional<int> getTabIndex() const { return tabIndex_; }
    int64_t getGetEnergyTime() const { return energyGiftsLeft_; }
    void setGetEnergyTime(int64_t times) { energyGiftsLeft_ = times; }
    std::string getMaxFriendNum() const { return maxFriendNum_; }
    int64_t getCoolTime() const { return coolTime_; }
    struct EnergyInfo
    {
        int64_t amount; // energy in one gift
        int64_t times;  // gifts that can be taken a day
    };
    EnergyInfo getEnergyInfo() const { return energy_; }
    /// Whether the player can ask someone with this `Relation` for friendship.
    static bool canAsk(int64_t relation) { return relation == Relation::Stranger || relation == Relation::HasAsked; }
    static bool checkInBackList(int64_t owner);

    /// Null while the panel is closed.
    FriendsPanelPort* panel() const { return panel_; }
    void setPanel(FriendsPanelPort* panel) { panel_ = panel; }

private:
    void confirm(const FriendQuestion& question) { app.events.dispatch(OPEN_ENSURE_ABOUT_FRIEND_PANEL, question); }

    void reloadLists();
    void onFriendListRes(const msg::FriendListRes& reply);
    void onApplyFriendRes(const msg::ApplyFriendRes&, const msg::ApplyFriendReq& request);
    void onBatchApplyFriendRes(const msg::BatchApplyFriendRes& reply);
    void onFriendNotify(const msg::FriendNotify& notice);
    void onGiveEnergyRes(const msg::GiveEnergyRes&, const msg::GiveEnergyReq& request);
    void onGetEnergyRes(const msg::GetEnergyRes& reply, const msg::GetEnergyReq& request);
    void onFriendDeleteRes(const msg::FriendDeleteRes&);
    void onFriendSendEnergyNotify(const msg::FriendSendEnergyNotify& notice);
    void onOnekeyFriendEnergyRes(const msg::OnekeyFriendEnergyRes& reply);
    void onFindFriendRes(const msg::FindFriendRes& reply);

    std::optional<int> tabIndex_;
    std::optional<int> selectTabIndex_;
    bool isOpening_ = false; // the panel opens with the next lists
    int64_t energyGiftsLeft_ = 0;
    std::string maxFriendNum_;
    int64_t coolTime_;
    EnergyInfo energy_;
    FriendsPanelPort* panel_ = nullptr;
    std::vector<int64_t> blackList_; // ids of blocked players
};
