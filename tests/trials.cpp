/*
 * Plays the daily trials through the client and checks the server's records of them, above all how
 * many fights of the day are counted. Kinds of trials are numbered from 1 but their records from
 * 0, so the gold trial is trials(0) and the treasures are trials(TREASURES - 1). Tests that depend
 * on the weekday move the server's clock, first to a Tuesday and then, during a fight, one day on.
 * One test leaves the screens out and lets the bots fight on the server.
 */
#include "app/manager/screens/trials.h"
#include "app/config/tables.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/items.h"
#include "app/manager/screens/battle.h"
#include "app/rules/trials.h"
#include "copyBotHeroes.h"
#include "message/trials.pb.h"
#include "server/fights.h"
#include "table/towers.pb.h"
#include "team_fight.h"
#include "vz/Date.h"
#include <gtest/gtest.h>

/// The server verifies the fight, and the player returns to the trials.
TEST(Trials, GivePrizesForAWonFightAndCountIt)
{
    Player player({.level = 60});
    giveStrongTeam(player);
    // Returns a copy of the record, so it has to be called again after the fight to see the new
    // count.
    auto record = [&] { return player.role().state.get<msg::TrialsQueryRes>().trials(0); };
    player.opens(TRAIN_VIEW).waits(1).taps("金幣試煉").waits(1).taps("挑戰");
    turnOnAutoFight(player);
    // Read only once the fight has begun, so that the comparison covers just what its end brings.
    int64_t gold = player.owns(ITEM_GOLD_ENTRY);
    player.waitsFor([&] { return player.sees("繼續"); }, 600).waits(3);
    EXPECT_TRUE(player.sees("獲得獎勵")) << player.reads();
    EXPECT_GT(player.owns(ITEM_GOLD_ENTRY), gold);
    EXPECT_EQ(record().fight_times(), 1);
    player.taps("繼續").waits(1);
    EXPECT_EQ(app.scene->getTopViewName(), TRAIN_VIEW.name);
}

// Progress 100 marks the record's difficulty as won, here the second one in each trial.
static void winTwoDifficulties(server::Player& role)
{
    role.changeInfo().set_vip(15);
    for (auto& record : *role.state.change<msg::TrialsQueryRes>().mutable_trials()) {
        record.set_difficulty(2);
        record.set_progress(100);
    }
}

/// The highest difficulty that was won is selected first; only won ones can be skipped.
TEST(Trials, SkipOnlyWonDifficulties)
{
    Player player({.level = 60, .prepare = winTwoDifficulties});
    auto done = [&] { return player.role().state.get<msg::TrialsQueryRes>().trials(0).fight_times(); };
    // Picks a difficulty that was not won, so the skip is refused and nothing is counted. Leaving
    // and opening the trial again brings back the selection of a won one, and there the same
    // button works.
    player.opens(TRAIN_VIEW).waits(1).taps("金幣試煉").waits(1).taps("一屋子金幣").taps("一鍵通關").waits(.5);
    EXPECT_TRUE(player.sees("還沒打贏過")) << player.reads();
    EXPECT_EQ(done(), 0);
    player.goesBack().waits(1).taps("金幣試煉").waits(1).taps("一鍵通關").waits(1);
    EXPECT_EQ(done(), 2) << "both fights of the day";
}

// Differs from the test above by the strong heroes: the selection moves on from the won difficulty
// 2 to 2 + 1 = 3. The request that the server keeps shows it, so the fight need not be played to
// its end.
TEST(Trials, OfferANewDifficultyToWhoIsStrongEnough)
{
    Player player({.level = 60, .prepare = [](server::Player& role) {
                       winTwoDifficulties(role);
                       copyBotHeroes(role);
                   }});
    player.opens(TRAIN_VIEW).waits(1).taps("金幣試煉").waits(1).taps("挑戰").waits(1);
    EXPECT_EQ(player.role().state.get<msg::TrialsFightEnterReq>().difficulty(), 3);
}

TEST(Trials, CanBeWonByPlayersOfTheLevelThatOpensThem)
{
    Player player({.level = 30}); // bots come up to this level
    for (int64_t kind = 1; kind <= TRIAL_KINDS; kind++) {
        auto& first = tables().getTrialsInfo(kind)[0];
        auto wins = [&](auto& bot) {
            auto fight = server::autoFight(*bot, FIGHT_TYPE_GOLD, {first.npc_group()});
            // The level must match exactly, or a stronger bot could hide that a trial is too hard
            // for newcomers. If a trial's first difficulty unlocks above level 30, the player's
            // level here has to rise with it.
            return bot->level() == first.unlock_level() && server::isWon(fight, server::computeFight(fight));
        };
        EXPECT_TRUE(std::ranges::any_of(player.server->bots.all(), wins)) << "kind " << kind;
    }
}

constexpr int64_t TREASURES = 4; // the last of the trials

/// The trial of treasures is open on Tuesdays, but not on Wednesdays.
static void waitForTuesday(server::Player& role)
{
    constexpr int TUESDAY = 2;
    // Goes by whole days and so keeps the time of day: from a Friday it takes four steps, on a
    // Tuesday none.
    while (vz::localDate(role.server.now()).week != TUESDAY)
        role.server.setTime(role.server.now() + vz::DAY);
}

TEST(Trials, CountAFightThatEndsAfterMidnight)
{
    Player player({.level = 60, .prepare = waitForTuesday});
    giveStrongTeam(player);
    auto fightTimes = [&] {
        return player.role().state.get<msg::TrialsQueryRes>().trials(TREASURES - 1).fight_times();
    };
    player.opens(TRAIN_VIEW).waits(1).taps("寶物試煉").waits(1).taps("挑戰");
    turnOnAutoFight(player);
    // Must come after the challenge, as the trial is closed on Wednesday and could not be entered
    // any more.
    player.server->setTime(player.server->now() + vz::DAY);
    player.waitsFor([&] { return fightTimes() == 1; }, 600);
}

/// With a changed client, a player finishes all others during a fight, and ends it on the next day.
TEST(Trials, PayNoFightBeyondTheDaysNumber)
{
    Player player({.level = 60, .prepare = [](server::Player& role) {
                       waitForTuesday(role);
                       role.changeInfo().set_vip(15);
                       role.state.change<msg::TrialsQueryRes>().mutable_trials(TREASURES - 1)->set_progress(100);
                   }});
    giveStrongTeam(player);
    auto fightTimes = [&] {
        return player.role().state.get<msg::TrialsQueryRes>().trials(TREASURES - 1).fight_times();
    };
    // Takes the request by value and fills in the fields that all three kinds of requests share.
    // The wait lets the server handle one before the next is sent.
    auto sends = [&](auto request) {
        request.set_trail_entry(TREASURES);
        request.set_difficulty(1);
        app.sockets->send(SOCKET_GAME, request, {});
        player.waits(.5);
    };
    sends(msg::TrialsFightEnterReq());
    // Uses up both fights of Tuesday while the entered one is still open, so that one would be the
    // third.
    sends(msg::TrialsOnekeyReq());
    EXPECT_EQ(fightTimes(), 2);
    player.server->setTime(player.server->now() + vz::DAY);
    player.waits(.5);
    msg::TrialsFightReq end;
    // Marks the result as present, though all its fields keep their defaults.
    end.mutable_result();
    sends(end);
    // The new day starts at 0 and must stay there; in the test above, where Tuesday's fights were
    // not used up, the late end counts as 1.
    EXPECT_EQ(fightTimes(), 0);
}
