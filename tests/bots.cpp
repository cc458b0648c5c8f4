#include "server/Bots.h"
#include "app/models/home/Door.h"
#include "message/arena.pb.h"
#include "other_player.h"
#include "server/arena.h"
#include "server/bot_remarks.h"
#include "server/guild.h"
#include "server/playerSearch.h"
#include "server/strength.h"
#include "team_fight.h"
#include "vz/Clock.h"
#include <gmock/gmock.h>

using server::HOUR;
using testing::Each;
using testing::Gt;
using testing::Le;

constexpr int64_t TOP_LEVEL = 99; // from which bots have the routine of these tests

/// The time of each call of the test routine, and a random number drawn in it.
static std::vector<std::pair<int64_t, int64_t>> calls;
static int recordCall(server::Player& bot)
{
    calls.emplace_back(bot.server.now(), bot.info().id() + bot.server.random.between(0, 1000));
    return 0;
}
static const server::BotRoutine
    testRoutine({.name = "test", .from = TOP_LEVEL, .every = HOUR, .act = recordCall, .atMost = 5});

static std::vector<int64_t> levelsOfMatches(Player& player, size_t count)
{
    std::vector<int64_t> levels;
    for (auto& who : player.server->bots.bestMatches(player.role(), count))
        levels.push_back(who->level());
    return levels;
}

/// Each bot has its own name, and heroes who can fight.
TEST(Bots, HaveNamesAndHeroes)
{
    Player player({.level = 45});
    std::set<std::string> names;
    for (auto& who : player.server->bots.all()) {
        names.insert(who->info().nickname());
        EXPECT_GT(who->info().ability(), 0) << who->info().nickname();
        EXPECT_EQ(player.server->player(who->info().id()), who);
    }
    EXPECT_EQ(names.size(), server::Bots::COUNT);
}

/// At any time some bots are online, but none stays for the whole day.
TEST(Bots, AreOnlineForPartOfTheDay)
{
    Player player;
    for (int64_t hour = 0; hour < 24; hour += 6) {
        int64_t now = player.server->now() + hour * HOUR, online = 0;
        for (int64_t id = server::Bots::FIRST_ID; id < server::Bots::FIRST_ID + 100; id++) {
            int64_t since = server::Bots::awaySince(id, now);
            online += since == 0;
            EXPECT_TRUE(since == 0 || (since <= now && since > now - 12 * HOUR));
        }
        EXPECT_GT(online, 15);
        EXPECT_LT(online, 55);
    }
}

/// Heroes who stay at home don't count. Those who have just been taken out still do, or a player could get weak
/// opponents and then put his heroes in again.
TEST(Bots, MatchTheLineUpWithWhichThePlayerFights)
{
    Player player({.level = 60, .prepare = [](server::Player& role) {
                       fillLineup(role);
                       auto& better = role.addHero(ENEMY_HEROES[0]);
                       better.set_level(60);
                       better.set_grade(10);
                   }});
    OtherPlayer other(*player.server, "小華", 22);
    player.waits(2); // until they are saved
    auto matches = player.server->bots.bestMatches(player.role(), 4);
    EXPECT_NEAR(static_cast<double>(matches[0]->info().ability()) / static_cast<double>(player.role().info().ability()),
                1, .1);
    player.changes([](server::Player& role) { role.changeInfo().mutable_units()->Truncate(1); });
    EXPECT_EQ(player.server->bots.bestMatches(player.role(), 4), matches);
    EXPECT_THAT(server::playersOfSimilarPower(player.role(), server::recentPower(player.role()), .3, 4),
                testing::ElementsAre(other.self));
}

/// Players of each level find bots of a similar level, even after months.
TEST(Bots, MatchThePlayersLevels)
{
    Player player;
    auto setLevel = [&](int64_t level) {
        player.changes([&](auto& role) { role.changeInfo().set_level(level); });
        player.changes([&](auto& role) {
            for (auto& who : role.server.bots.all())
                if (who->level() == level)
                    *role.state.template change<msg::QueryMyselfHeroRes>().mutable_heroes() =
                        who->state.template get<msg::QueryMyselfHeroRes>().heroes();
            for (auto& who : role.server.bots.all())
                if (who->level() == level)
                    *role.changeInfo().mutable_units() = who->info().units();
        });
    };
    setLevel(12);
    EXPECT_THAT(levelsOfMatches(player, 12), testing::AllOf(Each(Gt(6)), Each(Le(18))));
    player.server->setTime(player.server->now() + 200 * vz::DAY);
    player.waits(1);
    setLevel(30);
    EXPECT_THAT(levelsOfMatches(player, 12), testing::AllOf(Each(Gt(24)), Each(Le(36))));
    setLevel(80);
    EXPECT_THAT(levelsOfMatches(player, 12), Each(Gt(70)));
}

/// After a time without players the bots catch up on what they would have done, up to a limit. That must not change the
/// players' random numbers.
TEST(Bots, CatchUpAfterATimeWithoutPlayers)
{
    auto catchUp = [](int64_t seconds) {
        Player player({.level = TOP_LEVEL});
        calls.clear();
        auto random = player.server->random;
        int64_t now = player.server->now();
        player.server->bots.catchUp(now + seconds);
        EXPECT_EQ(player.server->now(), now);
        EXPECT_EQ(player.server->random.between(0, INT64_MAX), random.between(0, INT64_MAX));
        for (size_t i = 1; i < calls.size(); i++)
            EXPECT_EQ(calls[i].first - calls[i - 1].first, HOUR);
        for (auto& [time, who] : calls)
            EXPECT_THAT(time, testing::AllOf(Gt(now + seconds - 5 * HOUR), Le(now + seconds)));
        return calls;
    };
    EXPECT_EQ(catchUp(3 * HOUR).size(), 3);
    EXPECT_EQ(catchUp(30 * vz::DAY).size(), 5);
    EXPECT_EQ(catchUp(30 * vz::DAY), catchUp(30 * vz::DAY));
}

TEST(Bots, KeepTheirItemsAfterARestart)
{
    constexpr int64_t STONES = 700;
    Player player({.level = 40});
    auto somebody = [&] { return player.server->bots.all()[100]; };
    auto name = somebody()->info().nickname();
    auto power = somebody()->info().ability();
    player.changes([&](auto& role) {
        role.server.change(*somebody(), [&] { return somebody()->add(STONES, 3), 0; });
        // Refused changes of bots are undone too.
        role.server.change(*somebody(), [&] { return somebody()->add(STONES, 4), 1; });
    });
    player.waits(2).restartsServer(2).waits(5);
    EXPECT_EQ(somebody()->amount(STONES), 3);
    EXPECT_EQ(somebody()->info().nickname(), name);
    EXPECT_EQ(somebody()->info().ability(), power);
    auto savedSize =
        player.server->world.query("SELECT sum(length(value)) FROM message WHERE owner >= ?", {server::Bots::FIRST_ID});
    EXPECT_LT(savedSize[0], 100'000) << "progress that can be computed must not be saved";
}

/// A world from an older version, with four guilds and without bots in the arena.
TEST(Bots, AreAddedToAWorldOfAnOlderVersion)
{
    static constexpr int64_t HIGH = 14, OLDEST = 24;
    Player player({.level = 40});
    player.changes([](server::Player& role) {
        auto& state = role.server.state;
        server::addMember(role, *server::guildById(role.server, 1), MEMBER);
        std::map<int64_t, save::Guild> oldest;
        for (auto [id, guild] : server::guilds(role.server)) {
            if (id <= 4)
                oldest[id] = *guild;
            state.remove<save::Guild>(id);
        }
        auto& all = state.change<save::Guilds>(); // older versions saved all guilds here
        for (auto& [id, guild] : oldest) {
            for (int64_t n = OLDEST; n < server::Bots::COUNT; n++)
                guild.mutable_jobs()->erase(server::Bots::FIRST_ID + n);
            (*all.mutable_guilds())[id] = guild;
        }
        all.set_last(4);
        all.set_settled(0);
        for (int64_t part : state.keys<save::Arena>())
            state.remove<save::Arena>(part);
        auto& arena = state.change<save::Arena>();
        (*arena.mutable_ranks())[HIGH] = role.info().id();
        auto& standing = role.state.change<msg::ArenaEnterRes>();
        standing.mutable_player()->set_rank(HIGH);
        standing.add_fight_players()->set_rank(9); // an opponent of the older version, who doesn't exist
    });
    player.waits(2).restartsServer(2).waits(5);
    EXPECT_EQ(server::guilds(*player.server).size(), 8);
    EXPECT_EQ(server::guildIdOf(player.role()), 1);
    EXPECT_GT(player.server->bots.ofGuild(1).size(), 10);
    jumpTo("jumpToArena");
    player.waits(2);
    EXPECT_TRUE(player.sees("挑戰")) << player.reads();
    EXPECT_EQ(server::idAtRank(*player.server, HIGH), player.role().info().id());
}

/// Bots must not repeat a chat message before all others have been used.
TEST(Bots, UseAllChatMessagesBeforeRepeatingOne)
{
    for (bool isForGuild : {false, true})
        for (int hour = 0; hour < 24; hour++) {
            auto countRemarks = [&](int64_t turns) {
                std::set<std::string_view> words;
                for (int64_t turn = 0; turn < turns; turn++)
                    words.insert(server::remarkOf(isForGuild, turn, hour).words);
                return words.size();
            };
            auto all = countRemarks(1000);
            EXPECT_EQ(countRemarks(static_cast<int64_t>(all)), all) << "at " << hour;
        }
}
