#include "app/config/Configs.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/tasks.h"
#include "app/manager/screens/championship.h"
#include "app/rules/protocol.h"
#include "companion.h"
#include "message/arena.pb.h"
#include "message/escort.pb.h"
#include "message/festival.pb.h"
#include "message/guild.pb.h"
#include "message/guildwar.pb.h"
#include "message/recruit.pb.h"
#include "player.h"
#include "save/championship.pb.h"
#include "save/expedition.pb.h"
#include "save/explore.pb.h"
#include "save/festival.pb.h"
#include "save/guildwar.pb.h"
#include "save/halvane.pb.h"
#include "save/mine.pb.h"
#include "save/relic.pb.h"
#include "save/save.pb.h"
#include "save/tournament.pb.h"
#include "server/Feature.h"
#include "server/arena.h"
#include "server/calendar.h"
#include "server/operators.h"
#include "server/season.h"
#include "server/tasks.h"
#include "vz/Clock.h"
#include "vz/Date.h"
#include "vz/Files.h"
#include "vz/calendar.h"
#include <filesystem>
#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

constexpr int64_t POINTS = 132, MINE = 25, ARENA = 20, WAR = 33; // letters

/// What those of a kind say, with the day on which they were written, counted from one.
std::vector<std::string> letters(server::Player& role, int64_t entry, int64_t since)
{
    std::vector<std::string> found;
    for (auto& letter : role.state.get<save::Letters>().unread())
        if (letter.entry() == entry)
            found.push_back(fmt::format("{} {}", letter.body(), vz::daysBetween(since, letter.created())));
    return found;
}

/// The fields of a message, and of those in it, that hold a number between two.
void findMoments(const google::protobuf::Message& message, int64_t from, int64_t to, std::vector<std::string>& found)
{
    auto& fields = *message.GetReflection();
    std::vector<const google::protobuf::FieldDescriptor*> set;
    fields.ListFields(message, &set);
    for (auto field : set) {
        bool isNumber = field->cpp_type() == field->CPPTYPE_INT64,
             isMessage = field->cpp_type() == field->CPPTYPE_MESSAGE;
        for (int i = 0; isMessage && field->is_repeated() && i < fields.FieldSize(message, field); i++)
            findMoments(fields.GetRepeatedMessage(message, field, i), from, to, found);
        if (isMessage && !field->is_repeated())
            findMoments(fields.GetMessage(message, field), from, to, found);
        int64_t value = isNumber && !field->is_repeated() ? fields.GetInt64(message, field) : 0;
        if (from < value && value < to)
            found.push_back(field->full_name());
    }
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
    /// The machine's clock is set while somebody plays.
    void passesTo(int64_t time, Client& player, int frames = 300)
    {
        vz::Clock::get().setDeviceTime(time);
        for (; frames > 0; frames--) {
            vz::Clock::get().step(1 / 30.);
            player.steps(1);
        }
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
        role.state.change<save::Explorer>().mutable_today()->set_points(10'000'000);
        role.state.change<save::Miner>().set_score(10'000'000);
        auto& standing = *role.state.change<msg::ArenaEnterRes>().mutable_player();
        standing.set_rank(15000);
    });
    player.server->refuseConnections(true);
    player.server->cut();
    letPass(player, 1);
    for (auto& other : player.server->bots.all()) { // by now all are better
        other->state.change<save::Explorer>().mutable_today()->set_points(20'000'000);
    }
    letPass(player, 4);
    player.server->refuseConnections(false);
    player.restartsGame().signsIn().waits(2);
    EXPECT_THAT(letters(player.role(), POINTS, first), ElementsAre(testing::StartsWith("1 ")));
    EXPECT_THAT(letters(player.role(), MINE, first), ElementsAre()) << "the week isn't over";
    EXPECT_THAT(letters(player.role(), ARENA, first),
                ElementsAre("15000 1", "15000 2", "15000 3", "15000 4", "15000 5"));

    letPass(player, 2);
    EXPECT_EQ(letters(player.role(), POINTS, first).size(), 1u);
    EXPECT_THAT(letters(player.role(), MINE, first), ElementsAre(testing::StartsWith("1 ")));
    EXPECT_EQ(letters(player.role(), ARENA, first).size(), 7u);
}

/// The town needs a moment to end a day. Whoever comes meanwhile keeps the place that he had in it.
TEST(Days, WhoComesBeforeTheLastOneIsNotedIsPaidToo)
{
    Player player({.level = 60});
    int64_t first = server::mondayOf(player.server->now()) + 7 * vz::DAY;
    player.server->setTime(first + 9 * 3600);
    player.waits(2);
    player.changes([](server::Player& role) { role.state.change<save::Miner>().set_score(10'000'000); }).waits(1);
    auto& clock = vz::Clock::get();
    clock.setDeviceTime(clock.deviceTime() + 7 * vz::DAY);
    player.changes([](server::Player& role) { role.add(ITEM_GOLD_ENTRY, 1); });
    player.waitsFor([&] { return player.role().day() == vz::startOfDay(player.server->now()); });
    EXPECT_THAT(letters(player.role(), MINE, first), ElementsAre(testing::StartsWith("1 ")));
}

/// What he begins while the clock is a year ahead takes no longer than usual once it is right.
TEST(Days, WhoSignsInWaitsForNothingOfAWrongClock)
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
    std::vector<std::string> late;
    for (auto& kept : all)
        if (auto type = google::protobuf::DescriptorPool::generated_pool()->FindMessageTypeByName(
                kept.type().substr(0, kept.type().find('/')))) {
            std::unique_ptr<google::protobuf::Message> message(
                google::protobuf::MessageFactory::generated_factory()->GetPrototype(type)->New());
            message->ParsePartialFromString(kept.value());
            findMoments(*message, month, month + 400 * vz::DAY, late);
        }
    EXPECT_THAT(late, testing::UnorderedElementsAre("save.CardFlip.since", "save.Festivals.Part.login"))
        << "which only belong to rounds to come";
}

/// The server's clock was a year ahead for a while.
TEST(Days, NothingWaitsForThoseOfAWrongClock)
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

/// His server goes on in another country, where midnight comes at another hour.
TEST(Days, MoveWithNoServer)
{
    auto home = vz::timeZone();
    vz::setTimeZone("Asia/Taipei");
    {
        Player player({.level = 62, .world = {.seed = 7}});
        int64_t wednesday = server::mondayOf(player.server->now()) + 2 * vz::DAY;
        player.server->setTime(wednesday + vz::DAY + 9 * vz::HOUR);
        player.waits(15).opens(TOP_FIGHT_VIEW).waits(1);
        auto standing = [&] { return player.role().state.get<save::Championship>(); };
        int64_t today = player.role().day(), season = standing().season();
        player.changes([](server::Player& role) { role.state.change<save::Championship>().set_bought(1); });
        for (auto elsewhere : {"America/Los_Angeles", "Pacific/Auckland"}) {
            ASSERT_TRUE(vz::setTimeZone(elsewhere));
            player.restartsServer(5).waits(20);
            EXPECT_EQ(player.role().day(), today) << elsewhere;
            EXPECT_EQ(standing().season(), season) << elsewhere;
            EXPECT_EQ(standing().bought(), 1) << elsewhere;
        }
    }
    vz::setTimeZone(home);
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
    EXPECT_TRUE(std::ranges::any_of(self->state.get<save::Relics>().tasks(), isBegun)) << "nobody has come";
    EXPECT_NEAR(static_cast<double>(self->amount(ITEM_ENERGY_ENTRY)), HOURS * vz::HOUR / EACH, 1);
}

/// The machine wakes in 1970, or a day too early, and somebody plays. What he had earned before comes once all the
/// same.
TEST(Days, AClockThatIsBehindTakesNothingAway)
{
    constexpr int64_t SUNDAY = 1782000000 + 8 * vz::HOUR;
    for (int64_t wrong : {3 * vz::HOUR, SUNDAY - vz::DAY}) {
        SCOPED_TRACE(wrong);
        Nights nights(SUNDAY);
        {
            Companion player(*nights.server, "小明", 60);
            nights.server->change(*player.self, [&] {
                player.self->state.change<save::Explorer>().mutable_today()->set_points(10'000'000);
                player.self->state.change<save::Miner>().set_score(10'000'000);
                return 0;
            });
            player.steps(2);
        }
        auto comesAt = [&](int64_t time) {
            nights.comesOn(time);
            Client player(*nights.server);
            EXPECT_EQ(player.create("小明"), 0);
            player.steps(100);
        };
        comesAt(wrong);
        nights.comesOn(SUNDAY + vz::HOUR);
        for (int i = 0; i < 100; i++)
            nights.server->step();
        comesAt(SUNDAY + vz::DAY);
        for (int64_t letter : {POINTS, MINE})
            EXPECT_THAT(letters(*nights.server->playerOf("小明"), letter, SUNDAY),
                        ElementsAre(testing::StartsWith("1 ")))
                << letter;
    }
}

/// For a while the clock is ten days ahead: a festival closes, and a guild war is fought. Once it is right both go on,
/// and pay nobody again.
TEST(Days, WhatAWrongClockEndsEarlyPaysOnce)
{
    constexpr int64_t TUESDAY = 1782000000 + 2 * vz::DAY + 10 * vz::HOUR, FESTIVAL = 81; // 23 June; a letter
    Nights nights(TUESDAY);
    auto& server = *nights.server;
    Companion player(server, "小明", 60);
    server::calendarOf(server);
    server::loadActivities(server, "1\t點燈\t6.4\ttasks\tfestival\tall\t-\t燈\t燈\n\tSTAGE 2\t1\t3鑽石×7\n");
    player.ask<msg::AutoJoinGuildRes>(msg::AutoJoinGuildReq());
    for (int64_t days : {10, 0, 9}) {
        player.ask<msg::GvgJoinRes>(msg::GvgJoinReq());
        server.change(*player.self, [&] { return server::count(*player.self, TASK_STAGE, 2), 0; });
        nights.passesTo(TUESDAY + days * vz::DAY, player);
        EXPECT_EQ(letters(*player.self, FESTIVAL, TUESDAY).size(), 1u) << days;
        EXPECT_EQ(letters(*player.self, WAR, TUESDAY).size(), 1u) << days;
    }
}

/// Over New Year the clock is a week ahead for a while: one festival closes early, and the next begins.
TEST(Days, AFestivalPaysOnceThoughAWrongClockWasInItBefore)
{
    constexpr int64_t DECEMBER = 1798538400, FESTIVAL = 81; // the 29th; a letter
    Nights nights(DECEMBER);
    server::calendarOf(*nights.server);
    server::loadActivities(*nights.server, "1\t歲末\t12.4\ttasks\tfestival\tall\t-\t燈\t燈\n\tSTAGE 2\t1\t3鑽石×7\n"
                                           "2\t新年\t1.1\ttasks\tfestival\tall\t-\t燈\t燈\n\tSTAGE 2\t1\t3鑽石×7\n");
    Companion player(*nights.server, "小明", 60);
    auto claims = [&](int64_t activity) {
        nights.server->change(*player.self, [&] { return server::count(*player.self, TASK_STAGE, 2), 0; });
        msg::FinishActivityTaskReq claim;
        claim.set_activity_entry(activity);
        claim.set_task_entry(1);
        int status = 0;
        player.ask<msg::FinishActivityTaskRes>(claim, &status);
        return status;
    };
    EXPECT_EQ(claims(1), 0);
    nights.passesTo(DECEMBER + 7 * vz::DAY, player);
    EXPECT_EQ(claims(2), 0);
    nights.passesTo(DECEMBER, player);
    EXPECT_EQ(claims(1), proto::ALREADY_DONE);
    nights.passesTo(DECEMBER + 5 * vz::DAY, player);
    EXPECT_EQ(claims(2), proto::ALREADY_DONE);
    nights.passesTo(DECEMBER + 12 * vz::DAY, player);
    EXPECT_THAT(letters(*player.self, FESTIVAL, DECEMBER), ElementsAre());
}

/// For a while the clock is forty days ahead. Who is there has not been away, and who comes then is greeted once.
TEST(Days, AWrongClockGreetsNobodyTwice)
{
    constexpr int64_t TODAY = 1781776800, LATER = TODAY + 40 * vz::DAY; // 18 June
    Nights nights(TODAY);
    Companion stays(*nights.server, "小明", 60);
    int64_t visitor = Companion(*nights.server, "小美", 60).self->info().id();
    server::calendarOf(*nights.server);
    server::loadActivities(*nights.server,
                           "1\t飯\t1.1-12.4\ttasks\treturning\treturned\t-\t飯\t飯\n\tSTAGE 2\t1\t3鑽石×7\n");
    auto claims = [&] {
        Client client(*nights.server);
        EXPECT_EQ(client.create("小美"), 0);
        auto self = nights.server->player(visitor);
        nights.server->change(*self, [&] { return server::count(*self, TASK_STAGE, 2), 0; });
        msg::FinishActivityTaskReq claim;
        claim.set_activity_entry(1);
        claim.set_task_entry(1);
        int status = 0;
        client.ask<msg::FinishActivityTaskRes>(claim, &status);
        return status;
    };
    EXPECT_EQ(claims(), proto::NOT_HERE);
    nights.passesTo(LATER, stays);
    EXPECT_EQ(stays.self->state.get<save::Festivals>().returned(), 0);
    EXPECT_EQ(claims(), 0);
    nights.passesTo(TODAY, stays);
    EXPECT_EQ(claims(), proto::NOT_HERE);
    nights.passesTo(LATER, stays);
    EXPECT_EQ(claims(), proto::ALREADY_DONE) << "the clock is wrong again";
}

/// A world that was opened on a machine in Greenwich comes to its players' time zone, and then to one in the west.
TEST(Days, ANewTimeZoneTakesNoDayAndGivesNoneTwice)
{
    constexpr int64_t THURSDAY = 1781776800, HIGH = 15000; // 18 June, ten in the morning; a rank
    auto home = vz::timeZone();
    vz::setTimeZone("UTC");
    {
        Nights nights(THURSDAY);
        std::vector<std::string> days;
        {
            Companion player(*nights.server, "小明", 60);
            nights.server->change(*player.self, [&] {
                player.self->state.change<msg::ArenaEnterRes>().mutable_player()->set_rank(HIGH);
                player.self->state.change<save::Miner>().set_score(10'000'000);
                return 0;
            });
            EXPECT_THAT(server::runCommand(*nights.server, "zone Asia/Nowhere"), testing::HasSubstr("knows no"));
            player.ask<msg::AutoJoinGuildRes>(msg::AutoJoinGuildReq());
            int64_t day = 0;
            for (int hour = 0; hour < 12 * 24; hour++) {
                if (hour == 2 * 24) { // Saturday, so that the day on which weeks and a guild war end is shorter
                    EXPECT_EQ(server::runCommand(*nights.server, "zone Asia/Taipei"),
                              "from 2026-06-21 08:00 there, days begin at midnight in Asia/Taipei\n");
                }
                if (hour == 8 * 24)
                    server::runCommand(*nights.server, "zone America/Los_Angeles");
                if (hour % (5 * 24) == 0) // on Thursday and on Tuesday
                    player.ask<msg::GvgJoinRes>(msg::GvgJoinReq());
                int64_t now = THURSDAY + hour * vz::HOUR;
                nights.passesTo(now, player, 3);
                for (int i = 0; i < 300 && player.self->day() != vz::startOfDay(now); i++)
                    nights.passesTo(now, player, 1);
                if (std::exchange(day, player.self->day()) != player.self->day())
                    days.push_back(vz::dateText("%d %H", vz::localDate(now)));
            }
            EXPECT_THAT(letters(*player.self, MINE, THURSDAY), ElementsAre(testing::StartsWith("1 ")));
            EXPECT_THAT(letters(*player.self, WAR, THURSDAY),
                        ElementsAre(testing::EndsWith(" 3"), testing::EndsWith(" 10")));
            std::vector<std::string> paid;
            for (int night = 1; night <= 12; night++)
                paid.push_back(fmt::format("{} {}", HIGH, night));
            EXPECT_THAT(letters(*player.self, ARENA, THURSDAY), testing::ElementsAreArray(paid));
        }
        EXPECT_THAT(days, ElementsAre("18 10", "19 00", "20 00", "21 08", "22 00", "23 00", "24 00", "25 00", "26 00",
                                      "27 00", "28 00", "29 00", "30 00"));
        // The same after a restart on the same machine.
        int64_t today = vz::startOfDay(nights.server->now()), first = vz::dayAfter(today, -12);
        vz::setTimeZone("UTC");
        nights.comesOn(nights.server->now());
        EXPECT_EQ(vz::startOfDay(nights.server->now()), today);
        EXPECT_EQ(vz::dayAfter(today, -12), first);
    }
    vz::setFormerOffsets({});
    vz::setTimeZone(home);
}

/// The arena pays each night by the place that he had in it, though he was away for several and so was the server.
TEST(Days, OthersTakeNoNightThatHeHadWonBefore)
{
    constexpr int64_t HIGH = 40, AWAY = 4; // a rank without gaps around it; days
    Player player({.level = 20, .prepare = practised});
    player.changes([](server::Player& role) {
        msg::ArenaEnterRes reply;
        server::handlerOf(msg::ArenaEnterReq())->call(role, msg::ArenaEnterReq(), &reply);
        auto place = [](server::Player& who) { return who.state.change<msg::ArenaEnterRes>().mutable_player(); };
        auto other = role.server.player(server::idAtRank(role.server, HIGH));
        server::setIdAtRank(role.server, HIGH, role.info().id());
        server::setIdAtRank(role.server, place(role)->rank(), other->info().id());
        place(*other)->set_rank(place(role)->rank());
        place(role)->set_rank(HIGH);
    });
    int64_t today = player.server->now();
    player.server->setTime(server::dayAfter(today, AWAY) + 20 * vz::HOUR);
    player.waits(2);
    EXPECT_GT(player.role().state.get<msg::ArenaEnterRes>().player().rank(), HIGH) << "nobody has come";
    auto nights = letters(player.role(), ARENA, today);
    ASSERT_EQ(nights.size(), AWAY);
    EXPECT_EQ(nights.front(), "40 1");
}
