#include "app/views/chat/ChatLine.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/notices.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/fight.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/models/battle/Fights.h"
#include "app/models/chat/ChatSender.h"
#include "app/models/guild/GuildModel.h"
#include "app/models/notice/notices.h"
#include "app/views/common/heads.h"
#include "vz/Json.h"
#include "vz/Text.h"

namespace chat {

using vz::Size;

namespace {

enum Text : int64_t { TEXT_JOIN = 91200006, TEXT_COME_ALONG = 91200007, TEXT_NO_FIGHT = 91200029 };

constexpr float HEAD = 68;
constexpr float LETTERS = 20;
constexpr float BUBBLE_SIDE = 22, BUBBLE_EDGE = 12;
constexpr float BUTTON = 112;

/// Splits a text at its first "|". Without one there is no second part.
std::pair<std::string, std::optional<std::string>> splitAtBar(const std::string& text)
{
    size_t bar = text.find('|');
    if (bar == std::string::npos)
        return {text, {}};
    return {text.substr(0, bar), text.substr(bar + 1)};
}

/// Replays a shared fight. One argument of the line has the ids of the reports, the stage, and the data for the result
/// panel: "12,13|1100|{...}". For a fight of the ladder, the next argument has the ranks of both players.
void replaySharedFight(const msg::ClientTalkMessage& line)
{
    constexpr int FIGHT = 2, RANKS = 3; // positions of the arguments
    auto [reports, rest] = splitAtBar(line.args(FIGHT));
    if (!rest)
        return toast(TEXT_NO_FIGHT);
    auto [stage, resultData] = splitAtBar(*rest);
    FightParam replay{.isShare = true};
    if (resultData)
        replay.resultExtraData = *resultData;
    if (line.args_size() > RANKS)
        replay.param = line.args(RANKS);
    app.role().reportFight(vz::split(reports, ","), static_cast<int64_t>(vz::toNumber(stage).value_or(0)), replay);
}

void enterRoom(const msg::ClientTalkMessage& line)
{
    if (tellsPlayerToFinishFight())
        return;
    msg::TeamEnterRoomReq request;
    request.set_stage_entry(static_cast<int64_t>(vz::toNumber(line.args(0)).value_or(0)));
    request.set_room_id(static_cast<int64_t>(vz::toNumber(line.args(1)).value_or(0)));
    app.sockets->send(SOCKET_GAME, request, app.chatModel->ownerRef());
}

}

vz::Ptr<vz::RichText> richLine(const std::string& words, float width, const vz::TextStyle& style, float emojiSize)
{
    auto elements = vz::readJsonQuietly(words);
    if (!elements.is_array())
        elements = {{{"Type", "MUL_TEXT"}, {"Text", words}}};
    // The bubble has its own colour and size.
    for (auto& element : elements)
        for (auto own : {"Color", "FontSize"})
            if (element.is_object())
                element.erase(own);
    auto rich = vz::make<vz::RichText>(width, style);
    rich->addKind("IMAGE", [emojiSize](const vz::Json& element) {
        auto picture = vz::make<vz::Sprite>(vz::textIn(element, "FilePath"));
        picture->size = {emojiSize, emojiSize};
        return picture;
    });
    rich->setElements(elements);
    return rich;
}

/// The title of the button that calls `openLink`. It is empty if there is nothing to open.
static std::string lineButtonTitle(const msg::ClientTalkMessage& line, const ChatModel::Body& body)
{
    if (!body.hasAction) // its arguments are only words
        return "";
    bool hasTarget = line.args_size() > 1; // the guild or room to which the line invites
    bool hasFight = line.args_size() > 2;
    switch (line.message_entry()) {
    case NOTICE_ENTRY_VOICE:
        return ""; // shown as words, not played
    case NOTICE_ENTRY_GUILD_INVITE:
        return hasTarget ? text(TEXT_JOIN) : "";
    case NOTICE_ENTRY_TEAM_INVITE:
        return hasTarget ? text(TEXT_COME_ALONG) : "";
    default:
        return hasFight ? text(WORD_WATCH) : "";
    }
}

/// Replays a shared fight, or accepts an invitation.
static void openLink(const msg::ClientTalkMessage& line)
{
    switch (line.message_entry()) {
    case NOTICE_ENTRY_GUILD_INVITE:
        app.GuildModel->ApplyGuildReq(static_cast<int64_t>(vz::toNumber(line.args(1)).value_or(0)));
        break;
    case NOTICE_ENTRY_TEAM_INVITE:
        enterRoom(line);
        break;
    default:
        replaySharedFight(line);
    }
}

ChatLine::ChatLine(const msg::ClientTalkMessage& line, float width) : Node(Size{width, HEAD}), line_(line) {}

void ChatLine::build()
{
    auto body = ChatModel::getBodyInfo(line_);
    if (!body) // the tables have no such kind of line
        size.h = 0;
    else if (ChatSender::of(line_).id == 0)
        showServerLine(body->text);
    else
        showBubble(*body);
}

/// A line that no player has written.
void ChatLine::showServerLine(const std::string& words)
{
    constexpr float TAG = 62, EMOJI = 30;
    auto channel = ChatModel::getLangByType(scene::SYSTEM); // its name and colour
    auto rich =
        richLine(readableNotice(words), size.w - TAG - 16, style::LABEL.sized(LETTERS).aligned(vz::Align::Left), EMOJI);
    size.h = std::max(rich->size.h, 28.f) + 8;
    kit::label(*this, {.at = {6, size.h - 18}, .anchor = {0, .5f}}, channel.text,
               style::LABEL.sized(18).colored(channel.color));
    add({.at = {TAG, size.h - 4}, .anchor = {0, 1}}, rich);
}

bool ChatLine::isMine() const
{
    return ChatSender::of(line_).id == app.role().getRoleId();
}

/// An x at this distance from the speaker's side. The player's own lines stand on the right.
float ChatLine::fromSpeaker(float distance) const
{
    return isMine() ? size.w - distance : distance;
}

void ChatLine::showSpeaker()
{
    auto speaker = ChatSender::of(line_);
    auto head = add<PlayerHeadIcon>({.at = {fromSpeaker(HEAD / 2), size.h - HEAD / 2}},
                                    PlayerHeadIcon::Data{speaker.avatar, speaker.frame, speaker.level}, HEAD);
    if (!isMine())
        head->onClick = [speaker] {
            app.chatModel->requestOtherInfo(speaker.id, speaker.district, {.offersComparison = true});
        };
    auto name = kit::label(*this, {.at = {fromSpeaker(HEAD + 14), size.h - 12}, .anchor = {isMine() ? 1.f : 0.f, .5f}},
                           speaker.name, style::LABEL.sized(17).colored(vz::Color(isMine() ? 0xb8f08a : 0xffe0a0)));
    if (speaker.vip && !isMine())
        kit::tag(*this, {.at = {HEAD + 22 + name->size.w, size.h - 12}, .anchor = {0, .5f}, .scale = .8f},
                 fmt::format("VIP {}", speaker.vip), "red");
}

/// A player's line: face, name, and the words in a bubble, with a button if there is something to open.
void ChatLine::showBubble(const ChatModel::Body& body)
{
    constexpr float NAME = 24, MAXIMUM = 330, EMOJI = 32;
    auto buttonTitle = lineButtonTitle(line_, body);
    bool hasButton = !buttonTitle.empty();
    float room = hasButton ? BUTTON + 10 : 0;
    auto ink =
        vz::TextStyle{.size = LETTERS, .color = isMine() ? vz::Color(0x2a4a1c) : style::INK, .align = vz::Align::Left};
    constexpr float ONE_LINE = 0;
    auto words = richLine(body.text, ONE_LINE, ink, EMOJI);
    if (words->size.w > MAXIMUM - room) // too long for one line
        words = richLine(body.text, MAXIMUM - room, ink, EMOJI);
    Size bubble{std::max(words->size.w, 24.f) + 2 * BUBBLE_SIDE + room,
                std::max(words->size.h, 22.f) + 2 * BUBBLE_EDGE};
    if (hasButton)
        bubble.h = std::max(bubble.h, 56.f);
    size.h = std::max(HEAD, NAME + bubble.h);
    showSpeaker();
    auto ground =
        add<vz::NinePatch>({.at = {fromSpeaker(HEAD + 6), size.h - NAME}, .anchor = {isMine() ? 1.f : 0.f, 1}},
                           isMine() ? "ui/row_talk_me" : "ui/row_talk_you", bubble);
    ground->add({.at = {BUBBLE_SIDE + (isMine() ? 0.f : 4.f), bubble.h / 2}, .anchor = {0, .5f}}, words);
    if (hasButton)
        kit::button(
            *ground, {.at = {bubble.w - BUTTON / 2 - 12, bubble.h / 2}, .scale = .9f}, buttonTitle,
            kit::ButtonKind::Small, [line = line_] { openLink(line); }, BUTTON);
}

}
