#include "server/days.h"
#include "app/config/Configs.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/tasks.h"
#include "app/manager/screens/championship.h"
#include "app/rules/protocol.h"
#include "arena_ranks.h"
#include "letters.h"
#include "message/escort.pb.h"
#include "message/festival.pb.h"
#include "message/guild.pb.h"
#include "message/guildwar.pb.h"
#include "message/recruit.pb.h"
#include "message_types.h"
#include "other_player.h"
#include "save/championship.pb.h"
#include "save/expedition.pb.h"
#include "save/explore.pb.h"
#include "save/festival.pb.h"
#include "save/guildwar.pb.h"
#include "save/halvane.pb.h"
#include "save/mine.pb.h"
#include "save/relic.pb.h"
#include "save/tournament.pb.h"
#include "server/Feature.h"
#include "server/calendar.h"
#include "server/operators.h"
#include "server/tasks.h"
#include "time_zone.h"
#include "vz/Clock.h"
#include "vz/Date.h"
#include "vz/Files.h"
#include "vz/calendar.h"
#include <filesystem>
#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

constexpr int64_t JUNE_18 = 1781740800, JUNE_21 = 1782000000; // 2026, a Thursday and a Sunday: midnight UTC

/// The texts of the player's mails from one template, each with its day after `since`.
std::vector<std::string> mails(server::Player& role, int64_t entry, int64_t since)
{
    std::vector<std::string> found;
    for (auto& mail : role.state.get<save::Letters>().unread())
        if (mail.entry() == entry)
            found.push_back(fmt::format("{} {}", mail.body(), vz::daysBetween(since, mail.created())));
    return found;
}

/// Finds the fields of a message, also of nested ones, whose numbers lie between these two.
void findTimes(const google::protobuf::Message& message, int64_t from, int64_t to, std::vector<std::string>& found)
{
    auto& fields = *message.GetReflection();
    std::vector<const google::protobuf::FieldDescriptor*> set;
    fields.ListFields(message, &set);
    for (auto field : set) {
        bool isNumber = field->cpp_type() == field->CPPTYPE_INT64,
             isMessage = field->cpp_type() == field->CPPTYPE_MESSAGE;
        for (int i = 0; isMessage && field->is_repeated() && i < fields.FieldSize(message, field); i++)
            findTimes(fields.GetRepeatedMessage(message, field, i), from, to, found);
        if (isMessage && !field->is_repeated())
            findTimes(fields.GetMessage(message, field), from, to, found);
        int64_t value = isNumber && !field->is_repeated() ? fields.GetInt64(message, field) : 0;
        if (from < value && value < to)
            found.push_back(field->full_name());
    }
}

/// A world whose server can be off for some time.
class TestWorld
{
public:
    explicit TestWorld(int64_t time)
    {
        tableFiles().open(vz::programFolder() + "/data");
        deleteFiles();
        startServer(time);
    }
    ~TestWorld()
    {
        server.reset();
        deleteFiles();
    }
    void startServer(int64_t time)
    {
        server.reset();
        vz::Clock::get().setDeviceTime(time);
        server = std::make_unique<server::Server>(server::Server::Options{.save = file_, .seed = 7});
    }
    /// Sets the machine's clock while a player is connected.
    void setClock(int64_t time, Client& player, int frames = 300)
    {
        vz::Clock::get().setDeviceTime(time);
        for (; frames > 0; frames--) {
            vz::Clock::get().step(1 / 30.);
            player.step(1);
        }
    }

    std::unique_ptr<server::Server> server;

private:
    void deleteFiles()
    {
        for (auto& file : server::WorldFile::files(file_))
            std::filesystem::remove(file);
    }
    std::string file_ = fmt::format("/dev/shm/nights-{}", getpid());
};

void skipDays(Player& player, int days)
{
    for (; days > 0; days--) {
        player.server->setTime(server::dayAfter(player.server->now(), 1) + 9 * vz::HOUR);
        player.waits(1);
    }
}

}

/// A player who was away gets the prizes for his ranks at the end of each day or week, once.
TEST(Days, PayTheRanksOfDaysAway)
{
    Player player({.level = 60});
    // A Monday, so that the week doesn't end within five days.
    int64_t first = server::mondayOf(player.server->now()) + 7 * vz::DAY;
    player.server->setTime(first + 9 * vz::HOUR);
    player.waits(2);
    player.changes([](server::Player& role) {
        role.state.change<save::Explorer>().mutable_today()->set_points(10'000'000);
        role.state.change<save::Miner>().set_score(10'000'000);
        auto& arena = *role.state.change<msg::ArenaEnterRes>().mutable_player();
        arena.set_rank(15000);
    });
    player.server->refuseConnections(true);
    player.server->cut();
    skipDays(player, 1);
    for (auto& other : player.server->bots.all()) { // all others are better by now
        other->state.change<save::Explorer>().mutable_today()->set_points(20'000'000);
    }
    skipDays(player, 4);
    player.server->refuseConnections(false);
    player.restartsGame().signsIn().waits(2);
    EXPECT_THAT(mails(player.role(), EXPLORE_RANK_MAIL, first), ElementsAre(testing::StartsWith("1 ")));
    EXPECT_THAT(mails(player.role(), MINE_RANK_MAIL, first), ElementsAre()) << "the week isn't over yet";
    EXPECT_THAT(mails(player.role(), ARENA_RANK_MAIL, first),
                ElementsAre("15000 1", "15000 2", "15000 3", "15000 4", "15000 5"));

    skipDays(player, 2);
    EXPECT_EQ(mails(player.role(), EXPLORE_RANK_MAIL, first).size(), 1u);
    EXPECT_THAT(mails(player.role(), MINE_RANK_MAIL, first), ElementsAre(testing::StartsWith("1 ")));
    EXPECT_EQ(mails(player.role(), ARENA_RANK_MAIL, first).size(), 7u);
    player.server->setTime(server::dayAfter(player.server->now(), 30)); // nobody attacks him for a month
    player.waits(2);
    EXPECT_EQ(mails(player.role(), ARENA_RANK_MAIL, first).size(), 37u);
}

/// The server needs some steps to end a day. A player who signs in meanwhile must keep his rank of that day.
TEST(Days, PayAPlayerWhoSignsInWhileADayEnds)
{
    Player player({.level = 60});
    int64_t first = server::mondayOf(player.server->now()) + 7 * vz::DAY;
    player.server->setTime(first + 9 * vz::HOUR);
    player.waits(2);
    player.changes([](server::Player& role) { role.state.change<save::Miner>().set_score(10'000'000); }).waits(1);
    auto& clock = vz::Clock::get();
    clock.setDeviceTime(clock.deviceTime() + 7 * vz::DAY);
    player.changes([](server::Player& role) { role.add(ITEM_GOLD_ENTRY, 1); });
    player.waitsFor([&] { return player.role().day() == vz::startOfDay(player.server->now()); });
    EXPECT_THAT(mails(player.role(), MINE_RANK_MAIL, first), ElementsAre(testing::StartsWith("1 ")));
}

/// Waiting times that begin while the clock is a year ahead must not end a year late once it is right.
TEST(Days, ShortenWaitingTimesOfAWrongClock)
{
    Player player({.level = 62});
    int64_t now = player.server->now(), month = now + 32 * vz::DAY;
    auto setClock = [&](int64_t time) {
        vz::Clock::get().setDeviceTime(time);
        player.waitsFor([&] { return player.role().day() == vz::startOfDay(player.server->now()); }).waits(15);
    };
    setClock(now + 400 * vz::DAY);
    player.changes([](server::Player& role) {
        role.state.change<msg::QueryGachaRes>().add_gacha_info()->set_free_cd_time(role.server.now() + vz::HOUR);
        (*role.state.change<save::Expeditions>().mutable_runs())[1].set_began(role.server.now());
        role.state.change<save::GuildLife>().set_quit_time(role.server.now());
        role.state.change<msg::TransportEnterRes>().set_arrive_time(role.server.now() + vz::HOUR);
        role.state.change<save::HalvaneFighter>().mutable_invited()->insert({7, role.server.now()});
        role.pay({{ITEM_ENERGY_ENTRY, 10}});
    });
    setClock(now);
    player.server->cut();
    player.waits(3);
    server::State::Messages all;
    player.role().state.write(&all);
    std::vector<std::string> found;
    for (auto& kept : all)
        findTimes(*parse(kept), month, month + 400 * vz::DAY, found);
    EXPECT_THAT(found, testing::UnorderedElementsAre("save.CardFlip.since", "save.Festivals.Part.login"))
        << "these aren't waiting times";
}

/// The server's clock was a year ahead for some time.
TEST(Days, ContinueAfterAClockInTheFuture)
{
    Player player({.level = 60});
    auto& server = *player.server;
    int64_t now = server.now(), week = now + 7 * vz::DAY;
    for (int64_t ahead : {400, 0}) {
        vz::Clock::get().setDeviceTime(now + ahead * vz::DAY);
        player.waitsFor([&] { return server.state.get<save::World>().day() == vz::startOfDay(server.now()); });
        player.waits(2);
    }
    EXPECT_LT(server.state.get<save::TournamentClock>().next(), week);
    EXPECT_LT(server.state.get<save::GuildWar>().week(), week);
    EXPECT_LT(server.bots.all()[0]->day(), week);
}

/// The server moves to another time zone. Days must keep beginning at the old midnight.
TEST(Days, KeepTheirMidnightInAnotherTimeZone)
{
    LocalTimeZone zone("Asia/Taipei");
    Player player({.level = 62, .world = {.seed = 7}});
    int64_t wednesday = server::mondayOf(player.server->now()) + 2 * vz::DAY;
    player.server->setTime(wednesday + vz::DAY + 9 * vz::HOUR);
    player.waits(15).opens(TOP_FIGHT_VIEW).waits(1);
    auto championship = [&] { return player.role().state.get<save::Championship>(); };
    int64_t today = player.role().day(), season = championship().season();
    player.changes([](server::Player& role) { role.state.change<save::Championship>().set_bought(1); });
    for (auto elsewhere : {"America/Los_Angeles", "Pacific/Auckland"}) {
        ASSERT_TRUE(vz::setTimeZone(elsewhere));
        player.restartsServer(5).waits(20);
        EXPECT_EQ(player.role().day(), today) << elsewhere;
        EXPECT_EQ(championship().season(), season) << elsewhere;
        EXPECT_EQ(championship().bought(), 1) << elsewhere;
    }
}

/// The player signs in right after the server's start. Robberies by bots during the downtime must not restore his
/// energy twice.
TEST(Days, RestoreEnergyForDowntimeOnce)
{
    constexpr int64_t MORNING = JUNE_21 + 8 * vz::HOUR, HOURS = 3;
    constexpr int64_t TIME_FOR_ONE = 6 * vz::MINUTE; // energy
    constexpr int64_t PIECE = 23001;                 // of a relic, which attracts robbers
    TestWorld world(MORNING);
    {
        OtherPlayer player(*world.server, "小明", 60);
        world.server->change(*player.self, [&] {
            player.self->add(PIECE, 9);
            player.self->add(ITEM_ENERGY_ENTRY, -player.self->amount(ITEM_ENERGY_ENTRY));
            return 0;
        });
        player.step(2);
    }
    world.startServer(MORNING + HOURS * vz::HOUR);
    Client player(*world.server);
    ASSERT_EQ(player.create("小明"), 0);
    auto self = world.server->playerOf("小明");
    for (int frame = 0; frame < 300; frame++) {
        vz::Clock::get().step(1 / 30.);
        player.step(1);
    }
    auto isBegun = [](auto& task) { return task.progress() > 0; }; // such as the task to win against robbers
    EXPECT_TRUE(std::ranges::any_of(self->state.get<save::Relics>().tasks(), isBegun)) << "no bot has attacked";
    EXPECT_NEAR(static_cast<double>(self->amount(ITEM_ENERGY_ENTRY)), HOURS * vz::HOUR / TIME_FOR_ONE, 1);
}

/// The machine starts with its clock in 1970 or a day behind, and somebody plays. Prizes earned before are still paid,
/// and only once.
TEST(Days, PayPrizesDespiteAClockInThePast)
{
    constexpr int64_t SUNDAY = JUNE_21 + 8 * vz::HOUR;
    for (int64_t wrong : {3 * vz::HOUR, SUNDAY - vz::DAY}) {
        SCOPED_TRACE(wrong);
        TestWorld world(SUNDAY);
        {
            OtherPlayer player(*world.server, "小明", 60);
            world.server->change(*player.self, [&] {
                player.self->state.change<save::Explorer>().mutable_today()->set_points(10'000'000);
                player.self->state.change<save::Miner>().set_score(10'000'000);
                return 0;
            });
            player.step(2);
        }
        auto signInAt = [&](int64_t time) {
            world.startServer(time);
            Client player(*world.server);
            EXPECT_EQ(player.create("小明"), 0);
            player.step(100);
        };
        signInAt(wrong);
        world.startServer(SUNDAY + vz::HOUR);
        for (int i = 0; i < 100; i++)
            world.server->step();
        signInAt(SUNDAY + vz::DAY);
        for (int64_t mail : {EXPLORE_RANK_MAIL, MINE_RANK_MAIL})
            EXPECT_THAT(mails(*world.server->playerOf("小明"), mail, SUNDAY), ElementsAre(testing::StartsWith("1 ")))
                << mail;
    }
}

/// While the clock is ten days ahead, a festival ends and a guild war is decided. Once it is right again both go on,
/// but must not pay again.
TEST(Days, PayOnceWhatAWrongClockHasEnded)
{
    constexpr int64_t TUESDAY = JUNE_21 + 2 * vz::DAY + 10 * vz::HOUR;
    TestWorld world(TUESDAY);
    auto& server = *world.server;
    OtherPlayer player(server, "小明", 60);
    server::calendarOf(server);
    server::loadActivities(server, "1\t點燈\t6.4\ttasks\tfestival\tall\t-\t燈\t燈\n\tSTAGE 2\t1\t3鑽石×7\n");
    player.ask<msg::AutoJoinGuildRes>(msg::AutoJoinGuildReq());
    for (int64_t days : {10, 0, 9}) {
        player.ask<msg::GvgJoinRes>(msg::GvgJoinReq());
        server.change(*player.self, [&] { return server::count(*player.self, TASK_STAGE, 2), 0; });
        world.setClock(TUESDAY + days * vz::DAY, player);
        EXPECT_EQ(mails(*player.self, FESTIVAL_END_MAIL, TUESDAY).size(), 1u) << days;
        EXPECT_EQ(mails(*player.self, GUILD_WAR_MAIL, TUESDAY).size(), 1u) << days;
    }
}

/// Around New Year the clock is a week ahead for some time: one festival ends early, and the next one starts.
TEST(Days, PayAFestivalOnceThatAWrongClockHasStarted)
{
    constexpr int64_t DECEMBER = 1798538400; // the 29th
    TestWorld world(DECEMBER);
    server::calendarOf(*world.server);
    server::loadActivities(*world.server, "1\t歲末\t12.4\ttasks\tfestival\tall\t-\t燈\t燈\n\tSTAGE 2\t1\t3鑽石×7\n"
                                          "2\t新年\t1.1\ttasks\tfestival\tall\t-\t燈\t燈\n\tSTAGE 2\t1\t3鑽石×7\n");
    OtherPlayer player(*world.server, "小明", 60);
    auto claimStatus = [&](int64_t activity) {
        world.server->change(*player.self, [&] { return server::count(*player.self, TASK_STAGE, 2), 0; });
        msg::FinishActivityTaskReq claim;
        claim.set_activity_entry(activity);
        claim.set_task_entry(1);
        int status = 0;
        player.ask<msg::FinishActivityTaskRes>(claim, &status);
        return status;
    };
    EXPECT_EQ(claimStatus(1), 0);
    world.setClock(DECEMBER + 7 * vz::DAY, player);
    EXPECT_EQ(claimStatus(2), 0);
    world.setClock(DECEMBER, player);
    EXPECT_EQ(claimStatus(1), proto::ALREADY_DONE);
    world.setClock(DECEMBER + 5 * vz::DAY, player);
    EXPECT_EQ(claimStatus(2), proto::ALREADY_DONE);
    world.setClock(DECEMBER + 12 * vz::DAY, player);
    EXPECT_THAT(mails(*player.self, FESTIVAL_END_MAIL, DECEMBER), ElementsAre());
}

/// The clock is forty days ahead for some time. A player who is signed in must not count as returned, and one who
/// signs in then gets the prizes for returning only once.
TEST(Days, GivePrizesToReturningPlayersOnceDespiteAWrongClock)
{
    constexpr int64_t TODAY = JUNE_18 + 10 * vz::HOUR, LATER = TODAY + 40 * vz::DAY;
    TestWorld world(TODAY);
    OtherPlayer player(*world.server, "小明", 60);
    int64_t visitor = OtherPlayer(*world.server, "小美", 60).self->info().id();
    server::calendarOf(*world.server);
    server::loadActivities(*world.server,
                           "1\t飯\t1.1-12.4\ttasks\treturning\treturned\t-\t飯\t飯\n\tSTAGE 2\t1\t3鑽石×7\n");
    auto claimStatus = [&] {
        Client client(*world.server);
        EXPECT_EQ(client.create("小美"), 0);
        auto self = world.server->player(visitor);
        world.server->change(*self, [&] { return server::count(*self, TASK_STAGE, 2), 0; });
        msg::FinishActivityTaskReq claim;
        claim.set_activity_entry(1);
        claim.set_task_entry(1);
        int status = 0;
        client.ask<msg::FinishActivityTaskRes>(claim, &status);
        return status;
    };
    EXPECT_EQ(claimStatus(), proto::NOT_HERE);
    world.setClock(LATER, player);
    EXPECT_EQ(player.self->state.get<save::Festivals>().returned(), 0);
    EXPECT_EQ(claimStatus(), 0);
    world.setClock(TODAY, player);
    EXPECT_EQ(claimStatus(), proto::NOT_HERE);
    world.setClock(LATER, player);
    EXPECT_EQ(claimStatus(), proto::ALREADY_DONE) << "the clock is wrong again";
}

/// The player's device is in another time zone than the server. Otherwise meals, for example, would be served at hours
/// at which the server refuses them.
TEST(Days, BeginAtTheServersMidnightForTravellers)
{
    LocalTimeZone zone("Asia/Taipei");
    Player player;
    int64_t now = player.server->now(), midnight = vz::startOfDay(now);
    player.server->cut();
    for (int i = 0; i < 50; i++) {
        vz::setTimeZone("America/Los_Angeles");
        player.game->step(.1);
        waitForDelivery();
        vz::setTimeZone("Asia/Taipei");
        player.server->step();
        waitForDelivery();
    }
    vz::setTimeZone("America/Los_Angeles");
    EXPECT_EQ(vz::startOfDay(now), midnight);
}

/// A world starts in UTC, then changes to a time zone in the east, and later to one in the west.
TEST(Days, KeepEachDayWhenTheTimeZoneChanges)
{
    constexpr int64_t THURSDAY = JUNE_18 + 10 * vz::HOUR;
    constexpr int64_t RANK = 15000; // so low that it stays the same
    LocalTimeZone zone("UTC");
    TestWorld world(THURSDAY);
    std::vector<std::string> days;
    {
        OtherPlayer player(*world.server, "小明", 60);
        world.server->change(*player.self, [&] {
            player.self->state.change<msg::ArenaEnterRes>().mutable_player()->set_rank(RANK);
            player.self->state.change<save::Miner>().set_score(10'000'000);
            return 0;
        });
        EXPECT_THAT(server::runCommand(*world.server, "zone Asia/Nowhere"), testing::HasSubstr("knows no"));
        player.ask<msg::AutoJoinGuildRes>(msg::AutoJoinGuildReq());
        int64_t day = 0;
        for (int hour = 0; hour < 12 * 24; hour++) {
            if (hour == 2 * 24) { // Saturday, so that the day on which weeks and a guild war end is shorter
                EXPECT_EQ(server::runCommand(*world.server, "zone Asia/Taipei"),
                          "from 2026-06-21 08:00 there, days begin at midnight in Asia/Taipei\n");
            }
            if (hour == 8 * 24)
                server::runCommand(*world.server, "zone America/Los_Angeles");
            if (hour % (5 * 24) == 0) // on Thursday and on Tuesday
                player.ask<msg::GvgJoinRes>(msg::GvgJoinReq());
            int64_t now = THURSDAY + hour * vz::HOUR;
            world.setClock(now, player, 3);
            for (int i = 0; i < 300 && player.self->day() != vz::startOfDay(now); i++)
                world.setClock(now, player, 1);
            if (std::exchange(day, player.self->day()) != player.self->day())
                days.push_back(vz::dateText("%d %H", vz::localDate(now)));
        }
        EXPECT_THAT(mails(*player.self, MINE_RANK_MAIL, THURSDAY), ElementsAre(testing::StartsWith("1 ")));
        EXPECT_THAT(mails(*player.self, GUILD_WAR_MAIL, THURSDAY),
                    ElementsAre(testing::EndsWith(" 3"), testing::EndsWith(" 10")));
        std::vector<std::string> paid;
        for (int night = 1; night <= 12; night++)
            paid.push_back(fmt::format("{} {}", RANK, night));
        EXPECT_THAT(mails(*player.self, ARENA_RANK_MAIL, THURSDAY), testing::ElementsAreArray(paid));
    }
    EXPECT_THAT(days, ElementsAre("18 10", "19 00", "20 00", "21 08", "22 00", "23 00", "24 00", "25 00", "26 00",
                                  "27 00", "28 00", "29 00", "30 00"));
    // A restart must not change the dates.
    int64_t today = vz::startOfDay(world.server->now()), first = vz::dayAfter(today, -12);
    vz::setTimeZone("UTC");
    world.startServer(world.server->now());
    EXPECT_EQ(vz::startOfDay(world.server->now()), today);
    EXPECT_EQ(vz::dayAfter(today, -12), first);
}

/// The arena pays for the rank at each midnight, even if player and server were off for several days.
TEST(Days, PayTheArenaRankOfEachNight)
{
    constexpr int64_t RANK = 40; // all ranks around it are taken, so bots attack the player
    constexpr int DAYS_AWAY = 4;
    Player player({.level = 20, .prepare = copyBotHeroes});
    player.changes([](server::Player& role) {
        msg::ArenaEnterRes reply;
        server::handlerOf(msg::ArenaEnterReq())->call(role, msg::ArenaEnterReq(), &reply);
        swapRanks(role, RANK);
    });
    auto rank = [&] { return player.role().state.get<msg::ArenaEnterRes>().player().rank(); };
    int64_t today = player.server->now();
    player.server->setTime(server::dayAfter(today, 1) - 5); // some bots may have attacked by then
    player.waits(1);
    int64_t first = rank();
    player.server->setTime(server::dayAfter(today, DAYS_AWAY) + 20 * vz::HOUR);
    player.waits(2);
    EXPECT_GT(rank(), first) << "no bot has attacked";
    auto prizes = mails(player.role(), ARENA_RANK_MAIL, today);
    ASSERT_EQ(prizes.size(), DAYS_AWAY);
    EXPECT_EQ(prizes.front(), fmt::format("{} 1", first));
}
