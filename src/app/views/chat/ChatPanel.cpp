/*
 * Builds the chat window, slides it in from the left edge, and keeps its lines, input and tab dots
 * in step with the chat model. The open channel is held in the model, not here: `choose` writes it
 * and `scene()` reads it back, so the list, the pull and the sending of words agree on one
 * channel. Events from the model then lead either to a redraw of the list or to a dot on a closed
 * tab. `build` has to make the talk area and the tabs before the first `choose`, which changes
 * both.
 */
#include "app/views/chat/ChatPanel.h"
#include "app/config/texts.h"
#include "app/manager/backkey.h"
#include "app/manager/constants/notices.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/constants/words.h"
#include "app/models/RoleBase.h"
#include "app/models/chat/ChatSender.h"
#include "app/models/friends/FriendsModel.h"
#include "app/models/getOrMake.h"
#include "app/views/common/MaskLayer.h"
#include "app/views/common/closeWhenGoingHome.h"
#include "vz/Stage.h"

namespace chat {

using vz::Size;

namespace {

enum Text : int64_t { TEXT_NO_GUILD = 91200014, TEXT_NO_TEAM = 91200015 };

constexpr Size WINDOW{610, 634}, TALK{558, 518};
// Width of the strip for the tabs, left of the frame. The whole window is therefore 150 + 610 =
// 760 wide.
constexpr float LEFT = 150;
constexpr float SLIDE = .2f;

/// The channel of a tab, as the server names it.
const char* sceneOf(int tab)
{
    // `Private` has no channel here and would fall through to the world's, so callers must handle
    // that tab first.
    switch (tab) {
    case ChatPanel::System:
        return scene::SYSTEM;
    case ChatPanel::Guild:
        return scene::GUILD;
    case ChatPanel::Team:
        return scene::TEAM;
    default:
        return scene::WORLD;
    }
}

int tabOf(const std::string& scene)
{
    for (int tab : {ChatPanel::System, ChatPanel::Guild, ChatPanel::Team})
        if (scene == sceneOf(tab))
            return tab;
    // The world's channel and any name that isn't listed above end here.
    return ChatPanel::World;
}

/// Whether the player can write in a channel. Nobody can in that of the system.
bool mayTalkIn(int tab)
{
    switch (tab) {
    case ChatPanel::World:
        return true;
    case ChatPanel::Guild:
        return app.role().isInGuild();
    case ChatPanel::Team:
        return app.chatModel->getTeamRoomStatus();
    default:
        return false;
    }
}

/// The lines of a channel, without blocked players; in the world's, also without those below the level that the player
/// has set.
ChatModel::Lines linesOf(const std::string& scene)
{
    // `auto` makes a copy, so the filters below leave the model's own lines alone.
    auto lines = app.chatModel->getChatMessageByType(scene);
    if (app.chatModel->getLimitLevelFlag() && scene == scene::WORLD)
        std::erase_if(lines, [](auto& line) {
            auto speaker = ChatSender::of(line);
            // Lines of the server (id 0) and the player's own stay whatever their level. With a
            // limit of 30, another player's line is dropped at level 29 and kept at 30.
            bool isServer = speaker.id == 0, isMe = speaker.id == app.role().getRoleId();
            return !isServer && !isMe && speaker.level < app.chatModel->getLimitLevelNum();
        });
    std::erase_if(lines, [](auto& line) { return FriendsModel::checkInBackList(ChatSender::of(line).id); });
    return lines;
}

}

/// Without a tab, the one that was open last.
ChatPanel::ChatPanel(int tab) : Node(vz::Stage::get().size), first_(tab ? tab : tabOf(app.chatModel->getCurType())) {}

void ChatPanel::addTalk(Node& frame)
{
    field_ = kit::field(frame, {.at = {WINDOW.w / 2, WINDOW.h - 26}}, TALK);
    // Anchored at its top edge, so that when `choose` makes the field higher, it grows downwards
    // over the place of the input.
    field_->anchor = {.5f, 1};
    list_ = frame.add<TalkList>({.at = {WINDOW.w / 2, WINDOW.h - 285}, .anchor = {.5f, .5f}}, Size{552, 508});
    constexpr int64_t NOBODY = 0; // it isn't a private talk
    // The channel is read when the words are sent, so one input serves all tabs that have it.
    input_ = frame.add<TalkInput>({.at = {28, 12}, .anchor = {0, 0}}, 556, NOBODY, [this](const std::string& words) {
        app.chatModel->sendeMessage(scene(), NOTICE_ENTRY_TEXT, {words});
    });
}

void ChatPanel::build()
{
    add<MaskLayer>({.at = center(), .z = -1}, vz::Color(0x14103a, 170))->onClick = [this](vz::Vec2 at) {
        if (!window_->covers(at))
            close();
    };
    window_ = add<Node>({.at = {0, (size.h - WINDOW.h) / 2}, .anchor = {0, 0}}, Size{LEFT + WINDOW.w, WINDOW.h});
    auto frame = kit::panel(*window_, {.at = {LEFT + WINDOW.w / 2, WINDOW.h / 2}}, WINDOW);
    addTalk(*frame);
    auto cross = frame->add<vz::Button>({.at = {WINDOW.w - 8, WINDOW.h - 26}, .z = 6},
                                        vz::Button::Options{.picture = "ui/close", .sound = UI_EFFECT_MUSIC::CLOSE});
    cross->onClick = [this] { close(); };
    onBackKey(*cross, [this] { close(); });

    showTabs();
    showCorner();
    listenToTalks();
    listen(app.events, CLOSE_CHAT_DETAIL_PANEL_EVENT, &ChatPanel::close);
    closeWhenGoingHome(*this);
    // Needs the field, input, list, tabs and dots made above.
    choose(first_);
    // Starts just outside the left edge, at x = -760, and slides to 0.
    window_->position.x = -LEFT - WINDOW.w;
    window_->run(vz::moveTo({0, window_->position.y}, SLIDE, vz::Ease::SineOut));
}

void ChatPanel::showTabs()
{
    float y = WINDOW.h - 100;
    for (auto tab : {World, Guild, Team, Private, System}) {
        // The private tab takes its title from the texts, because `sceneOf` would give it the
        // world's name.
        auto title = tab == Private ? text(WORD_PRIVATE_TALK) : ChatModel::getLangByType(sceneOf(tab)).text;
        auto button = window_->add({.at = {4 + 72, y}, .z = -1}, kit::sideTab(title, 158));
        button->onClick = [this, tab] { choose(tab); };
        dots_[tab] = kit::dot(*button);
        dots_[tab]->visible = false;
        tabs_[tab] = button;
        y -= 80;
    }
    // Only this dot can be lit from the start; the others wait for new lines.
    dots_[Private]->visible = app.role().redDot("private_talk") > 0;
}

/// The buttons for settings and for the channels to show, below the tabs.
void ChatPanel::showCorner()
{
    auto corner = kit::field(*window_, {.at = {76, 60}, .z = -1}, {148, 76});
    corner->opacity = .9f;
    float x = 44;
    for (auto [picture, open] : {std::pair("ui/func_settings", &ChatModel::openChatSetPanel),
                                 std::pair("ui/func_chat", &ChatModel::openCheckChannelPanel)}) {
        auto button =
            window_->add<vz::Button>({.at = {x, 60}}, vz::Button::Options{.picture = "ui/round", .size = {58, 58}});
        button->face()->add<vz::Sprite>({.at = button->center()}, picture)->size = {42, 42};
        button->onClick = [open] { std::invoke(open, *app.chatModel); };
        x += 66;
    }
}

void ChatPanel::listenToTalks()
{
    listen(app.events, CHAT_PUBLICK_HAVE_NEW_MESSAGE_EVENT,
           [this](const msg::TalkNotify& notice) { update(notice.scene(), notice.messages_size()); });
    // An answer for a channel that is no longer open needs no redraw: `choose` shows its lines
    // when the player returns to it.
    listen(app.events, CHAT_PUBLICK_PULL_MESSAGE_SUCCES_EVENT, [this](const TalkFetched& fetched) {
        if (fetched.talkType == scene())
            showTalk();
    });
    // With 0 new lines, an open team channel is redrawn, but a closed one gets no dot.
    listen(app.events, CHAT_CLEAR_TEAM_TEXT_EVENT, [this] { update(scene::TEAM, 0); });
    listen(app.events, CHAT_FILTER_CHANGED, &ChatPanel::showTalk);
    listen(app.events, CHAT_PRIVATE_HAVE_NEW_MESSAGE_EVENT, [this](const TalkLines& lines) {
        auto isFromOther = [](auto& line) { return line.sender().id() != app.role().getRoleId(); };
        // The player's own lines don't light the dot, and `|=` keeps one that is already lit.
        dots_[Private]->visible |= std::ranges::any_of(lines, isFromOther);
    });
}

void ChatPanel::choose(int tab)
{
    if (tab == Private) { // private talks are a tab of the friends panel, which opens with the reply
        // Returns before `setCurType`, so the model keeps the last real channel for the next
        // opening.
        getOrMake(app.friendsModel).requestMainData(FriendsModel::Talk);
        return close();
    }
    // Must come first, since `scene()` below reads this value.
    app.chatModel->setCurType(sceneOf(tab));
    for (auto& [place, button] : tabs_)
        kit::styleTab(*button, place == tab);
    dots_[tab]->visible = false;
    bool mayTalk = mayTalkIn(tab);
    input_->visible = mayTalk;
    field_->size.h = TALK.h + (mayTalk ? 0 : TalkInput::HEIGHT - 10);
    bool hasHistory = app.chatModel->getPullFlagByType(scene());
    // Lines are pulled only while the model's flag for the channel is unset, and not for a guild
    // or team that the player isn't in. `showTalk` shows what is there already; the event for the
    // fetched lines draws the list again.
    if ((mayTalk || tab == System) && !hasHistory)
        app.chatModel->pullMessageByType(scene());
    showTalk();
}

void ChatPanel::showTalk()
{
    int64_t empty = WORD_NOTHING_SAID;
    if (scene() == scene::GUILD && !app.role().isInGuild())
        empty = TEXT_NO_GUILD;
    if (scene() == scene::TEAM && !app.chatModel->getTeamRoomStatus())
        empty = TEXT_NO_TEAM;
    list_->show(linesOf(scene()), text(empty));
}

/// Shows new lines if their channel is open; otherwise its tab gets a dot.
void ChatPanel::update(const std::string& scene, int added)
{
    // The parameter hides the method of the same name, hence `this->`.
    if (scene == this->scene())
        list_->update(linesOf(scene), added);
    else if (added)
        dots_[tabOf(scene)]->visible = true;
}

void ChatPanel::close()
{
    // The cross, the back key, a tap outside and an event can all call this during the slide. Only
    // the first call starts it, and the panel is removed when it ends.
    if (std::exchange(isClosing_, true))
        return;
    window_->run(seq(vz::moveTo({-LEFT - WINDOW.w, window_->position.y}, SLIDE, vz::Ease::SineIn),
                     vz::call([this] { remove(); })));
}

}
