#pragma once
#include "player.h"
#include "save/save.pb.h"

/// Templates of the mails that bring prizes. data/lists/mail.txt has their texts.
enum MailTemplate : int64_t {
    ARENA_RANK_MAIL = 20,
    LADDER_SEASON_MAIL = 22,
    CARNIVAL_MAIL = 24,
    MINE_RANK_MAIL = 25,
    LADDER_DAY_MAIL = 32,
    GUILD_WAR_MAIL = 33,
    GUILD_SALE_MAIL = 34,
    UNCLAIMED_PRIZES_MAIL = 80, // names the function that they are from
    FESTIVAL_END_MAIL = 81,     // unclaimed prizes, too
    EXPLORE_RANK_MAIL = 132,
};

/// How many unread mails the player has from this template.
inline int64_t countMails(Player& player, int64_t entry)
{
    return std::ranges::count(player.role().state.get<save::Letters>().unread(), entry, &msg::ClientMail::entry);
}
