#include "app/config/texts.h"
#include "app/manager/constants/notices.h"
#include "app/models/RoleBase.h"
#include "app/models/chat/ChatUI.h"
#include "app/models/chat/TalkService.h"
#include "app/models/chat/lines.h"
#include "app/models/older/OldChatModel.h"
#include "app/views/chat/TalkList.h"
#include "app/views/common/LayerDialog.h"
#include "app/views/older/OlderScreen.h"
#include "vz/TabGroup.h"

// Screens for the chat's older models, opened with the developers' tools.

namespace chat {

/// Three groups of a chat service; here their lines go through the game's own chat.
class OldChatPanel : public LayerDialog
{
public:
    OldChatPanel() : LayerDialog("", {620, 560}) {}
    void build() override;

private:
    using Message = vz::InstantMessages::Message;
    void show();
    void requestStrangers(const std::string& gtype);
    msg::ClientTalkMessage lineOf(const Message& message) const;

    OldChatModel model_{std::make_unique<TalkService>()};
    vz::TabGroup<std::string>* tabs_ = nullptr;
    TalkList* list_ = nullptr;
};

void OldChatPanel::build()
{
    LayerDialog::build();
    tabs_ = bg->add<vz::TabGroup<std::string>>(
        {.at = {40, bg->size.h - 84}, .z = 2}, vz::TabGroup<std::string>::Options{.gap = 6},
        [](const std::string& gtype, int) { return kit::topTab(OldChatModel::getLangByType(gtype)); });
    tabs_->onLook = kit::styleTab;
    tabs_->onChange = [this](const std::string&) { show(); };
    list_ = bg->add<TalkList>({.at = {34, 100}, .anchor = {0, 0}}, vz::Size{552, 372});
    constexpr int64_t NOBODY = 0; // it isn't a private talk
    bg->add<TalkInput>({.at = {34, 26}, .anchor = {0, 0}}, 552.f, NOBODY,
                       [this](const std::string& words) { model_.sendPublickMessage(tabs_->value(), "txt", words); });
    tabs_->fill({scene::WORLD, scene::GUILD, scene::SYSTEM});
    // A group's earlier lines have been loaded, or somebody has written a new one.
    for (auto event :
         {OldChatModel::CHAT_PUBLICK_PULL_MESSAGE_SUCCES_EVENT, OldChatModel::CHAT_PUBLICK_HAVE_NEW_MESSAGE_EVENT})
        listen(model_.events, event, [this](const std::string& gtype) {
            requestStrangers(gtype);
            show();
        });
    listen(model_.events, OldChatModel::CHAT_GET_PLAYER_BASE_INFO_EVENT, &OldChatPanel::show);
}

/// Asks the server for the names and avatars of those in the group whom the client doesn't know yet.
void OldChatPanel::requestStrangers(const std::string& gtype)
{
    std::vector<msg::TalkPlayer> strangers;
    for (auto& message : model_.getMessageByType(gtype)) {
        msg::TalkPlayer who;
        who.set_owner(message.rid);
        who.set_district(app.role().getDistrict());
        if (message.rid && !OldChatModel::getPlayerInfo(who.owner(), who.district()))
            strangers.push_back(who);
    }
    if (!strangers.empty())
        model_.getPlayerInfoByAry(strangers);
}

void OldChatPanel::show()
{
    ChatModel::Lines lines;
    for (auto& message : model_.getMessageByType(tabs_->value()))
        lines.push_back(lineOf(message));
    constexpr const char* NO_HINT = ""; // nothing is written into an empty list
    list_->show(lines, NO_HINT);
}

/// Tells the chat who has written a line, if the client knows this player.
static void setSender(msg::ClientTalkMessage& line, int64_t player)
{
    auto known = OldChatModel::getPlayerInfo(player, app.role().getDistrict());
    if (!known)
        return;
    line.mutable_sender()->set_id(player);
    line.mutable_sender()->add_args(known->name());
    for (int64_t fact : {known->avatar(), known->frame(), known->level(), known->vip(), known->district()})
        line.mutable_sender()->add_args(std::to_string(fact));
}

/// Converts a line of the chat service for the game's own chat. Of the lines with a button, only invitations to a guild
/// keep it; the others become plain text.
msg::ClientTalkMessage OldChatPanel::lineOf(const Message& message) const
{
    msg::ClientTalkMessage line;
    line.set_created(message.created);
    line.set_message_entry(message.rid ? NOTICE_ENTRY_TEXT : NOTICE_ENTRY_SYSTEM);
    auto said = OldChatModel::getRichDataByStr(message.content);
    bool hasButton = said.action.has_value();
    bool isInvitation = hasButton && said.action->typeNum == std::to_string(JOIN_GUILD_TYPE);
    if (isInvitation) {
        constexpr size_t GUILD_NAME = 1;
        auto words = vz::readJson(said.action->richInfo);
        line.set_message_entry(NOTICE_ENTRY_GUILD_INVITE);
        line.add_args(words.size() > GUILD_NAME ? vz::textIn(words[GUILD_NAME], "Text") : "");
        line.add_args(said.action->data);
    } else if (hasButton) {
        std::string words;
        for (auto& part : vz::readJson(said.action->richInfo))
            words += vz::textIn(part, "Text");
        line.add_args(words);
    } else {
        line.add_args(message.content);
    }
    setSender(line, message.rid);
    return line;
}

static const OlderScreen olderChat{"聊天服務", [] { vz::make<OldChatPanel>()->open(); }};
/// The chat service's own views don't exist on this platform: a message says so.
static const OlderScreen publicView{"聊天畫面", [] { ChatUI().chatView(ChatUI::Action::Open); }};
static const OlderScreen privateView{"私訊畫面", [] { ChatUI().systemView(ChatUI::Action::Open); }};

}
