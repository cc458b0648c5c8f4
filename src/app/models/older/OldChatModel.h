#pragma once
#include "app/models/chat/ChatModel.h"
#include "vz/InstantMessages.h"

/// The chat for older screens, over an instant-message service. Cards, duels, emojis and settings are those of
/// `app.chatModel`, which has replaced it.
class OldChatModel : public ModelBase
{
public:
    using Message = vz::InstantMessages::Message;
    using Messages = vz::InstantMessages::Messages;
    using Group = vz::InstantMessages::Group;

    explicit OldChatModel(std::unique_ptr<vz::InstantMessages> service);

    // --- events
    vz::Events events;
    static constexpr vz::Event<> CHAT_IM_INIT_COMPLETE_EVENT{"CHAT_IM_INIT_COMPLETE_EVENT"};
    static constexpr vz::Event<> CHAT_PUBLICK_SEND_SUCCES_EVENT{"CHAT_PUBLICK_SEND_SUCCES_EVENT"};
    static constexpr vz::Event<> CHAT_PULL_PRIVATE_MESSAGE_SUCCES_EVENT{"CHAT_PULL_PRIVATE_MESSAGE_SUCCES_EVENT"};
    static constexpr vz::Event<> FRIEND_RECENTLY_CHAT_LIST_HAVE_CHANGE_EVENT{
        "FRIEND_RECENTLY_CHAT_LIST_HAVE_CHANGE_EVENT"};
    static constexpr vz::Event<> CHAT_GET_PLAYER_BASE_INFO_EVENT{"CHAT_GET_PLAYER_BASE_INFO_EVENT"};
    /// The messages of a group were loaded; the next event: a new one has come.
    static constexpr vz::Event<std::string> CHAT_PUBLICK_PULL_MESSAGE_SUCCES_EVENT{
        "CHAT_PUBLICK_PULL_MESSAGE_SUCCES_EVENT"};
    static constexpr vz::Event<std::string> CHAT_PUBLICK_HAVE_NEW_MESSAGE_EVENT{"CHAT_PUBLICK_HAVE_NEW_MESSAGE_EVENT"};
    static constexpr vz::Event<Message> CHAT_PRIVATE_HAVE_NEW_MESSAGE_EVENT{"CHAT_PRIVATE_HAVE_NEW_MESSAGE_EVENT"};

    // --- talks
    void pullMessageByType(const std::string& gtype);
    const Messages& getMessageByType(const std::string& gtype) { return publicMessages_[gtype]; }
    const Group* getGroupInfoByType(const std::string& gtype) const;
    /// False until the service has accepted the player.
    bool sendPublickMessage(const std::string& gtype, const std::string& type, const std::string& content);
    bool sendPrivateMessage(int64_t partner, const std::string& type, const std::string& content);
    Messages getPrivateMessage(int64_t rid) const { return service_->getPrivateMessage(rid); }

    // --- lines that offer something
    void requestJoinGuild(int64_t guild, const std::string& guildName);
    struct Report
    {
        bool isWin = false;
        std::vector<std::string> results; // reporter ids
        int64_t levelEntry = 0;
        std::string name; // the opponent's name
    };
    void shareFightReport(const Report& report);
    void sendChatInfo(int type, const nlohmann::json& chatText, const std::string& paramStr);
    /// Like the function of `ChatModel`, with a smaller font.
    static ChatModel::RichData getRichDataByStr(const std::string& text);
    /// The name of a group.
    static std::string getLangByType(const std::string& gtype);

    // --- players
    /// The latest chat partners, newest first. Stored on the device.
    std::vector<msg::FriendInfo> getRecentlyChatCache() const;
    void addRecentlyPeopleCache(const msg::FriendInfo& partner);
    void removeRecentlyForData(const msg::FriendInfo& partner);
    void privateChatCall(const msg::QueryPlayerInfoRes& card);
    void getPlayerInfoByAry(const std::vector<msg::TalkPlayer>& players);
    /// What the client knows of a player; sends no request.
    static std::optional<msg::TalkPlayer> getPlayerInfo(int64_t rid, int64_t sid);

private:
    void initChatIm();
    void onSignedIn(const std::string& code);
    void onPulled(const std::string& code, const std::vector<vz::InstantMessages::Talk>& talks);
    void onPulledPrivate(const std::string& code, const Messages& page);
    void append(const std::string& gtype, const Message& message);
    void onPlayerTalkRes(const msg::PlayerTalkRes& reply);

    std::unique_ptr<vz::InstantMessages> service_;
    bool isInitialized_ = false;
    std::vector<Group> groups_; // as of the start of the service
    std::map<std::string, Messages> publicMessages_;
};
