/*
 * Keeps a list of mail and period pairs in the player's state, and refuses a pair that is already
 * in it.
 */
#include "server/paid.h"
#include "save/paid.pb.h"
#include "server/keepNewest.h"

namespace server {

bool markPaid(Player& player, int64_t mail, int64_t period)
{
    constexpr int MAXIMUM = 1000; // enough for the hundred days for which rankings are kept
    auto isSame = [&](auto& one) { return one.letter() == mail && one.period() == period; };
    if (std::ranges::any_of(player.state.get<save::Paid>().all(), isSame))
        return false;
    // Reached only for a new pair: a repeated call adds nothing.
    auto& all = *player.state.change<save::Paid>().mutable_all();
    auto& one = *all.Add();
    one.set_letter(mail);
    one.set_period(period);
    keepNewest(all, MAXIMUM);
    return true;
}

}
