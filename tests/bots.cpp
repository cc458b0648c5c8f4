#include "server/Bots.h"
#include "app/models/home/Door.h"
#include "message/arena.pb.h"
#include "player.h"
#include "server/arena.h"
#include "server/bot_remarks.h"
#include "server/guild.h"
#include "vz/Clock.h"
#include <gmock/gmock.h>

using server::HOUR;
using testing::Each;
using testing::Gt;
using testing::Le;

constexpr int64_t TOP_LEVEL = 99; // at which the habit of these tests begins

/// Who did it, and when.
static std::vector<std::pair<int64_t, int64_t>> waves;
static int wave(server::Player& bot)
{
    waves.emplace_back(bot.server.now(), bot.info().id() + bot.server.random.between(0, 1000));
    return 0;
}
static const server::BotRoutine waving({.name = "test", .from = TOP_LEVEL, .every = HOUR, .act = wave, .atMost = 5});

static std::vector<int64_t> levelsNear(Player& player, size_t count)
{
    std::vector<int64_t> levels;
    for (auto& who : player.server->bots.bestMatches(player.role(), count))
        levels.push_back(who->level());
    return levels;
}

/// Each of them is somebody: with a name of his own, and heroes who can fight.
TEST(Bots, ArePlayersLikeOthers)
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

/// Some are there and others will come: nobody sits in front of his screen all day.
TEST(Bots, ComeAndGo)
{
    Player player;
    for (int64_t hour = 0; hour < 24; hour += 6) {
        int64_t now = player.server->now() + hour * HOUR, there = 0;
        for (int64_t id = server::Bots::FIRST_ID; id < server::Bots::FIRST_ID + 100; id++) {
            int64_t since = server::Bots::awaySince(id, now);
            there += since == 0;
            EXPECT_TRUE(since == 0 || (since <= now && since > now - 12 * HOUR));
        }
        EXPECT_GT(there, 15);
        EXPECT_LT(there, 55);
    }
}

/// A beginner finds beginners, the best finds others who are as good, also after months.
TEST(Bots, KeepUpWithThePlayers)
{
    Player player;
    auto becomes = [&](int64_t level) {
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
    becomes(12);
    EXPECT_THAT(levelsNear(player, 12), testing::AllOf(Each(Gt(8)), Each(Le(16))));
    becomes(80);
    EXPECT_THAT(levelsNear(player, 12), Each(Gt(70)));
    player.server->setTime(player.server->now() + 200 * vz::DAY);
    player.waits(1);
    becomes(30);
    EXPECT_THAT(levelsNear(player, 12), testing::AllOf(Each(Gt(24)), Each(Le(36))));
}

/// What would have happened meanwhile has happened, but not a month of it; and the player's luck is the same.
TEST(Bots, MakeUpForTheTimeWithoutPlayers)
{
    auto live = [](int64_t seconds) {
        Player player({.level = TOP_LEVEL});
        waves.clear();
        auto luck = player.server->random;
        int64_t now = player.server->now();
        player.server->bots.catchUp(now + seconds);
        EXPECT_EQ(player.server->now(), now);
        EXPECT_EQ(player.server->random.between(0, INT64_MAX), luck.between(0, INT64_MAX));
        for (size_t i = 1; i < waves.size(); i++)
            EXPECT_EQ(waves[i].first - waves[i - 1].first, HOUR);
        for (auto& [time, who] : waves)
            EXPECT_THAT(time, testing::AllOf(Gt(now + seconds - 5 * HOUR), Le(now + seconds)));
        return waves;
    };
    EXPECT_EQ(live(3 * HOUR).size(), 3);
    EXPECT_EQ(live(30 * vz::DAY).size(), 5);
    EXPECT_EQ(live(30 * vz::DAY), live(30 * vz::DAY));
}

TEST(Bots, KeepWhatTheyOwn)
{
    constexpr int64_t STONES = 700;
    Player player({.level = 40});
    auto somebody = [&] { return player.server->bots.all()[100]; };
    auto name = somebody()->info().nickname();
    auto power = somebody()->info().ability();
    player.changes([&](auto& role) {
        role.server.change(*somebody(), [&] { return somebody()->add(STONES, 3), 0; });
        // What is refused is undone with them too.
        role.server.change(*somebody(), [&] { return somebody()->add(STONES, 4), 1; });
    });
    player.waits(2).restartsServer(2).waits(5);
    EXPECT_EQ(somebody()->amount(STONES), 3);
    EXPECT_EQ(somebody()->info().nickname(), name);
    EXPECT_EQ(somebody()->info().ability(), power);
    auto kept =
        player.server->world.query("SELECT sum(length(value)) FROM message WHERE owner >= ?", {server::Bots::FIRST_ID});
    EXPECT_LT(kept[0], 100'000) << "what grows by itself isn't saved";
}

/// A world that was saved when there were four guilds, and only players stood in the arena.
TEST(Bots, MoveIntoAnOldWorld)
{
    static constexpr int64_t HIGH = 14, OLDEST = 24;
    Player player({.level = 40});
    player.changes([](server::Player& role) {
        auto& state = role.server.state;
        std::map<int64_t, save::Guild> oldest;
        for (auto [id, guild] : server::guilds(role.server)) {
            if (id <= 4)
                oldest[id] = *guild;
            state.remove<save::Guild>(id);
        }
        auto& all = state.change<save::Guilds>(); // which held them all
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
        standing.add_fight_players()->set_rank(9); // of those who were made up
    });
    player.waits(2).restartsServer(2).waits(5);
    EXPECT_EQ(server::guilds(*player.server).size(), 8);
    EXPECT_GT(player.server->bots.ofGuild(1).size(), 10);
    jumpTo("jumpToArena");
    player.waits(2);
    EXPECT_TRUE(player.sees("挑戰")) << player.reads();
    EXPECT_EQ(server::idAtRank(*player.server, HIGH), player.role().info().id());
}

/// Two who say the same one after the other are no people.
TEST(Bots, SayEverythingOnceBeforeTheyRepeatThemselves)
{
    for (bool isForGuild : {false, true})
        for (int hour = 0; hour < 24; hour++) {
            auto said = [&](int64_t turns) {
                std::set<std::string_view> words;
                for (int64_t turn = 0; turn < turns; turn++)
                    words.insert(server::remarkOf(isForGuild, turn, hour).words);
                return words.size();
            };
            auto all = said(1000);
            EXPECT_EQ(said(static_cast<int64_t>(all)), all) << "at " << hour;
        }
}
