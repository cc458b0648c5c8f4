#pragma once
#include "app/manager/ReturnTarget.h"
#include "app/manager/events/chat.h"
#include "app/models/ModelBase.h"
#include "message/arena.pb.h"
#include "message/battle.pb.h"
#include "message/crossteam.pb.h"
#include "message/friends.pb.h"
#include "message/team.pb.h"
#include "vz/geometry.h"
#include <map>
#include <nlohmann/json_fwd.hpp>
#include <optional>

/// The chat: `app.chatModel`. Keeps the last lines of every channel.
class ChatModel : public ModelBase
{
public:
    ChatModel();

    using Line = msg::ClientTalkMessage;
    using Lines = std::vector<Line>;

    // --- channels (ChatModel.cpp)
    struct SendOptions
    {
        int64_t receiver = 0;   // the player who gets a private line
        bool opensChat = false; // shows the chat afterwards
        bool robot = false;
        std::string toast = {}; // a message to show once the line is sent
    };
    void sendeMessage(const std::string& scene, int64_t entry, const std::vector<std::string>& arguments,
                      const SendOptions& options);
    void sendeMessage(const std::string& scene, int64_t entry, const std::vector<std::string>& arguments)
    {
        sendeMessage(scene, entry, arguments, {});
    }
    /// What the player has typed and not sent yet, to a partner or in the channels (0). It is stored: a tap beside the
    /// panel closes it, or his phone the game.
    std::string unsentWords(int64_t partner) const;
    void keepUnsentWords(int64_t partner, const std::string& words);
    /// Requests the past lines of a channel; `partner` is for private talks.
    void pullMessageByType(const std::string& scene, int64_t partner = 0, bool robot = false);
    void pullAllMessages();
    Lines getChatMessageByType(const std::string& scene, int64_t partner = 0) const;
    struct ChannelLine
    {
        std::string scene;
        Line line;
    };
    /// The lines of all public channels, the oldest first.
    std::vector<ChannelLine> getAllChatMessage() const;
    /// Whether the past lines of a channel have been loaded.
    bool getPullFlagByType(const std::string& scene) const;

    /// A team's room: that of a team stage or, with a `kind`, of the fight of five.
    struct Room
    {
        int64_t kind = 0;
        int64_t subKind = 0;
        std::string id = {};
    };
    void setTeamRoomStatus(bool isInRoom, const Room& room);
    void setTeamRoomStatus(bool isInRoom) { setTeamRoomStatus(isInRoom, {}); }
    bool getTeamRoomStatus() const { return room_.has_value(); }
    const std::optional<Room>& teamRoom() const { return room_; }

    void openChatDetailPanel() { app.events.dispatch(OPEN_CHAT_DETAIL_PANEL_EVENT, 0); }
    void closeDetailPanel() { app.events.dispatch(CLOSE_CHAT_DETAIL_PANEL_EVENT); }

    // --- the content of a line (lines.cpp)
    struct Body
    {
        bool hasAction = false; // an invitation, a shared fight or a voice message
        std::string text;       // for a `vz::RichText`
    };
    /// The line's text: the template of the notice that it names, with its arguments. Empty without a template.
    static std::optional<Body> getBodyInfo(const Line& line);
    /// Rich text, with emojis in place of their codes.
    static nlohmann::json normalStrDeal(std::string_view text);
    struct Action
    {
        std::string typeNum;
        std::string richInfo;
        std::string data;
    };
    struct RichData;
    static RichData getRichDataByStr(const std::string& text);
    void expressionRenderClick(int face, bool isComeFriend);
    void openExpressionPanel(bool comeFriend = false)
    {
        app.events.dispatch(OPEN_CHAT_EXPRESSTION_PANEL_EVENT, comeFriend);
    }

    // --- players (partners.cpp)
    struct PlayerCardOptions
    {
        bool isRobot = false;          // one of the arena's robots
        bool offersComparison = false; // by a button that compares the player's heroes with one's own
        ReturnTarget back = {};        // where a duel leads back to
        int64_t lineup_entry = 0;
    };
    void requestOtherInfo(int64_t owner, int64_t district, const PlayerCardOptions& options);
    void requestOtherInfo(int64_t owner, int64_t district) { requestOtherInfo(owner, district, {}); }
    /// While this is off, only the chat gets players' cards. The guild's hall turns it on when it opens, and off
    /// when it closes.
    void setPlayerInfoFlag(bool on) { isForOthersToo_ = on; }
    void requestPK(const std::string& guid);
    void privateChatCall(const msg::QueryPlayerInfoRes& player, bool robot = false);

    void addRecentlyPeopleCache(const msg::FriendInfo& partner);
    /// Moves the sender of a private line to the front of the partners, with one more unread line.
    void addSenderToPartners(const Line& line);
    void setRecentlyData(std::vector<msg::FriendInfo> partners);
    void updatePartner(const msg::FriendNotify& notice);
    std::vector<msg::FriendInfo> getRecentlyData() const;
    void removeRecentlyForData(const msg::FriendInfo& partner, bool robot = false);
    void removeChatListForSer(int64_t partner, bool robot = false);
    void chatReadCall(const std::string& scene, int64_t partner);
    bool isFriend(int64_t player) const { return friendsKvData_.friends.contains(player); }
    struct FriendTables
    {
        std::map<int64_t, msg::FriendInfo> friends, blacks, applys;
    };
    void setFriendsKVData(FriendTables tables) { friendsKvData_ = std::move(tables); }
    const FriendTables& friendsKVData() const { return friendsKvData_; }

    // --- settings (settings.cpp)
    /// Whether the chat floats over the screens.
    bool getSuspendFlag() const { return isFloating_; }
    void setSuspendFlag(bool shown);
    /// Whether the small chat window leaves out the fights that players share.
    bool getReportFlag() const { return hidesSharedFights_; }
    void setReportFlag(bool hidesSharedFights);
    enum Channel { World = 1, Guild, Team, System };
    /// Each channel's number in the player's settings, and its name in messages.
    static constexpr std::pair<Channel, const char*> CHANNELS[] = {
        {World, scene::WORLD}, {Guild, scene::GUILD}, {Team, scene::TEAM}, {System, scene::SYSTEM}};
    bool getChannelFlag(int channel) const;
    void setChannelFlag(int channel, bool on);
    std::vector<std::string> getOpenChannel() const;
    /// Lines of players below this level are hidden, if the flag is on.
    int64_t getLimitLevelNum() const;
    void setLimitLevelNum(int64_t lowestShown);
    bool getLimitLevelFlag() const;
    void setLimitLevelFlag(bool hidesLowLevels);
    bool getChatPanelLockFlag() const { return isLocked_; }
    void setChatPanelLock(bool locked);
    bool isHomeOnFocuse() const { return homeHasFocus_; }
    void setHomeStat(bool hasFocus) { homeHasFocus_ = hasFocus; }
    void setCurType(const std::string& scene) { curType_ = scene; }
    const std::string& getCurType() const { return curType_; }
    struct Label
    {
        std::string text;
        vz::Color color;
    };
    static Label getLangByType(const std::string& scene);
    int64_t getChatTimeDiffSec() const { return minutesBetweenTimes_ * 60; }
    void openChatSetPanel() { app.events.dispatch(OPEN_CHAT_SET_PANEL_EVENT); }
    void openCheckChannelPanel() { app.events.dispatch(OPEN_CHAT_CHECK_CHANNEL_PANEL); }
    void showNoReadTips(int count);

private:
    struct StoredLine
    {
        Line line;
        int64_t partner = 0;
    };
    void resetGuildChannel();
    void catchUp();
    int64_t lastLineTime(const std::string& scene) const;
    void append(const std::string& scene, const Line& line, int64_t partner = 0);
    void store(const std::string& scene, const TalkLines& lines);
    void onLineSent();
    template<class Request>
    vz::Pass onRefused(const Reply& reply);
    void onTalkRes(const msg::TalkRes&) { onLineSent(); }
    void onTeamTalkRes(const msg::TeamTalkRes&) { onLineSent(); }
    void onGeneralTeamTalkRes(const msg::GeneralTeamTalkRes&) { onLineSent(); }
    void onTalkFetchRes(const msg::TalkFetchRes& reply, const msg::TalkFetchReq& request);
    void onFetchTeamTalkRes(const msg::FetchTeamTalkRes& reply) { storeTeam(reply.messages()); }
    void onGeneralTeamFetchTalkRes(const msg::GeneralTeamFetchTalkRes& reply) { storeTeam(reply.messages()); }
    void storeTeam(const TalkLines& lines);
    void onTalkNotify(const msg::TalkNotify& notice);
    void onTeamEnterRoomRes(const msg::TeamEnterRoomRes& reply);
    /// Whether the player is in a room for the fight of five, which has messages of its own.
    bool isInRoomOfFive() const { return room_ && room_->kind; }
    void askBeforeRecharge(bool isInRoom);
    void leaveRoom();
    void leaveUnseenRoom(const Reply& reply);

    vz::Pass passCardOn() const;
    vz::Pass onQueryPlayerInfoRes(const msg::QueryPlayerInfoRes& reply);
    vz::Pass onArenaQueryRobotInfoRes(const msg::ArenaQueryRobotInfoRes& reply);
    void showCard(const PlayerCard& card);
    void onPkRes(const msg::PkRes& reply);
    void onTalkHasReadRes(const msg::TalkHasReadRes& reply);
    std::string key(const char* name) const;

    std::map<std::string, std::vector<StoredLine>> chatHistory_;
    std::map<std::string, bool> isHistoryLoaded_;
    int64_t guild_ = 0; // the guild whose channel is stored
    std::optional<Room> room_;
    std::string toast_;

    bool isCardRequested_ = false;
    PlayerCardOptions cardOptions_;
    bool isForOthersToo_ = true; // replies with cards; see `setPlayerInfoFlag`
    std::vector<msg::FriendInfo> recentPartners_;
    std::optional<msg::FriendInfo> newPartner_; // a new partner, until the friends panel has loaded the list
    FriendTables friendsKvData_;

    bool isFloating_;
    bool hidesSharedFights_;
    bool isLocked_ = false;
    bool homeHasFocus_ = true;
    std::string curType_;
    int64_t minutesBetweenTimes_;
};
