#pragma once
#include "app/models/teams/TeamLevelModel.h"
#include "app/views/common/LayerDialog.h"

namespace teams {

/// Posts an invitation to the room in the chat.
class InviteDialog : public LayerDialog
{
public:
    explicit InviteDialog(const msg::TeamRoomInfo& room);
    void build() override;

private:
    void invite(const std::string& channel);

    int64_t stage_, room_;
};

}
