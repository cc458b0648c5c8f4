#pragma once
#include "server/Player.h"

namespace server {

struct Mail
{
    int64_t entry = 0; // row of `mail_info`
    std::vector<std::string> arguments = {};
    Prizes prizes = {};
    std::string subject = {}; // for rows whose text the server writes itself
    int64_t days = 0;         // how long it is kept; 0: TEXT_MAIL_DAYS, or PRIZE_MAIL_DAYS with prizes
    std::string link = {};
    int64_t written = 0; // server seconds; 0: now

    static constexpr int64_t TEXT_MAIL_DAYS = 7, PRIZE_MAIL_DAYS = 90;
    /// The row for prizes that nobody claimed in time. Its argument names where they were won.
    static constexpr int64_t UNCLAIMED_PRIZES = 80;
};
/// Puts a mail into the player's mail box. Call it only where the player's state may change.
void sendMail(Player& player, const Mail& mail);
/// Sends by mail what the player has won in a function and not claimed, if anything.
void mailUnclaimed(Player& player, int64_t function, Prizes prizes);
/// Gives prizes. What the player can't hold now comes by mail.
void giveOrMail(Player& player, int64_t function, const Prizes& prizes);

}
