#include "app/views/common/SimpleChatPanel.h"
#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "app/models/chat/ChatSender.h"
#include "app/models/friends/FriendsModel.h"
#include "app/models/notice/notices.h"
#include "app/views/chat/ChatLine.h"
#include "vz/Text.h"
#include "vz/ranges.h"

namespace {

constexpr float LINE = 24;
constexpr float MARGIN = 10;

}

SimpleChatPanel::SimpleChatPanel(vz::Size size) : Node(size)
{
    touchable = true;
}

void SimpleChatPanel::build()
{
    bg_ = kit::field(*this, {.at = center()}, size, .82f);
    container_ = add<Node>({.at = {MARGIN, 0}, .anchor = {0, 0}}, vz::Size{size.w - 2 * MARGIN, size.h});
    container_->clips = true;
    // Each of these events changes which lines are the latest. `checkCacheInfo` shows them.
    listen(app.events, CHAT_PUBLICK_HAVE_NEW_MESSAGE_EVENT, [this](const msg::TalkNotify& notice) {
        checkCacheInfo();
        bool isNew = std::ranges::any_of(notice.messages(), [&](auto& line) {
            return isShown({notice.scene(), line});
        });
        if (isNew && onNewLine_)
            onNewLine_(*this);
    });
    listen(app.events, CHAT_PUBLICK_PULL_MESSAGE_SUCCES_EVENT, &SimpleChatPanel::checkCacheInfo);
    listen(app.events, CHAT_CLEAR_TEAM_TEXT_EVENT, &SimpleChatPanel::checkCacheInfo);
    listen(app.events, CHAT_FILTER_CHANGED, &SimpleChatPanel::checkCacheInfo);
    checkCacheInfo();
}

void SimpleChatPanel::setShowChannel(std::vector<std::string> channels)
{
    channels_ = std::move(channels);
    checkCacheInfo();
}

/// Whether the player's settings let this line appear here.
bool SimpleChatPanel::isShown(const ChatModel::ChannelLine& entry) const
{
    auto& model = *app.chatModel;
    if (!vz::contains(channels_.empty() ? model.getOpenChannel() : channels_, entry.scene))
        return false;
    auto speaker = ChatSender::of(entry.line);
    bool isPlayer = speaker.id != 0, hidesLowLevels = model.getLimitLevelFlag();
    if (isPlayer && hidesLowLevels && speaker.level < model.getLimitLevelNum())
        return false;
    if (FriendsModel::checkInBackList(speaker.id))
        return false;
    auto body = ChatModel::getBodyInfo(entry.line);
    if (!body)
        return false;
    // Invitations and voice messages have an action, too, but fewer arguments.
    bool isSharedFight = body->hasAction && entry.line.args_size() >= 3, hidesSharedFights = model.getReportFlag();
    return !(isSharedFight && hidesSharedFights);
}

void SimpleChatPanel::checkCacheInfo()
{
    auto lines = app.chatModel->getAllChatMessage();
    std::erase_if(lines, [this](auto& line) { return !isShown(line); });
    auto most = std::max<size_t>(1, static_cast<size_t>(size.h / LINE));
    if (lines.size() > most)
        lines.erase(lines.begin(), lines.end() - static_cast<std::ptrdiff_t>(most));
    fill(std::move(lines));
}

void SimpleChatPanel::clearChat()
{
    container_->removeChildren();
}

void SimpleChatPanel::showBg(std::string_view picture)
{
    bg_->show(picture);
}

/// Replaces all lines. A few lines stand in the middle of the window's height.
void SimpleChatPanel::fill(std::vector<ChatModel::ChannelLine> lines)
{
    clearChat();
    const auto plain = style::LABEL.sized(16).aligned(vz::Align::Left);
    if (lines.empty())
        return invite(plain);
    float y = size.h / 2 + LINE * (static_cast<float>(lines.size()) - 1) / 2;
    for (auto& line : lines) {
        addLine(line, y, plain);
        y -= LINE;
    }
}

void SimpleChatPanel::addLine(const ChatModel::ChannelLine& entry, float y, const vz::TextStyle& style)
{
    constexpr float UNWRAPPED = 0, EMOJI = 22;
    auto body = ChatModel::getBodyInfo(entry.line);
    auto channel = ChatModel::getLangByType(entry.scene);
    auto label =
        kit::label(*container_, {.at = {0, y}, .anchor = {0, .5f}}, channel.text, style.colored(channel.color));
    float x = label->size.w + 8;
    if (auto name = ChatSender::of(entry.line).name; !name.empty())
        x += kit::label(*container_, {.at = {x, y}, .anchor = {0, .5f}}, name + "：", style)->size.w;
    auto words = container_->add({.at = {x, y}, .anchor = {0, .5f}},
                                 chat::richLine(readableNotice(body->text), UNWRAPPED, style, EMOJI));
    if (x + words->size.w > container_->size.w)
        ellipsize(*words, style);
}

/// Shows an invitation to chat while there are no lines.
void SimpleChatPanel::invite(const vz::TextStyle& style)
{
    constexpr float ICON = 34;
    container_->add<vz::Sprite>({.at = {ICON / 2, size.h / 2}}, "ui/func_chat")->size = {ICON, ICON};
    kit::label(*container_, {.at = {ICON + 8, size.h / 2}, .anchor = {0, .5f}}, text(WORD_NOTHING_SAID), style)
        ->opacity = .75f;
}

/// Takes letters off the label's end until it no longer reaches beyond this edge.
static void cutAtEdge(vz::Label& label, float rightEdge)
{
    for (size_t letters = vz::countLetters(label.text()); letters > 0 && label.position.x + label.size.w > rightEdge;)
        label.setText(std::string(vz::cutLetters(label.text(), 0, --letters)));
}

/// Cuts off a text that is too long for its line, and ends it with dots. The text consists of labels and emoji.
void SimpleChatPanel::ellipsize(vz::Node& words, const vz::TextStyle& style)
{
    constexpr float DOTS = 18;
    float rightEdge = container_->size.w - words.position.x - DOTS, end = 0;
    for (auto& part : words.children()) {
        float left = part->position.x - part->anchor.x * part->size.w;
        if (auto label = dynamic_cast<vz::Label*>(part.get())) {
            label->anchor.x = 0; // its left edge stays where it is while the text gets shorter
            label->position.x = left;
            cutAtEdge(*label, rightEdge);
        }
        part->visible = left + part->size.w <= rightEdge;
        if (part->visible)
            end = std::max(end, left + part->size.w);
    }
    kit::label(*container_, {.at = words.position + vz::Vec2{end + 2, 0}, .anchor = {0, .5f}}, "…", style);
}

bool SimpleChatPanel::touched(const vz::Touch& touch)
{
    if (touch.phase == vz::Touch::Ended && touch.isTap())
        app.chatModel->openChatDetailPanel();
    return true;
}
