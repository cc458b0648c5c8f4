#include "app/manager/constants/items.h"
#include "message/arena.pb.h"
#include "player.h"
#include "save/explore.pb.h"
#include "save/guildwar.pb.h"
#include "save/mine.pb.h"
#include "save/save.pb.h"
#include "save/tournament.pb.h"
#include "server/season.h"
#include "vz/Clock.h"
#include "vz/Date.h"
#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

constexpr int64_t POINTS = 132, MINE = 25, ARENA = 20; // letters

/// What those of a kind say, with the day on which they were written, counted from one.
std::vector<std::string> letters(Player& player, int64_t entry, int64_t since)
{
    std::vector<std::string> found;
    for (auto& letter : player.role().state.get<save::Letters>().unread())
        if (letter.entry() == entry)
            found.push_back(fmt::format("{} {}", letter.body(), vz::daysBetween(since, letter.created())));
    return found;
}

void letPass(Player& player, int days)
{
    for (; days > 0; days--) {
        player.server->setTime(server::dayAfter(player.server->now(), 1) + 9 * 3600);
        player.waits(1);
    }
}

}

/// What a day or a week has brought him waits, by where he stood when it ended, and comes once.
TEST(Days, WhoWasAwayIsPaidByWhereHeStoodThen)
{
    Player player({.level = 60});
    int64_t first = server::mondayOf(player.server->now()) + 7 * 86400; // a Monday, so that five days end no week
    player.server->setTime(first + 9 * 3600);
    player.waits(2);
    player.changes([](server::Player& role) {
        role.state.get<save::Explorer>().mutable_today()->set_points(10'000'000);
        role.state.get<save::Miner>().set_score(10'000'000);
        auto& standing = *role.state.get<msg::ArenaEnterRes>().mutable_player();
        standing.set_rank(15000);
    });
    player.server->refuseLinks(true);
    player.server->cut();
    letPass(player, 1);
    for (auto& other : player.server->residents.all()) { // by now all are better
        other->state.get<save::Explorer>().mutable_today()->set_points(20'000'000);
    }
    letPass(player, 4);
    player.server->refuseLinks(false);
    player.restartsGame().signsIn().waits(2);
    EXPECT_THAT(letters(player, POINTS, first), ElementsAre(testing::StartsWith("1 ")));
    EXPECT_THAT(letters(player, MINE, first), ElementsAre()) << "the week isn't over";
    EXPECT_THAT(letters(player, ARENA, first), ElementsAre("15000 1", "15000 2", "15000 3", "15000 4", "15000 5"));

    letPass(player, 2);
    EXPECT_EQ(letters(player, POINTS, first).size(), 1u);
    EXPECT_THAT(letters(player, MINE, first), ElementsAre(testing::StartsWith("1 ")));
    EXPECT_EQ(letters(player, ARENA, first).size(), 7u);
}

/// The town needs a moment to end a day. Who comes meanwhile keeps the place that he had in it.
TEST(Days, WhoComesBeforeTheLastOneIsNotedIsPaidToo)
{
    Player player({.level = 60});
    int64_t first = server::mondayOf(player.server->now()) + 7 * vz::DAY;
    player.server->setTime(first + 9 * 3600);
    player.waits(2);
    player.changes([](server::Player& role) { role.state.get<save::Miner>().set_score(10'000'000); }).waits(1);
    auto& clock = vz::Clock::get();
    clock.setDeviceTime(clock.deviceTime() + 7 * vz::DAY);
    player.changes([](server::Player& role) { role.add(ITEM_GOLD_ENTRY, 1); });
    player.waitsFor([&] { return player.role().day() == vz::startOfDay(player.server->now()); });
    EXPECT_THAT(letters(player, MINE, first), ElementsAre(testing::StartsWith("1 ")));
}

/// The server's clock was a year ahead for a while.
TEST(Days, NothingWaitsForThoseOfAWrongClock)
{
    Player player({.level = 60});
    auto& server = *player.server;
    int64_t now = server.now(), week = now + 7 * vz::DAY;
    for (int64_t ahead : {400, 0}) {
        vz::Clock::get().setDeviceTime(now + ahead * vz::DAY);
        player.waitsFor([&] { return server.state.look<save::World>().day() == vz::startOfDay(server.now()); });
        player.waits(2);
    }
    EXPECT_LT(server.state.look<save::TournamentClock>().next(), week);
    EXPECT_LT(server.state.look<save::GuildWar>().week(), week);
    EXPECT_LT(server.residents.all()[0]->day(), week);
}
