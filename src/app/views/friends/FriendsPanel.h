#pragma once
#include "app/manager/events/chat.h"
#include "app/models/friends/FriendsModel.h"
#include "app/views/chat/TalkList.h"
#include "app/views/common/kit.h"
#include "vz/GridView.h"

namespace friends {

/// Friends, requests for friendship, blocked players, and private talks.
class FriendsPanel : public vz::Node, public FriendsPanelPort
{
public:
    explicit FriendsPanel(const FriendsOpening& opening);
    void build() override;
    void left() override { detachFromModel(); }
    /// Takes over new lists while the panel is open.
    void update(const FriendsOpening& opening);

    void privateChatCall() override;
    int64_t getCurChatFriendId() const override { return partner_.owner(); }
    void updateRecentlyList() override;

private:
    using enum FriendsModel::Tab;
    using People = std::map<int64_t, msg::FriendInfo>;

    void takeLists(const msg::FriendListRes& lists);
    void addWindow();
    void addTabs();
    void listenToAll();
    void listenToGifts();
    void markTakenGifts(int64_t energy);
    void listenToTalks();
    void onNewLines(const TalkLines& lines);
    void choose(int tab);
    void showDots();
    void close();
    void detachFromModel();

    void showFriends();
    void showApplications();
    void ignoreLateTapsOnOthers();
    void showBlackList();
    void showTalk();
    void openTalk();
    void showPartners();
    /// A list of players, or a text when there are none.
    void showPeople(const People& people, int64_t whenEmpty,
                    const std::function<void(class FriendRow&, const msg::FriendInfo&, int index)>& addButtons);
    void talkTo(const msg::FriendInfo& partner);
    /// The lines of the open talk: all of them, or so many new ones.
    void showLines();
    void addToTalk(int added);

    void onNotify(const msg::FriendNotify& notice);
    void openManagePanel(const FriendChoice& choice);
    static void confirmAction(const FriendQuestion& question);

    People friends_, applicants_, blockedPlayers_;
    std::vector<int64_t> shownApplicants_;
    int tab_;
    bool isClosing_ = false;
    vz::Node* window_ = nullptr;
    vz::Node* frame_ = nullptr;
    vz::Node* content_ = nullptr;
    std::map<int, vz::Button*> tabs_;
    std::map<int, vz::Node*> dots_;
    vz::Ref<vz::ScrollView> rows_;

    /// Requests the lists again soon, since notifications contain little about a player.
    void requestListsSoon();

    vz::Timer requestTimer_;
    msg::FriendInfo partner_; // the player whose talk is open
    vz::Ref<vz::ScrollView> partners_;
    vz::Ref<chat::TalkList> talk_;
};

}
