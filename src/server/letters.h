#pragma once
#include "server/Player.h"

namespace server {

struct Letter
{
    int64_t entry = 0; // template in mail_info
    std::vector<std::string> arguments = {};
    Prizes prizes = {};
    std::string subject = {}; // for the templates that the server words itself; the body is the first argument
    int64_t days = 0;         // 0: a week for words, and for a prize FOR_EARNED
    std::string link = {};
    int64_t written = 0; // server seconds; 0: now

    static constexpr int64_t FOR_WORDS = 7, FOR_EARNED = 90; // days; who stays away longest needs it most
};
/// Puts a letter into the player's mail box. To be called where his state may be changed.
void post(Player& player, const Letter& letter);
/// What he has won with a function and left lying there, if anything.
void sendAfter(Player& player, int64_t function, Prizes prizes);
/// Prizes that were paid for. What the purse can't hold now comes by such a letter.
void giveOrSend(Player& player, int64_t function, const Prizes& prizes);

}
