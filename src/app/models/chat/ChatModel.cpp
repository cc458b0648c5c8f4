#include "app/models/chat/ChatModel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/notices.h"
#include "app/manager/constants/texts.h"
#include "app/manager/events/login.h"
#include "app/manager/screens/teams.h"
#include "app/manager/toast.h"
#include "app/models/RoleModel.h"
#include "app/models/UserModel.h"
#include "app/models/friends/FriendsModel.h"
#include "app/models/getOrMake.h"
#include "app/models/store/RechargeModel.h"
#include "app/rules/halvane.h"
#include "message/login.pb.h"
#include "vz/Storage.h"

namespace {

constexpr size_t KEPT = 16; // lines of a channel

/// False for notices that only the marquee shows.
bool isForChat(const msg::ClientTalkMessage& line)
{
    return line.message_entry() != NOTICE_EGG;
}

/// The player whose private talk is open, or 0.
int64_t openPartner()
{
    auto panel = app.friendsModel ? app.friendsModel->panel() : nullptr;
    return panel ? panel->getCurChatFriendId() : 0;
}

template<class Request>
Request roomRequest(const ChatModel::Room& room)
{
    Request request;
    request.set_kind(room.kind);
    request.set_sub_kind(room.subKind);
    request.set_room_id(room.id);
    return request;
}

}

ChatModel::ChatModel()
    : isFloating_(vz::Storage::get().isOn(key("suspendSet"))),
      hidesSharedFights_(vz::Storage::get().getItem(key("reportSet")) != "0"), // also before the player has chosen
      minutesBetweenTimes_(setting("CHAT_TIME_LINE"))
{
    onMessage(&ChatModel::onTalkRes);
    onMessage(&ChatModel::onTeamTalkRes);
    onMessage(&ChatModel::onGeneralTeamTalkRes);
    onRefusal<msg::TalkRes>(&ChatModel::onRefused<msg::TalkReq>);
    onRefusal<msg::TeamTalkRes>(&ChatModel::onRefused<msg::TeamTalkReq>);
    onRefusal<msg::GeneralTeamTalkRes>(&ChatModel::onRefused<msg::GeneralTeamTalkReq>);
    onReply(&ChatModel::onTalkFetchRes);
    onMessage(&ChatModel::onFetchTeamTalkRes);
    onMessage(&ChatModel::onGeneralTeamFetchTalkRes);
    onMessage(&ChatModel::onTalkNotify);
    onMessage(&ChatModel::onTeamEnterRoomRes);
    listen(app.sockets->events, EVENT_DATA, &ChatModel::leaveUnseenRoom);
    onMessage(&ChatModel::onQueryPlayerInfoRes);
    onMessage(&ChatModel::onArenaQueryRobotInfoRes);
    onReply(&ChatModel::onPkRes);
    onMessage(&ChatModel::onTalkHasReadRes);
    guild_ = app.role().getRoleStats().guild_id();
    listen(app.events, GUILD_INFO_CHANGE_NOTIFY, &ChatModel::resetGuildChannel);
    listen(app.userModel->events, EVENT_LOGIN_SUCCESS, &ChatModel::catchUp);
}

// --- sending

void ChatModel::sendeMessage(const std::string& scene, int64_t entry, const std::vector<std::string>& arguments,
                             const SendOptions& options)
{
    Line line;
    line.set_message_entry(entry);
    line.set_body(""); // the text follows from the entry and the arguments
    line.mutable_args()->Add(arguments.begin(), arguments.end());
    auto sendWithLine = [&](auto request) {
        *request.add_messages() = line;
        send(request);
    };
    if (scene == scene::TEAM && isInRoomOfFive()) {
        sendWithLine(roomRequest<msg::GeneralTeamTalkReq>(*room_));
    } else if (scene == scene::TEAM) {
        sendWithLine(msg::TeamTalkReq());
    } else {
        msg::TalkReq request;
        request.set_scene(scene);
        if (options.receiver) {
            request.set_receiver_id(options.receiver);
            request.set_robot(options.robot);
        }
        sendWithLine(request);
    }
    toast_ = options.toast; // shown when the server has taken the line
    if (options.opensChat)
        openChatDetailPanel();
}

static std::string unsentKey(int64_t partner)
{
    return "unsent_words_" + std::to_string(partner);
}

std::string ChatModel::unsentWords(int64_t partner) const
{
    return app.roleModel->getRoleItem(unsentKey(partner));
}

void ChatModel::keepUnsentWords(int64_t partner, const std::string& words)
{
    app.roleModel->setRoleItem(unsentKey(partner), words);
}

void ChatModel::onLineSent()
{
    if (auto words = std::exchange(toast_, {}); !words.empty())
        toast(words);
}

/// Puts a refused line back into the input, but not after a lost connection: it may have arrived. Says why it was
/// refused, because a fight hides the errors of all other requests.
template<class Request>
vz::Pass ChatModel::onRefused(const Reply& reply)
{
    if (reply.head.status() == TIPS_OFFLINE)
        return vz::Pass::On;
    auto& request = static_cast<const Request&>(*reply.request);
    auto& line = request.messages(0);
    int64_t partner = 0;
    if constexpr (requires { request.receiver_id(); })
        partner = request.receiver_id();
    bool writesOn = !unsentWords(partner).empty(); // the player has begun something else meanwhile
    if (line.message_entry() == NOTICE_ENTRY_TEXT && !writesOn) {
        keepUnsentWords(partner, line.args(0));
        app.events.dispatch(CHAT_WORDS_REFUSED, partner);
    }
    toast(reply.head.status());
    return vz::Pass::Stop;
}

// --- receiving

/// By the protocol, a request names the time of the last line that the client has. 0 stands for all lines of a private
/// talk, since the client may have only its newest ones.
int64_t ChatModel::lastLineTime(const std::string& scene) const
{
    auto lines = scene == scene::PRIVATE ? Lines() : getChatMessageByType(scene);
    return lines.empty() ? 0 : lines.back().created();
}

void ChatModel::pullMessageByType(const std::string& scene, int64_t partner, bool robot)
{
    int64_t since = lastLineTime(scene);
    if (scene == scene::TEAM && isInRoomOfFive()) {
        auto request = roomRequest<msg::GeneralTeamFetchTalkReq>(*room_);
        request.set_last_fetch_time(since);
        send(request);
    } else if (scene == scene::TEAM) {
        ask(&msg::FetchTeamTalkReq::set_last_fetch_time, since);
    } else {
        msg::TalkFetchReq request;
        request.set_scene(scene);
        request.set_last_fetch_time(since);
        if (partner)
            request.set_sender_id(partner);
        request.set_robot(robot);
        send(request);
    }
}

void ChatModel::pullAllMessages()
{
    if (app.role().isInGuild())
        pullMessageByType(scene::GUILD);
    if (room_)
        pullMessageByType(scene::TEAM);
    pullMessageByType(scene::SYSTEM);
    pullMessageByType(scene::WORLD);
}

void ChatModel::onTalkFetchRes(const msg::TalkFetchRes& reply, const msg::TalkFetchReq& request)
{
    if (reply.scene() == scene::PRIVATE) {
        int64_t partner = request.sender_id();
        std::erase_if(chatHistory_[scene::PRIVATE], [&](auto& kept) { return kept.partner == partner; });
        for (auto& line : reply.messages())
            append(scene::PRIVATE, line, partner);
        app.events.dispatch(CHAT_PULL_PRIVATE_MESSAGE_SUCCES_EVENT);
        return;
    }
    isHistoryLoaded_[reply.scene()] = true;
    store(reply.scene(), reply.messages());
    app.events.dispatch(CHAT_PUBLICK_PULL_MESSAGE_SUCCES_EVENT, {reply.scene(), reply.messages()});
}

/// After a change of guild the old one's lines are dropped and the new one's must be loaded.
void ChatModel::resetGuildChannel()
{
    int64_t guild = app.role().getRoleStats().guild_id();
    if (std::exchange(guild_, guild) == guild)
        return;
    isHistoryLoaded_[scene::GUILD] = false;
    chatHistory_.erase(scene::GUILD);
    app.events.dispatch(CHAT_PUBLICK_PULL_MESSAGE_SUCCES_EVENT, {scene::GUILD, {}});
    if (guild)
        pullMessageByType(scene::GUILD);
}

/// Loads the lines that were sent while the connection was lost.
void ChatModel::catchUp()
{
    for (auto& [scene, isLoaded] : isHistoryLoaded_)
        if (isLoaded)
            pullMessageByType(scene);
}

void ChatModel::storeTeam(const TalkLines& lines)
{
    isHistoryLoaded_[scene::TEAM] = true;
    if (lines.empty()) // nobody has said anything yet, so there is nothing to store or to show
        return;
    store(scene::TEAM, lines);
    app.events.dispatch(CHAT_PUBLICK_PULL_MESSAGE_SUCCES_EVENT, {scene::TEAM, lines});
}

void ChatModel::onTalkNotify(const msg::TalkNotify& notice)
{
    if (notice.scene() != scene::PRIVATE) {
        for (auto& line : notice.messages())
            if (isForChat(line))
                append(notice.scene(), line);
        app.events.dispatch(CHAT_PUBLICK_HAVE_NEW_MESSAGE_EVENT, notice);
        return;
    }
    for (auto& line : notice.messages()) {
        int64_t partner = line.sender().id();
        bool isOwn = partner == app.role().getRoleId(); // these come back, too, and belong to the talk that is open
        if (isOwn && app.friendsModel && app.friendsModel->panel())
            partner = app.friendsModel->panel()->getCurChatFriendId();
        append(scene::PRIVATE, line, partner);
        if (!isOwn)
            addSenderToPartners(line);
    }
    app.events.dispatch(CHAT_PRIVATE_HAVE_NEW_MESSAGE_EVENT, notice.messages());
}

// --- history

void ChatModel::append(const std::string& scene, const Line& line, int64_t partner)
{
    auto& list = chatHistory_[scene];
    if (list.size() >= KEPT) {
        // All private talks share the list. Those that aren't open go first: they are loaded again when they open.
        int64_t open = openPartner();
        auto oldest = std::ranges::find_if(list, [open](auto& kept) { return kept.partner != open; });
        list.erase(oldest == list.end() ? list.begin() : oldest);
    }
    list.push_back({line, partner});
}

/// Replaces the stored lines: the server always sends all of a channel's lines, whatever time the request names.
void ChatModel::store(const std::string& scene, const TalkLines& lines)
{
    chatHistory_.erase(scene);
    for (auto& line : lines)
        if (isForChat(line))
            append(scene, line);
}

ChatModel::Lines ChatModel::getChatMessageByType(const std::string& scene, int64_t partner) const
{
    Lines lines;
    auto list = chatHistory_.find(scene);
    if (list == chatHistory_.end() || (scene == scene::PRIVATE && !partner))
        return lines;
    for (auto& kept : list->second)
        if (scene != scene::PRIVATE || kept.partner == partner)
            lines.push_back(kept.line);
    return lines;
}

std::vector<ChatModel::ChannelLine> ChatModel::getAllChatMessage() const
{
    std::vector<ChannelLine> all;
    for (auto scene : {scene::SYSTEM, scene::WORLD, scene::GUILD, scene::TEAM})
        for (auto& line : getChatMessageByType(scene))
            all.push_back({scene, line});
    std::ranges::stable_sort(all, {}, [](auto& said) { return said.line.created(); });
    return all;
}

bool ChatModel::getPullFlagByType(const std::string& scene) const
{
    auto flag = isHistoryLoaded_.find(scene);
    return flag != isHistoryLoaded_.end() && flag->second;
}

// --- the team's room

void ChatModel::setTeamRoomStatus(bool isInRoom, const Room& room)
{
    room_ = isInRoom ? std::optional(room) : std::nullopt;
    if (!isInRoom) {
        isHistoryLoaded_[scene::TEAM] = false;
        chatHistory_.erase(scene::TEAM);
        app.events.dispatch(CHAT_CLEAR_TEAM_TEXT_EVENT);
    }
    askBeforeRecharge(isInRoom);
}

/// Whoever opens the recharge screen leaves his room, so he is asked first.
void ChatModel::askBeforeRecharge(bool isInRoom)
{
    enum Text { TEXT_LEAVE_FIRST = 9133, TEXT_LEAVE = 9134 };
    auto& recharge = getOrMake(app.rechargeModel);
    recharge.callBackBeforJudge = isInRoom ? [this] { leaveRoom(); } : std::function<void()>();
    recharge.beforJudgeData =
        isInRoom ? RechargeModel::Question{text(TEXT_LEAVE_FIRST), text(TEXT_LEAVE)} : RechargeModel::Question{};
}

void ChatModel::leaveRoom()
{
    if (isInRoomOfFive())
        send(roomRequest<msg::GeneralTeamLeaveRoomReq>(*room_));
    else
        send(msg::TeamQuitReq());
}

/// The game has led the player to another screen before his room was ready. The others would wait for him there.
void ChatModel::leaveUnseenRoom(const Reply& reply)
{
    bool isScreenClosed = reply.request && reply.requester.expired(); // the requester was the screen's model
    if (!isScreenClosed)
        return;
    const Room roomOfFive{HALVANE_TEAM_KIND, HALVANE_TEAM_SUBKIND}; // without its id: the server knows which one it is
    if (is<msg::TeamCreateRoomRes>(reply.body) || is<msg::TeamQuickEnterRes>(reply.body))
        send(msg::TeamQuitReq());
    else if (is<msg::GeneralTeamCreateRoomRes>(reply.body) || is<msg::GeneralTeamQuickEnterRes>(reply.body) ||
             is<msg::GeneralTeamJoinRoomRes>(reply.body))
        send(roomRequest<msg::GeneralTeamLeaveRoomReq>(roomOfFive));
}

void ChatModel::onTeamEnterRoomRes(const msg::TeamEnterRoomRes& reply)
{
    setTeamRoomStatus(true);
    if (app.scene->getTopViewName() == TEAM_LEVEL_VIEW.name) // which shows the room itself
        return;
    app.scene->pushView(TEAM_LEVEL_VIEW, {.stageEntry = reply.room_info().stage_entry()});
    closeDetailPanel();
}
