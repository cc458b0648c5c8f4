#include "app/config/Configs.h"
#include "app/manager/constants/items.h"
#include "companion.h"
#include "message/arena.pb.h"
#include "save/explore.pb.h"
#include "save/guildwar.pb.h"
#include "save/mine.pb.h"
#include "save/relic.pb.h"
#include "save/save.pb.h"
#include "save/tournament.pb.h"
#include "server/Feature.h"
#include "server/arena.h"
#include "server/season.h"
#include "vz/Clock.h"
#include "vz/Date.h"
#include "vz/Files.h"
#include <filesystem>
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

/// A world whose server is off at times.
class Nights
{
public:
    explicit Nights(int64_t time)
    {
        tableFiles().open(vz::programFolder() + "/data");
        forget();
        comesOn(time);
    }
    ~Nights()
    {
        server.reset();
        forget();
    }
    void comesOn(int64_t time)
    {
        server.reset();
        vz::Clock::get().setDeviceTime(time);
        server = std::make_unique<server::Server>(server::Server::Options{.save = file_, .seed = 7});
    }

    std::unique_ptr<server::Server> server;

private:
    void forget()
    {
        for (auto& file : server::WorldFile::files(file_))
            std::filesystem::remove(file);
    }
    std::string file_ = fmt::format("/dev/shm/nights-{}", getpid());
};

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

/// He is back with the server's first step. Others have robbed him meanwhile: that lies behind him, and gives him back
/// no hour that he has had.
TEST(Days, HoursWithoutAServerCountOnce)
{
    constexpr int64_t MORNING = 1782000000 + 8 * vz::HOUR, PIECE = 23001, HOURS = 3, EACH = 6 * vz::MINUTE;
    Nights nights(MORNING);
    {
        Companion player(*nights.server, "小明", 60);
        nights.server->change(*player.self, [&] {
            player.self->add(PIECE, 9);
            player.self->add(ITEM_ENERGY_ENTRY, -player.self->amount(ITEM_ENERGY_ENTRY));
            return 0;
        });
        player.steps(2);
    }
    nights.comesOn(MORNING + HOURS * vz::HOUR);
    Client player(*nights.server);
    ASSERT_EQ(player.create("小明"), 0);
    auto self = nights.server->playerOf("小明");
    for (int frame = 0; frame < 300; frame++) {
        vz::Clock::get().step(1 / 30.);
        player.steps(1);
    }
    auto isBegun = [](auto& task) { return task.progress() > 0; }; // such as keeping off robbers
    EXPECT_TRUE(std::ranges::any_of(self->state.look<save::Relics>().tasks(), isBegun)) << "nobody has come";
    EXPECT_NEAR(static_cast<double>(self->amount(ITEM_ENERGY_ENTRY)), HOURS * vz::HOUR / EACH, 1);
}

/// The arena pays each night by the place that he had in it, though he was away for several and so was the server.
TEST(Days, OthersTakeNoNightThatHeHadWonBefore)
{
    constexpr int64_t HIGH = 40, AWAY = 4; // a rank without gaps around it; days
    Player player({.level = 20, .prepare = practised});
    player.changes([](server::Player& role) {
        msg::ArenaEnterRes reply;
        server::handlerOf(msg::ArenaEnterReq())->call(role, msg::ArenaEnterReq(), &reply);
        auto place = [](server::Player& who) { return who.state.get<msg::ArenaEnterRes>().mutable_player(); };
        auto other = role.server.player(server::standsAt(role.server, HIGH));
        server::setStanding(role.server, HIGH, role.info().id());
        server::setStanding(role.server, place(role)->rank(), other->info().id());
        place(*other)->set_rank(place(role)->rank());
        place(role)->set_rank(HIGH);
    });
    int64_t today = player.server->now();
    player.server->setTime(server::dayAfter(today, AWAY) + 20 * vz::HOUR);
    player.waits(2);
    EXPECT_GT(player.role().state.get<msg::ArenaEnterRes>().player().rank(), HIGH) << "nobody has come";
    auto nights = letters(player, ARENA, today);
    ASSERT_EQ(nights.size(), AWAY);
    EXPECT_EQ(nights.front(), "40 1");
}
