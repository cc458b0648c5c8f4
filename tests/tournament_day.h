#pragma once
#include "advance_time.h"
#include "app/rules/tournament.h"

/// The player comes at that time of the next day on which there is a tournament, or of the one that is on.
inline Player& advanceTo(Player& player, tournament::Time time)
{
    constexpr int64_t SOON_AFTER = 2; // seconds
    auto& server = *player.server;
    int64_t day = tournament::nextTournamentDay(server.opened(), server.now());
    if (time == tournament::SIGN_UP_OPENS && server.now() >= tournament::timeOf(day, tournament::SIGN_UP_OPENS))
        day = tournament::nextTournamentDay(server.opened(), day + 36 * 3600); // from the next noon on
    bool isNewDay = day > server.now();
    server.setTime(tournament::timeOf(day, time) + SOON_AFTER);
    vz::Clock::get().setServerTime(server.now());
    if (isNewDay) // the client asks for everything anew, and says so
        player.waitsFor([&] { return player.sees("新的一天"); }).taps("確定");
    return player.waits(2);
}
