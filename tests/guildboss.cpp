#include "app/rules/guildboss.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/screens/guildboss.h"
#include "app/models/guild/GuildModel.h"
#include "app/models/guildboss/GveModel.h"
#include "app/models/home/Door.h"
#include "message/mail.pb.h"
#include "player.h"
#include "save/guildboss.pb.h"
#include "server/Feature.h"
#include "server/guild.h"
#include "table/guild_instance.pb.h"
#include "vz/Clock.h"
#include "vz/Date.h"
#include <gtest/gtest.h>
#include <set>

namespace {

constexpr int64_t DIAMONDS = 1000;
constexpr int64_t LIDS = 50; // of a box; each member opens one

/// The player's guild with some bots as members, at 10:00, with the first boss.
struct TestGuild
{
    explicit TestGuild(size_t others, int64_t level = 60)
        : player({.has = {{ITEM_DIAMOND_ENTRY, DIAMONDS}, {ITEM_GUILD_TOKEN, 0}},
                  .level = level,
                  .prepare = [](server::Player& role) { role.changeInfo().set_vip(15); }})
    {
        auto& server = *player.server;
        setTime(vz::startOfDay(server.now()) + 10 * server::HOUR);
        app.GuildModel->CreateGuildReq("鐵拳道場");
        player.waits(1);
        record = server::guildOf(player.role());
        for (auto& bot : server.bots.all()) {
            if (members.size() == others)
                break;
            if (server::guildOf(*bot))
                continue;
            (*record->mutable_jobs())[bot->info().id()] = MEMBER;
            server::updateMembership(*bot);
            bot->state.change<save::GuildTraining>().set_rest(3);
            members.push_back(bot);
        }
        id = record->record().id();
        boss().set_stage(1);
        boss().set_reached(1);
        boss().set_health(guildboss::healthOf(1));
    }

    /// Sets the clock of server and client.
    Player& setTime(int64_t moment)
    {
        player.server->setTime(moment);
        player.waits(5);
        vz::Clock::get().setServerTime(player.server->now());
        return player;
    }
    save::GuildBoss& boss() { return player.server->state.change<save::GuildBoss>(id); }
    Player& openTraining()
    {
        Door::open(FUNCTION_GUILD_GVE);
        return player.waits(2);
    }

    Player player;
    save::Guild* record = nullptr; // valid until the server ends
    int64_t id = 0;
    std::vector<std::shared_ptr<server::Player>> members;
};

/// Handles a request of somebody without a client. Returns the reply's status.
template<class Reply, class Request>
int call(server::Player& who, const Request& request, Reply& reply)
{
    return server::handlerOf(request)->call(who, request, &reply);
}

}

TEST(GuildBoss, HandlesTwentyFightsAtTheSameTime)
{
    TestGuild guild(20);
    ASSERT_EQ(guild.members.size(), 20u);
    auto lesson = app.configUtils->getGveInfo(1);
    guild.boss().set_health(guild.boss().health() * 9 / 10); // low enough for twenty fights
    int64_t money = server::guildMoneyOf(*guild.record).amount(), before = guild.boss().health();

    // All fights begin before the first one ends.
    msg::GveFightReq begin;
    begin.set_stage(1);
    for (auto& member : guild.members) {
        msg::GveFightRes reply;
        ASSERT_EQ(call(*member, begin, reply), 0);
    }
    int64_t shares = 0, taken = 0;
    for (auto& member : guild.members) {
        int64_t coins = member->amount(ITEM_GUILD_TOKEN);
        msg::GveFightCompletedReq end;
        end.set_stage(1);
        end.mutable_result();
        msg::GveFightCompletedRes first, again;
        ASSERT_EQ(call(*member, end, first), 0);
        EXPECT_EQ(call(*member, end, again), 0) << "a repeated request after a lost reply";
        EXPECT_EQ(member->amount(ITEM_GUILD_TOKEN) - coins, 10);
        EXPECT_EQ(again.SerializeAsString(), first.SerializeAsString());
        EXPECT_EQ(member->state.get<save::GuildTraining>().rest(), 2);
        shares += first.damage_per();
        taken += guild.boss().taken().at(member->info().id());
    }
    EXPECT_EQ(taken, before);
    EXPECT_EQ(shares, 9000); // of 10000
    EXPECT_EQ(guild.boss().health(), 0);
    EXPECT_EQ(guild.boss().fights(), 20);
    EXPECT_EQ(server::guildMoneyOf(*guild.record).amount() - money, lesson->guild_money());

    // All members open the same box at first, then any that is left.
    int winners = 0;
    std::set<int64_t> slots;
    for (auto& member : guild.members) {
        msg::GveGetKillBoxReq openBox;
        openBox.set_stage(1);
        openBox.set_index(1);
        msg::GveGetKillBoxRes none;
        winners += call(*member, openBox, none) == 0;
        msg::GveGetProgressBoxReq quarter;
        quarter.set_stage(1);
        msg::GveGetProgressBoxRes found;
        ASSERT_EQ(call(*member, quarter, found), 0);
        EXPECT_TRUE(slots.insert(found.idx()).second) << "two members got the same box";
        EXPECT_NE(call(*member, quarter, found), 0);
        msg::GveGetStageBoxReq claimStage;
        claimStage.set_stage(1);
        msg::GveGetStageBoxRes cleared;
        EXPECT_EQ(call(*member, claimStage, cleared), 0);
        EXPECT_NE(call(*member, claimStage, cleared), 0);
    }
    EXPECT_EQ(winners, 1);
}

TEST(GuildBoss, PaysAFightAndReturnsToItsScreen)
{
    TestGuild guild(0);
    auto& player = guild.openTraining();
    ASSERT_EQ(app.scene->getTopViewName(), GVE_VIEW.name) << player.reads();
    EXPECT_TRUE(player.sees("剩餘3次"));
    player.taps("挑戰").waitsFor([&] { return guild.boss().fights() == 1; }, 400).waits(6);
    player.taps("繼續").waitsFor([] { return app.scene->getTopViewName() == GVE_VIEW.name; });
    player.waits(2);
    EXPECT_TRUE(player.sees("剩餘2次")) << player.reads();
    EXPECT_EQ(player.owns(ITEM_GUILD_TOKEN), 10);
    EXPECT_LT(guild.boss().health(), guildboss::healthOf(1));
}

TEST(GuildBoss, SellsFurtherFightsDuringTheDay)
{
    TestGuild guild(0);
    guild.player.changes([](server::Player& role) { role.state.change<save::GuildTraining>().set_rest(0); });
    auto& player = guild.openTraining();
    player.taps("挑戰").waits(1);
    EXPECT_TRUE(player.sees("要再買一次挑戰嗎")) << player.reads();
    player.tapsPicture("ui/btn_yellow").waits(1);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), DIAMONDS - 200 - 50) << "for the guild, and for the fight";
    EXPECT_TRUE(player.sees("剩餘1次")) << player.reads();
    guild.setTime(vz::startOfDay(player.server->now()) + 23 * server::HOUR + 60).taps("挑戰").waits(.5);
    EXPECT_TRUE(player.sees("現在不是開放時間"));
    msg::GveFightReq begin;
    begin.set_stage(1);
    msg::GveFightRes reply;
    EXPECT_NE(call(player.role(), begin, reply), 0);
}

/// Only the developers' tools lead to the older screen, but any client can send its requests.
TEST(GuildBoss, PaysPlayersNothingForTheOlderScreen)
{
    TestGuild guild(0);
    auto& role = guild.player.role();
    role.state.change<save::GuildTraining>().set_rest(0);
    msg::GveGetDailyAwardRes daily;
    EXPECT_NE(call(role, msg::GveGetDailyAwardReq(), daily), 0);
    msg::GveBuyBuffRes cheer;
    EXPECT_NE(call(role, msg::GveBuyBuffReq(), cheer), 0);
    EXPECT_EQ(role.amount(ITEM_GUILD_TOKEN), 0);
}

/// The player's own line names his guild, also when he has no rank.
TEST(GuildBoss, ShowsThePlayersGuildInTheRanking)
{
    TestGuild guild(0);
    auto& player = guild.openTraining().taps("排行榜").waits(2);
    EXPECT_TRUE(player.sees("鐵拳道場")) << player.reads();
}

/// Unclaimed boxes come by mail on the next day, once.
TEST(GuildBoss, GoesOnWithTheNextBossAndMailsUnclaimedBoxes)
{
    TestGuild guild(0);
    auto& player = guild.player;
    auto mails = [&] { return player.role().state.get<save::Letters>().unread_size(); };
    auto waitADay = [&] {
        guild.setTime(player.server->now() + 24 * server::HOUR).waits(2);
        if (player.sees("新的一天"))
            player.taps("確定").waits(2);
    };
    int before = mails();
    guild.boss().set_health(1000);
    (*guild.boss().mutable_taken())[player.role().info().id()] = 5; // has fought
    player.waits(2).restartsServer(5).waits(20);
    waitADay();
    EXPECT_EQ(guild.boss().health(), 1000) << "the boss keeps its damage";
    guild.boss().set_health(0);
    guild.boss().set_reached(2);
    waitADay();
    EXPECT_EQ(guild.boss().stage(), 2);
    EXPECT_EQ(guild.boss().health(), guildboss::healthOf(2));
    EXPECT_EQ(mails(), before + 1);
    EXPECT_TRUE(guild.openTraining().sees("第2課")) << player.reads();

    // The leader can go back to an earlier boss.
    player.taps("明天的課").waits(1).taps("退回一課").waits(.5).taps("確定").waits(1);
    EXPECT_EQ(guild.boss().rule(), guildboss::GO_BACK);
    waitADay();
    EXPECT_EQ(guild.boss().stage(), 1);
    EXPECT_EQ(mails(), before + 1);
}

TEST(GuildBoss, MailsUnclaimedBoxesWhenTheLastMemberLeaves)
{
    TestGuild guild(0);
    auto& player = guild.player;
    int before = player.role().state.get<save::Letters>().unread_size();
    guild.boss().set_health(1000);
    (*guild.boss().mutable_taken())[player.role().info().id()] = 5; // has fought
    app.GuildModel->ExitGuildReq();
    player.waits(1);
    EXPECT_FALSE(server::guildOf(player.role()));
    EXPECT_EQ(player.role().state.get<save::Letters>().unread_size(), before + 1);
}

/// A large guild has more members than a box has lids.
TEST(GuildBoss, MailsAPrizeToWhoeverFoundAllLidsOpen)
{
    TestGuild guild(0);
    auto& player = guild.player;
    int before = player.role().state.get<save::Letters>().unread_size();
    guild.boss().set_health(guildboss::healthOf(1) * 7 / 10); // opens the first box
    (*guild.boss().mutable_taken())[player.role().info().id()] = 5; // has fought
    for (int64_t lid = 1; lid <= LIDS; lid++) {
        auto& pick = *guild.boss().add_picks();
        pick.set_box(1);
        pick.set_slot(lid);
        pick.mutable_found()->set_index(lid);
    }
    app.GuildModel->ExitGuildReq();
    player.waits(1);
    EXPECT_EQ(player.role().state.get<save::Letters>().unread_size(), before + 1);
}

TEST(GuildBoss, KickedMembersWhoFoughtMustWait)
{
    TestGuild guild(2);
    guild.openTraining();
    auto &fighter = *guild.members[0], &guest = *guild.members[1];
    (*guild.boss().mutable_taken())[fighter.info().id()] = 1;
    for (auto who : {&fighter, &guest}) {
        msg::GuildKickReq away;
        msg::GuildKickRes reply;
        away.set_owner(who->info().id());
        EXPECT_EQ(call(guild.player.role(), away, reply), 0);
    }
    EXPECT_EQ(fighter.state.get<save::GuildLife>().quit_time(), guild.player.server->now()); // has to wait for a day
    EXPECT_EQ(guest.state.get<save::GuildLife>().quit_time(), 0);
}

/// A large guild has more members than a box has lids.
TEST(GuildBoss, BotsLeaveALidForEachPlayer)
{
    TestGuild guild(56);
    guild.boss().set_health(0);
    for (int64_t lid = 1; lid < LIDS; lid++) { // all but one are open
        auto& pick = *guild.boss().add_picks();
        pick.set_box(1);
        pick.set_slot(lid);
        pick.mutable_found()->set_index(lid);
        pick.mutable_found()->set_player_id(guild.members[static_cast<size_t>(lid)]->info().id());
    }
    guild.setTime(guild.player.server->now() + 6 * server::HOUR);
    msg::GveGetProgressBoxReq first;
    first.set_stage(1);
    msg::GveGetProgressBoxRes found;
    EXPECT_EQ(call(guild.player.role(), first, found), 0);
}

/// On a slow connection the player already looks at the next box.
TEST(GuildBoss, MarksTheBoxThatWasOpened)
{
    TestGuild guild(0);
    guild.boss().set_health(0);
    auto& player = guild.openTraining();
    auto& model = app.GuildModel->gveModel();
    player.server->delay(1);
    model.openBox(1, 1, 3);
    model.queryBox(1, 2);
    player.waits(3);
    EXPECT_EQ(model.getProgressBoxRecord(1, 1), GveModel::CLAIMED);
    EXPECT_EQ(model.getProgressBoxRecord(1, 2), GveModel::READY);
}

/// Others wait while somebody fights a lion that is almost beaten. A client can begin fights without ending them.
TEST(GuildBoss, NobodyKeepsTheLastBlowFromOthers)
{
    TestGuild guild(1);
    guild.boss().set_health(guildboss::healthOf(1) / 20);
    auto& player = guild.openTraining();
    msg::GveFightReq begin;
    begin.set_stage(1);
    msg::GveFightRes reply;
    ASSERT_EQ(call(*guild.members[0], begin, reply), 0);
    player.waits(1).taps("挑戰").waits(1);
    EXPECT_EQ(app.scene->getTopViewName(), GVE_VIEW.name);
    player.waits(static_cast<double>(app.configUtils->getGveInfo(1)->time()));
    ASSERT_EQ(call(*guild.members[0], begin, reply), 0);
    player.waits(1).taps("挑戰").waits(2);
    EXPECT_NE(app.scene->getTopViewName(), GVE_VIEW.name) << player.reads();
}

/// The first fight's time is over before the second one begins, and the second one is left for the third.
TEST(GuildBoss, ShowsWhoeverFightsAgainAfterLeavingAFight)
{
    TestGuild guild(1);
    auto& player = guild.openTraining();
    auto& member = *guild.members[0];
    auto time = static_cast<double>(app.configUtils->getGveInfo(1)->time());
    msg::GveFightReq begin;
    begin.set_stage(1);
    for (double until : {time + 5, time / 2, time / 2 + 5}) {
        msg::GveFightRes reply;
        ASSERT_EQ(call(member, begin, reply), 0);
        player.waits(until);
    }
    EXPECT_TRUE(player.sees(member.info().nickname())) << player.reads();
}

/// Clients that begin fights again and again don't flood the others who look at the lion.
TEST(GuildBoss, NotifiesMembersOfFightsAtALimitedRate)
{
    constexpr size_t MANY = 100;
    constexpr int MOST = 65;
    TestGuild guild(2);
    guild.openTraining();
    int notices = 0;
    vz::Owner listener;
    listener.listen(app.sockets->events, EVENT_DATA, [&](const Reply& reply) {
        notices += dynamic_cast<const msg::GveFightingNotify*>(&reply.body) != nullptr;
    });
    msg::GveFightReq begin;
    begin.set_stage(1);
    for (size_t i = 0; i < MANY; i++) {
        msg::GveFightRes reply;
        EXPECT_EQ(call(*guild.members[i % 2], begin, reply), 0);
    }
    guild.player.waits(1);
    EXPECT_GT(notices, 0);
    EXPECT_LE(notices, MOST);
}
