#include "server/chat.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/notices.h"
#include "app/rules/chat.h"
#include "app/rules/protocol.h"
#include "message/chat.pb.h"
#include "message/friends.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/fillPlayerInfo.h"
#include "server/friends.h"
#include "server/keepNewest.h"
#include "server/refusals.h"
#include "table/heroes.pb.h"
#include "vz/Text.h"
#include "vz/ranges.h"
#include "vz/rateLimit.h"
#include "vz/trim.h"

namespace server {

namespace {

constexpr int KEPT = 30; // lines of a channel

/// The time and the sender of a line, with all that is shown beside it.
void fillSender(Player& speaker, msg::ClientTalkMessage& line)
{
    auto& info = speaker.info();
    line.set_created(speaker.server.now());
    line.set_body(""); // unused: the words are an argument
    auto& sender = *line.mutable_sender();
    sender.set_type(isBot(speaker) ? SENDER_IS_BOT : SENDER_IS_PLAYER);
    sender.set_id(info.id());
    sender.clear_args();
    sender.add_args(info.nickname());
    for (int64_t fact : {info.avatar(), info.frame(), info.level(), info.vip(), info.district()})
        sender.add_args(std::to_string(fact));
}

void saveLine(save::Talk& talk, const msg::ClientTalkMessage& line)
{
    *talk.add_lines() = line;
    keepNewest(*talk.mutable_lines(), KEPT);
}

/// The key under which a channel is saved: a guild's id, or a negative number. Each channel has a message of its own,
/// so that a new line doesn't write the others again.
int64_t keyOf(const std::string& scene, int64_t guild)
{
    constexpr int64_t OF_WORLD = -1, OF_SYSTEM = -2;
    return scene == GUILD ? guild : scene == WORLD ? OF_WORLD : OF_SYSTEM;
}

/// Older worlds have all channels in one message, by names such as "world" and, for a guild, "guild" with its number.
void splitOldMessage(State& state)
{
    if (state.get<save::Talks>().channels().empty())
        return;
    auto& channels = *state.change<save::Talks>().mutable_channels();
    for (auto& [name, talk] : channels) {
        std::string_view number = name;
        bool isGuild = name.starts_with(GUILD);
        if (isGuild)
            number.remove_prefix(std::string_view(GUILD).size());
        auto guild = static_cast<int64_t>(vz::toNumber(number).value_or(0));
        state.change<save::Talk>(keyOf(isGuild ? GUILD : name, guild)).Swap(&talk);
    }
    channels.clear();
}

/// A channel, for reading only: `changeChannel` would save it again.
const save::Talk& savedChannel(Server& server, const std::string& scene, int64_t guild = 0)
{
    splitOldMessage(server.state);
    return server.state.get<save::Talk>(keyOf(scene, guild));
}

save::Talk& changeChannel(Server& server, const std::string& scene, int64_t guild = 0)
{
    splitOldMessage(server.state);
    return server.state.change<save::Talk>(keyOf(scene, guild));
}

msg::TalkNotify notificationOf(const std::string& scene, const msg::ClientTalkMessage& line)
{
    msg::TalkNotify notify;
    notify.set_scene(scene);
    *notify.add_messages() = line;
    return notify;
}

/// Anybody can write to a player, so there is a limit: a new talk takes the place of the one that has been silent for
/// longest.
save::Talk& privateTalk(Player& player, int64_t partner)
{
    constexpr size_t MAXIMUM = 50;
    auto partners = partnersOf(player);
    auto last = [&](int64_t id) {
        auto& lines = player.state.get<save::Talk>(id).lines();
        return lines.empty() ? 0 : lines.rbegin()->created();
    };
    if (!vz::contains(partners, partner) && partners.size() >= MAXIMUM)
        player.state.remove<save::Talk>(*std::ranges::min_element(partners, {}, last));
    return player.state.change<save::Talk>(partner);
}

/// False for those on the player's black list. The server itself, 0, can't be on it.
bool acceptsChatFrom(Player& player, int64_t speaker)
{
    return !speaker || relationOf(player, speaker) != Relation::Black;
}

/// Whether the player can write there, for everybody who is in it.
bool isInChannel(Player& player, const std::string& scene)
{
    return scene == WORLD || (scene == GUILD && player.stats().guild_id());
}

/// Players can't send the server's own notices, nor those that only the server knows to be true.
bool isAllowedLine(const msg::ClientTalkMessage& line)
{
    constexpr size_t MAX_LETTERS = 80, MAX_BYTES = 500;
    constexpr int MAX_ARGUMENTS = 4;
    constexpr int64_t WORDS[] = {NOTICE_ENTRY_TEXT, NOTICE_ENTRY_VOICE};
    constexpr int64_t OFFERS[] = {
        NOTICE_ENTRY_ARENA_REPORT,     NOTICE_ENTRY_LEVEL_REPORT,  NOTICE_ENTRY_DUNGEON_REPORT,
        NOTICE_ENTRY_PAGODA_REPORT,    NOTICE_ENTRY_GUILD_INVITE,  NOTICE_ENTRY_TEAM_INVITE,
        NOTICE_ENTRY_TRANSPORT_REPORT, NOTICE_ENTRY_BOUNTY_REPORT, NOTICE_ENTRY_MELEE_REPORT,
        NOTICE_ENTRY_SHARE_REPORT,     NOTICE_FIGHT_TYPE_RT,       NOTICE_ENTRY_DAILY_REPORT,
        NOTICE_ENTRY_TOPFIGHT_REPORT};
    if (std::ranges::any_of(line.args(), vz::hasControls))
        return false;
    if (vz::contains(WORDS, line.message_entry()))
        return line.args_size() == 1 && !line.args(0).empty() && vz::countLetters(line.args(0)) <= MAX_LETTERS;
    return vz::contains(OFFERS, line.message_entry()) && line.args_size() <= MAX_ARGUMENTS &&
           line.ByteSizeLong() < MAX_BYTES;
}

/// The ids of the fight reports that a line offers to show; empty for other lines.
std::string_view reportsOf(const msg::ClientTalkMessage& line)
{
    constexpr int REPORTS = 2; // "id,id|stage|more"
    std::string_view reports = line.args_size() > REPORTS ? line.args(REPORTS) : std::string_view();
    auto ids = reports.substr(0, reports.find('|'));
    bool hasNone = ids.find_first_not_of(',') == ids.npos;
    return hasNone ? std::string_view() : ids;
}

/// A player shares each fight once, as long as his line can still be read.
bool isAlreadyShared(Player& player, const std::string& scene, const msg::ClientTalkMessage& line)
{
    auto reports = reportsOf(line);
    return !reports.empty() &&
           std::ranges::any_of(savedChannel(player.server, scene, player.stats().guild_id()).lines(), [&](auto& said) {
               return said.sender().id() == player.info().id() && reportsOf(said) == reports;
           });
}

void answerLater(Player& player, const std::shared_ptr<Player>& bot)
{
    // "#5" and the like are codes of emojis.
    static constexpr const char* ANSWERS[] = {
        "嗨！等我打完這一場 #1",  "哈哈，真的嗎？",           "好啊，晚上公會見",
        "我也這麼覺得 #5",        "先說好，我只有一面盾 #12", "謝謝你，我試試看！",
        "等等，我的鍋快滾出來了", "路上小心，體力記得先用掉", "晚點切磋一下？",
    };
    auto& server = player.server;
    server.later(static_cast<double>(server.botRandom.between(3, 9)), [&server, id = player.info().id(), bot] {
        if (auto partner = server.player(id))
            sayTo(*bot, *partner, lineOf(server.botRandom.oneOf(ANSWERS)));
    });
}

int talkInPrivate(Player& player, int64_t receiver, const msg::ClientTalkMessage& line)
{
    auto partner = player.server.player(receiver);
    if (!partner || partner.get() == &player)
        return proto::NOT_FOUND;
    if (!sayTo(player, *partner, line))
        return HAS_BLOCKED_PLAYER;
    if (isBot(receiver))
        answerLater(player, partner);
    return 0;
}

/// Sends a player's line to the channel or the player that it is for.
int talk(Player& player, const msg::TalkReq& request, msg::TalkRes&)
{
    if (request.messages_size() != 1)
        return proto::NOT_FOUND;
    auto& line = request.messages(0);
    auto& scene = request.scene();
    if (int error = chatError(player, line))
        return error;
    if (scene == PRIVATE)
        return talkInPrivate(player, request.receiver_id(), line);
    if (!isInChannel(player, scene))
        return proto::NOT_FOUND;
    if (isAlreadyShared(player, scene, line))
        return ALREADY_SHARED;
    say(player, scene, line);
    constexpr int64_t EVERYBODY = 0;
    if (line.message_entry() == NOTICE_ENTRY_TEXT)
        player.server.bots.answerLater(scene == GUILD ? player.stats().guild_id() : EVERYBODY, line.args(0));
    return 0;
}

/// The lines of the private talk with `sender_id` since the time that the client names; 0 asks for all.
void fetchPrivateLines(Player& player, const msg::TalkFetchReq& request, msg::TalkFetchRes& reply)
{
    if (!vz::contains(partnersOf(player), request.sender_id()))
        return;
    for (auto& line : player.state.get<save::Talk>(request.sender_id()).lines())
        if (line.created() > request.last_fetch_time())
            *reply.add_messages() = line;
}

/// All saved lines of a channel, whatever time the client names: they replace those that it has.
void fetchChannel(Player& player, const std::string& scene, msg::TalkFetchRes& reply)
{
    bool canRead = scene == SYSTEM || isInChannel(player, scene);
    if (!canRead)
        return;
    for (auto& line : savedChannel(player.server, scene, player.stats().guild_id()).lines())
        if (acceptsChatFrom(player, line.sender().id()))
            *reply.add_messages() = line;
}

int fetchLines(Player& player, const msg::TalkFetchReq& request, msg::TalkFetchRes& reply)
{
    reply.set_scene(request.scene());
    if (request.scene() == PRIVATE)
        fetchPrivateLines(player, request, reply);
    else
        fetchChannel(player, request.scene(), reply);
    return 0;
}

int markRead(Player& player, const msg::TalkHasReadReq& request, msg::TalkHasReadRes& reply)
{
    if (vz::contains(partnersOf(player), request.sender_id()))
        player.state.change<save::Talk>(request.sender_id()).set_unread(0);
    reply.set_sender_id(request.sender_id());
    return 0;
}

int deleteTalk(Player& player, const msg::FriendDeleteTalkReq& request, msg::FriendDeleteTalkRes&)
{
    if (vz::contains(partnersOf(player), request.friend_owner()))
        player.state.remove<save::Talk>(request.friend_owner());
    return 0;
}

/// Tells a client who the players are whose lines it has got.
int queryPartners(Player& player, const msg::PlayerTalkReq& request, msg::PlayerTalkRes& reply)
{
    constexpr int MAXIMUM = 100;
    for (auto& asked : request.players()) {
        auto who = reply.players_size() < MAXIMUM ? player.server.player(asked.owner()) : nullptr;
        if (!who)
            continue;
        auto& info = who->info();
        auto& facts = *reply.add_players();
        facts.set_owner(info.id());
        facts.set_district(info.district());
        fillPlayerInfo(facts, info);
        facts.set_vip(info.vip());
    }
    return 0;
}

/// On a new server, the chat begins with a few lines of bots and a welcome, so that the first player doesn't find it
/// empty.
void addFirstLines(Player& player)
{
    auto& server = player.server;
    if (!savedChannel(server, WORLD).lines().empty())
        return;
    constexpr const char* EARLIER[] = {"12-6 這樣排可以過：前排兩面盾，霜華放後排", "謝謝！我試試看 #1",
                                       "公會還有空椅子，想來的說一聲", "等我，我帶湯鍋去 #12"};
    int64_t ago = 1200; // seconds
    for (auto words : EARLIER) {
        auto speaker = server.bots.random();
        auto line = lineOf(words);
        fillSender(*speaker, line);
        line.set_created(server.now() - ago);
        ago /= 2;
        saveLine(changeChannel(server, WORLD), line);
    }
    msg::ClientTalkMessage welcome;
    welcome.set_message_entry(NOTICE_ENTRY_SYSTEM);
    welcome.add_args("歡迎來到" + server.options().name + "！說話請客氣，燈要帶好。");
    welcome.set_created(server.now());
    saveLine(changeChannel(server, SYSTEM), welcome);
}

Feature feature(ALWAYS_OPEN, [] {
    on<msg::TalkReq>(talk);
    on<msg::TalkFetchReq>(fetchLines);
    on<msg::TalkHasReadReq>(markRead);
    on<msg::FriendDeleteTalkReq>(deleteTalk);
    on<msg::PlayerTalkReq>(queryPartners);
    at(Moment::SignedIn, addFirstLines);
});

}

bool mayTalkNow(Player& player)
{
    constexpr double INTERVAL = 2; // seconds
    constexpr int AT_ONCE = 5;
    return vz::isWithinRate(player.chatLimit, INTERVAL, AT_ONCE);
}

std::vector<int64_t> partnersOf(Player& player)
{
    if (!player.state.get<save::PrivateTalks>().partners().empty()) { // older players have all talks in one message
        auto& partners = *player.state.change<save::PrivateTalks>().mutable_partners();
        for (auto& [id, talk] : partners)
            player.state.change<save::Talk>(id).Swap(&talk);
        partners.clear();
    }
    return player.state.keys<save::Talk>();
}

int chatError(Player& player, const msg::ClientTalkMessage& line)
{
    if (!isAllowedLine(line))
        return proto::NOT_FOUND;
    return mayTalkNow(player) ? 0 : TALKS_TOO_FAST;
}

void sayInRoom(const std::vector<std::shared_ptr<Player>>& listeners, save::Talk& talk, Player* speaker,
               msg::ClientTalkMessage line)
{
    if (speaker)
        fillSender(*speaker, line);
    saveLine(talk, line);
    auto notify = notificationOf(ROOM, line);
    for (auto& listener : listeners)
        if (!speaker || acceptsChatFrom(*listener, speaker->info().id()))
            listener->send(notify);
}

msg::ClientTalkMessage lineOf(const std::string& words)
{
    msg::ClientTalkMessage line;
    line.set_message_entry(NOTICE_ENTRY_TEXT);
    line.add_args(words);
    return line;
}

void say(Player& speaker, const std::string& scene, msg::ClientTalkMessage line)
{
    fillSender(speaker, line);
    int64_t guild = speaker.stats().guild_id();
    saveLine(changeChannel(speaker.server, scene, guild), line);
    auto notify = notificationOf(scene, line);
    for (auto& player : speaker.server.onlinePlayers())
        if ((scene != GUILD || player->stats().guild_id() == guild) && acceptsChatFrom(*player, speaker.info().id()))
            player->send(notify);
}

bool sayTo(Player& speaker, Player& partner, msg::ClientTalkMessage line)
{
    int64_t from = speaker.info().id(), to = partner.info().id();
    if (!acceptsChatFrom(partner, from))
        return false;
    fillSender(speaker, line);
    saveLine(privateTalk(speaker, to), line);
    // The partner needs a change of his own. A speaking player's is under way already.
    speaker.server.change(partner, [&] {
        auto& talk = privateTalk(partner, from);
        saveLine(talk, line);
        talk.set_unread(talk.unread() + 1);
        return 0;
    });
    auto notify = notificationOf(PRIVATE, line);
    speaker.send(notify); // the speaker's client only shows what comes back
    partner.send(notify);
    return true;
}

void announce(Server& server, int64_t notice, const std::vector<std::string>& arguments)
{
    msg::ClientTalkMessage line;
    line.set_message_entry(notice);
    line.mutable_args()->Add(arguments.begin(), arguments.end());
    line.set_created(server.now());
    saveLine(changeChannel(server, SYSTEM), line);
    auto notify = notificationOf(SYSTEM, line);
    msg::NoticeNotify strip; // runs across the screen
    auto& words = *strip.add_notices();
    words.set_entry(notice);
    *words.mutable_args() = line.args();
    for (auto& player : server.onlinePlayers()) {
        player->send(notify);
        player->send(strip);
    }
}

void announceHero(Player& player, int64_t notice, const msg::HeroRecord& hero)
{
    constexpr int64_t RARE = 3; // quality
    auto row = tables().getHeroInfoByEntry(hero.entry());
    if (!row || hero.quality() < RARE)
        return;
    auto quality = std::to_string(hero.quality());
    auto& name = player.info().nickname();
    // Each notice has a text with arguments of its own.
    if (notice == NOTICE_ENTRY_GET_HERO)
        announce(player.server, notice, {name, quality, std::to_string(row->name())});
    else
        announce(player.server, notice, {name, std::to_string(hero.entry()), quality});
}

}
