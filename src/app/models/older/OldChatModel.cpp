#include "app/models/older/OldChatModel.h"
#include "app/config/tables.h"
#include "app/config/texts.h"
#include "app/manager/constants/notices.h"
#include "app/manager/constants/words.h"
#include "app/models/RoleBase.h"
#include "app/models/chat/ChatSender.h"
#include "app/models/chat/lines.h"
#include "app/models/friends/FriendsModel.h"
#include "message/login.pb.h"
#include "vz/Clock.h"
#include "vz/Json.h"
#include "vz/Storage.h"
#include <fmt/ranges.h>

namespace {

constexpr int PULL_MAX = 10, PRIVATE_PAGE = 50;
constexpr size_t MAX_CACHE_NUM = 30;

std::string recentKey()
{
    return "recentlyChatPeopleInfo" + app.role().getRoleIDAndDistrict();
}

std::string playerInfoKey(int64_t owner, int64_t district)
{
    return fmt::format("chatplayerInfo{}_{}", owner, district);
}

/// A player's record for storage. Works for both types of record, whose fields have the same names.
template<class Player>
vz::Json toJson(const Player& player)
{
    return {{"owner", player.owner()},   {"district", player.district()}, {"name", player.name()},
            {"avatar", player.avatar()}, {"level", player.level()},       {"vip", player.vip()},
            {"frame", player.frame()}};
}

template<class Player>
Player fromJson(const vz::Json& record)
{
    auto number = [&](const char* name) { return static_cast<int64_t>(vz::numberIn(record, name)); };
    Player player;
    player.set_owner(number("owner"));
    player.set_district(number("district"));
    player.set_name(vz::textIn(record, "name"));
    player.set_avatar(number("avatar"));
    player.set_level(number("level"));
    player.set_vip(number("vip"));
    player.set_frame(number("frame"));
    return player;
}

vz::Json storedPartners()
{
    auto list = vz::readJson(vz::Storage::get().getItem(recentKey()));
    return list.is_array() ? list : vz::Json::array();
}

auto findIn(vz::Json& partners, const msg::FriendInfo& partner)
{
    return std::ranges::find_if(partners, [&](auto& known) {
        return vz::numberIn(known, "owner") == static_cast<double>(partner.owner()) &&
               vz::numberIn(known, "district") == static_cast<double>(partner.district());
    });
}

vz::Json textElement(const std::string& text, const char* color, int size)
{
    return {{"Type", "TEXT"}, {"Text", text}, {"FontSize", size}, {"Color", color}};
}

/// The chats in which the player takes part: his world's, his guild's, and the system's. `game` is this game's id in
/// the chat service.
std::vector<OldChatModel::Group> groupsOfPlayer(const std::string& game)
{
    auto& role = app.role();
    auto district = std::to_string(role.getDistrict());
    // By the game's rules, players without a guild have a guild chat, too: one that they all share, with an empty name.
    auto guild = role.getRoleStats().guild_id() ? std::to_string(role.getRoleStats().guild_id()) : "";
    auto group = [&](const std::string& id, const std::string& type) {
        return OldChatModel::Group{.id = id, .type = type, .gid = game, .sid = district};
    };
    return {group(scene::WORLD + district, scene::WORLD), group(scene::GUILD + district + "_" + guild, scene::GUILD),
            group(scene::SYSTEM + district, scene::SYSTEM)};
}

}

OldChatModel::OldChatModel(std::unique_ptr<vz::InstantMessages> service) : service_(std::move(service))
{
    onMessage(&OldChatModel::onPlayerTalkRes);
    initChatIm();
}

// --- the service

/// Signs in to the chat service, and says what to do with its answers.
void OldChatModel::initChatIm()
{
    constexpr int PORT = 8999;
    auto& role = app.role();
    auto game = std::string(app.configUtils->getVariable("CHAT_IM_GAME").text()); // this game's id in the service
    groups_ = groupsOfPlayer(game);
    service_->init({.gid = game,
                    .sid = std::to_string(role.getDistrict()),
                    .rid = role.getRoleId(),
                    .gps = groups_,
                    .servaddress = std::string(app.configUtils->getVariable("CHAT_IM_ADDRESS").text()),
                    .servport = PORT,
                    .userName = role.getNickName()},
                   {.onInit = [this](auto& code) { onSignedIn(code); },
                    .onSendPublicMessage =
                        [this](auto& code) {
                            if (code == vz::InstantMessages::SUCCESS)
                                events.dispatch(CHAT_PUBLICK_SEND_SUCCES_EVENT);
                        },
                    .onPullPublicMessage = [this](auto& code, auto& talks) { onPulled(code, talks); },
                    .onPullPrivateMessage = [this](auto& code, auto& page) { onPulledPrivate(code, page); },
                    .onRecvPublicMessage = [this](auto& gtype, auto& message) { append(gtype, message); },
                    .onRecvPrivateMessage =
                        [this](auto& message) { events.dispatch(CHAT_PRIVATE_HAVE_NEW_MESSAGE_EVENT, message); }});
}

void OldChatModel::onSignedIn(const std::string& code)
{
    if (code != vz::InstantMessages::SUCCESS)
        return;
    events.dispatch(CHAT_IM_INIT_COMPLETE_EVENT);
    isInitialized_ = true; // after the event: its listeners needn't load the messages, as that follows here
    for (auto gtype : {scene::WORLD, scene::GUILD, scene::SYSTEM})
        pullMessageByType(gtype);
    service_->pullPrivateMessage(PRIVATE_PAGE);
}

const OldChatModel::Group* OldChatModel::getGroupInfoByType(const std::string& gtype) const
{
    auto group = std::ranges::find(groups_, gtype, &Group::type);
    return group == groups_.end() ? nullptr : &*group;
}

void OldChatModel::pullMessageByType(const std::string& gtype)
{
    auto group = getGroupInfoByType(gtype);
    if (isInitialized_ && group)
        service_->pullPublicMessage(*group, PULL_MAX);
}

void OldChatModel::onPulled(const std::string& code, const std::vector<vz::InstantMessages::Talk>& talks)
{
    if (code != vz::InstantMessages::SUCCESS || talks.empty())
        return;
    auto& talk = talks.front(); // the only one: each request asks for one group
    publicMessages_[talk.type] = talk.msgs;
    events.dispatch(CHAT_PUBLICK_PULL_MESSAGE_SUCCES_EVENT, talk.type);
}

/// Private messages come in pages. The service keeps those of each page itself, so only the next page has to be asked
/// for. An empty page means that all are loaded.
void OldChatModel::onPulledPrivate(const std::string& code, const Messages& page)
{
    if (code != vz::InstantMessages::SUCCESS)
        return;
    if (page.empty())
        events.dispatch(CHAT_PULL_PRIVATE_MESSAGE_SUCCES_EVENT);
    else
        service_->pullPrivateMessage(PRIVATE_PAGE);
}

void OldChatModel::append(const std::string& gtype, const Message& message)
{
    auto& kept = publicMessages_[gtype];
    kept.push_back(message);
    if (kept.size() > MAX_CACHE_NUM)
        kept.erase(kept.begin());
    events.dispatch(CHAT_PUBLICK_HAVE_NEW_MESSAGE_EVENT, gtype);
}

bool OldChatModel::sendPublickMessage(const std::string& gtype, const std::string& type, const std::string& content)
{
    auto group = getGroupInfoByType(gtype);
    if (!isInitialized_ || !group)
        return false;
    service_->sendPublicMessage(*group, type, content);
    append(gtype, {.content = content,
                   .rid = app.role().getRoleId(),
                   .sid = group->sid,
                   .id = group->id,
                   .gid = group->gid,
                   .created = vz::Clock::get().serverTime()});
    return true;
}

bool OldChatModel::sendPrivateMessage(int64_t partner, const std::string& type, const std::string& content)
{
    if (!isInitialized_)
        return false;
    service_->sendPrivateMessage(partner, std::to_string(app.role().getDistrict()), type, content);
    events.dispatch(CHAT_PRIVATE_HAVE_NEW_MESSAGE_EVENT, {.content = content, .rid = app.role().getRoleId()});
    return true;
}

// --- lines that offer something

/// Invites others to the player's guild, by a line in the world chat. Whoever taps it asks to join: hence the name.
void OldChatModel::requestJoinGuild(int64_t guild, const std::string& guildName)
{
    constexpr int64_t TEXT_INVITES = 48035, TEXT_JOIN = 48036;
    constexpr int SIZE = 18;
    sendChatInfo(JOIN_GUILD_TYPE,
                 {textElement(text(TEXT_INVITES), "ffffff", SIZE), textElement(guildName, "ffff00", SIZE),
                  textElement(text(TEXT_JOIN), "ffffff", SIZE)},
                 std::to_string(guild));
}

void OldChatModel::shareFightReport(const Report& report)
{
    constexpr int64_t TEXT_WON = 48037, TEXT_LOST = 48038, TEXT_WATCH = 500000455;
    constexpr int SIZE = 22;
    if (report.results.empty())
        return;
    // Which fight it is: the ids of its records, and its stage.
    auto fight = fmt::format("{}|{}", fmt::join(report.results, ","), report.levelEntry);
    sendChatInfo(SEE_FIGHT_REPORT,
                 {textElement(app.role().getNickName(), "ffa000", SIZE),
                  textElement(text(report.isWin ? TEXT_WON : TEXT_LOST), "ffff00", SIZE),
                  textElement(report.name, "00ff00", SIZE), textElement(text(TEXT_WATCH), "ffffff", SIZE)},
                 fight);
}

/// Sends a line to the world chat that does something when it is tapped, and opens the chat to show it. Such a line has
/// the form "[&zq&TYPE&WORDS&DATA]": TYPE says what a tap does, and with which DATA.
void OldChatModel::sendChatInfo(int type, const vz::Json& chatText, const std::string& paramStr)
{
    auto rich = vz::writeJson(chatText);
    sendPublickMessage(scene::WORLD, "TXT", fmt::format("[&zq&{}&{}&{}]", type, rich, paramStr));
    app.chatModel->openChatDetailPanel();
}

ChatModel::RichData OldChatModel::getRichDataByStr(const std::string& text)
{
    constexpr int SIZE = 18;
    auto data = ChatModel::getRichDataByStr(text);
    if (data.action) // a line that does something when it is tapped: keeps the sizes with which it was sent
        return data;
    for (auto& item : data.elements)
        if (item.contains("FontSize")) // emojis have none
            item["FontSize"] = SIZE;
    return data;
}

std::string OldChatModel::getLangByType(const std::string& gtype)
{
    enum Text : int64_t { TEXT_SYSTEM = 48040, TEXT_WORLD = 48041 };
    if (gtype == scene::WORLD)
        return text(TEXT_WORLD);
    if (gtype == scene::GUILD)
        return text(WORD_ITS_GUILD);
    return text(TEXT_SYSTEM);
}

// --- players

std::vector<msg::FriendInfo> OldChatModel::getRecentlyChatCache() const
{
    auto stored = storedPartners();
    std::stable_sort(stored.begin(), stored.end(),
                     [](auto& one, auto& other) { return vz::numberIn(one, "ts") > vz::numberIn(other, "ts"); });
    std::vector<msg::FriendInfo> partners;
    for (auto& partner : stored) {
        partners.push_back(fromJson<msg::FriendInfo>(partner));
        partners.back().set_status(static_cast<int64_t>(vz::numberIn(partner, "status")));
    }
    return partners;
}

/// Stores the partner with the time, by which the list is sorted.
void OldChatModel::addRecentlyPeopleCache(const msg::FriendInfo& partner)
{
    auto stored = storedPartners();
    auto known = findIn(stored, partner);
    bool isNew = known == stored.end();
    if (isNew) {
        stored.push_back(toJson(partner));
        stored.back()["status"] = partner.status();
        known = std::prev(stored.end());
    }
    (*known)["ts"] = vz::Clock::get().serverTime();
    vz::Storage::get().setItem(recentKey(), stored.dump());
    if (isNew)
        events.dispatch(FRIEND_RECENTLY_CHAT_LIST_HAVE_CHANGE_EVENT);
}

void OldChatModel::removeRecentlyForData(const msg::FriendInfo& partner)
{
    auto stored = storedPartners();
    if (auto known = findIn(stored, partner); known != stored.end())
        stored.erase(known);
    vz::Storage::get().setItem(recentKey(), stored.dump());
    // The event of the present chat. This model's own event only tells of new partners.
    app.events.dispatch(UPDATE_AFTER_CHANGE_RECENTLY_CHAT_LIST);
}

/// Opens a private talk with the player on the card, and adds that player to the latest partners.
void OldChatModel::privateChatCall(const msg::QueryPlayerInfoRes& card)
{
    addRecentlyPeopleCache(partnerOf(card));
    app.chatModel->privateChatCall(card);
}

void OldChatModel::getPlayerInfoByAry(const std::vector<msg::TalkPlayer>& players)
{
    ask<msg::PlayerTalkReq>([&](auto& request) { request.mutable_players()->Add(players.begin(), players.end()); });
}

void OldChatModel::onPlayerTalkRes(const msg::PlayerTalkRes& reply)
{
    if (reply.players().empty())
        return;
    for (auto& player : reply.players())
        vz::Storage::get().setItem(playerInfoKey(player.owner(), player.district()), toJson(player).dump());
    events.dispatch(CHAT_GET_PLAYER_BASE_INFO_EVENT);
}

std::optional<msg::TalkPlayer> OldChatModel::getPlayerInfo(int64_t rid, int64_t sid)
{
    auto& role = app.role();
    if (rid == role.getRoleId() && sid == role.getDistrict()) {
        msg::TalkPlayer self;
        self.set_owner(rid);
        self.set_district(sid);
        self.set_name(role.getNickName());
        self.set_avatar(role.getAvatar());
        self.set_level(role.getRoleLevel());
        self.set_vip(role.getVip());
        self.set_frame(role.getRoleFrame());
        return self;
    }
    auto stored = vz::Storage::get().getItem(playerInfoKey(rid, sid));
    return stored.empty() ? std::nullopt : std::optional(fromJson<msg::TalkPlayer>(vz::readJson(stored)));
}
