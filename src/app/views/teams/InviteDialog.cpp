#include "app/views/teams/InviteDialog.h"
#include "app/config/texts.h"
#include "app/manager/constants/notices.h"
#include "app/manager/events/chat.h"
#include "app/models/RoleBase.h"
#include "app/models/chat/ChatModel.h"
#include "app/views/teams/texts.h"
#include "table/stages.pb.h"

namespace teams {

InviteDialog::InviteDialog(const msg::TeamRoomInfo& room)
    : LayerDialog(text(TEXT_INVITE), {420, 280}), stage_(room.stage_entry()), room_(room.room_id())
{}

void InviteDialog::build()
{
    LayerDialog::build();
    kit::button(
        *bg, {.at = {bg->size.w / 2, 168}}, text(TEXT_ASK_WORLD), kit::ButtonKind::Blue,
        [this] { invite(scene::WORLD); }, 270);
    auto guild = kit::button(
        *bg, {.at = {bg->size.w / 2, 84}}, text(TEXT_ASK_GUILD), kit::ButtonKind::Blue,
        [this] { invite(scene::GUILD); }, 270);
    guild->setEnabled(app.role().isInGuild());
}

void InviteDialog::invite(const std::string& channel)
{
    app.chatModel->sendeMessage(channel, NOTICE_ENTRY_TEAM_INVITE, {std::to_string(stage_), std::to_string(room_)},
                                {.toast = text(TEXT_INVITED)});
    close();
}

}
