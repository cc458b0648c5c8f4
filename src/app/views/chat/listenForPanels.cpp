#include "app/views/chat/listenForPanels.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/screens/battle.h"
#include "app/manager/screens/halvane.h"
#include "app/manager/screens/teams.h"
#include "app/views/chat/ChatPanel.h"
#include "app/views/chat/ChatSettings.h"
#include "app/views/chat/PlayerCardPanel.h"
#include "app/views/friends/FriendsPanel.h"
#include "vz/Stage.h"

namespace chat {

namespace {

constexpr int ABOVE_SCREENS = 1000;

/// A floating button that opens the chat; the player can drag it. The home screen, fights and teams' rooms have a small
/// chat window instead.
class ChatEntrance : public vz::Button
{
public:
    ChatEntrance() : Button({.picture = "ui/round", .size = {64, 64}}) {}
    void build() override
    {
        Button::build();
        face()->add<vz::Sprite>({.at = center()}, "ui/func_chat")->size = {46, 46};
        onClick = [] { app.chatModel->openChatDetailPanel(); };
        showOrHide();
        listen(app.events, CHAT_SUSPEND_SET_CAHNGE_EVENT, &ChatEntrance::showOrHide); // the player's setting
        constexpr double CHECK_INTERVAL = .25; // no event tells when another screen opens
        every(CHECK_INTERVAL, [this] { showOrHide(); });
    }
    bool touched(const vz::Touch& touch) override
    {
        if (touch.phase == vz::Touch::Moved && !touch.isTap()) {
            auto stage = vz::Stage::get().size;
            position.x = std::clamp(touch.at.x, size.w / 2, stage.w - size.w / 2);
            position.y = std::clamp(touch.at.y, size.h / 2, stage.h - size.h / 2);
        }
        return Button::touched(touch);
    }

private:
    /// Hides the button on screens that have a small chat window.
    void showOrHide()
    {
        auto top = app.scene->getTopViewName();
        bool hasRooms = top == TEAM_LEVEL_VIEW.name || top == HALVANE_VIEW.name;
        bool hasItsOwn = top == BATTLE_VIEW.name || (hasRooms && app.chatModel->getTeamRoomStatus());
        bool isWanted = app.chatModel->getSuspendFlag(); // the player's setting: a button hangs over the screens
        visible = isWanted && !app.chatModel->isHomeOnFocuse() && !hasItsOwn;
    }
};

}

void listenForPanels(vz::Node& scene)
{
    // On the layer of the dialogs, so that questions to the player cover them.
    auto layer = [] { return app.scene->getLayerDialog(); };
    // The first two remember their open panel: it then only changes its tab.
    scene.listen(app.events, OPEN_CHAT_DETAIL_PANEL_EVENT, [layer, open = vz::Ref<ChatPanel>()](int tab) mutable {
        if (!open)
            open = layer()->add<ChatPanel>({.anchor = {0, 0}}, tab);
        else if (tab)
            open->choose(tab);
    });
    scene.listen(app.events, OPEN_FRIENDS_VIEW_EVENT,
                 [layer, open = vz::Ref<friends::FriendsPanel>()](const FriendsOpening& opening) mutable {
                     if (open)
                         open->update(opening);
                     else
                         open = layer()->add<friends::FriendsPanel>({.anchor = {0, 0}}, opening);
                 });
    scene.listen(app.events, OPEN_OTHER_PLAYER_BASE_INFO_PANEL,
                 [layer](const PlayerCard& card) { vz::make<PlayerCardPanel>(card)->open(layer()); });
    scene.listen(app.events, OPEN_CHAT_SET_PANEL_EVENT, [layer] { vz::make<ChatSettings>()->open(layer()); });
    scene.listen(app.events, OPEN_CHAT_CHECK_CHANNEL_PANEL, [layer] { vz::make<ChannelChoice>()->open(layer()); });
    scene.listen(app.events, OPEN_CHAT_EXPRESSTION_PANEL_EVENT,
                 [layer](bool isForFriend) { vz::make<EmojiPicker>(isForFriend)->open(layer()); });
}

void addFloatingButton()
{
    auto& layer = *app.scene->getLayerView();
    layer.add<ChatEntrance>({.at = {40, layer.size.h / 2}, .z = ABOVE_SCREENS});
}

}
