#pragma once
#include "player.h"
#include "save/save.pb.h"

/// How many unread mails the player has with this text, a row of `mail_info`.
inline int64_t countMails(Player& player, int64_t entry)
{
    return std::ranges::count(player.role().state.get<save::Letters>().unread(), entry, &msg::ClientMail::entry);
}
