#include "app/manager/screens/guildwar.h"
#include "advance_time.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/screens/guild.h"
#include "app/models/RoleModel.h"
#include "app/models/home/Door.h"
#include "copyBotHeroes.h"
#include "letters.h"
#include "message/guildwar.pb.h"
#include "other_player.h"
#include "save/guildwar.pb.h"
#include "server/guild.h"
#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

enum Weekday : int64_t { MONDAY, THURSDAY = 3, FRIDAY, SATURDAY, SUNDAY, NEXT_MONDAY };

auto& war(Player& player)
{
    return player.server->state.change<save::GuildWar>();
}

/// A member of the first guild.
Player::Options guildMember()
{
    return {.level = 57, .prepare = [](server::Player& role) {
                copyBotHeroes(role);
                server::addMember(role, *server::guildById(role.server, 1), MEMBER);
                server::updateMembership(role);
            }};
}

/// The next week of a guild war.
class Week
{
public:
    explicit Week(Player& player) : player_(player)
    {
        int64_t now = player.server->now(), sinceMonday = (vz::localDate(now).week + 6) % 7;
        monday_ = vz::startOfDay(vz::startOfDay(now) + (7 - sinceMonday) * vz::DAY + vz::DAY / 2);
    }
    void advanceTo(int64_t day, int64_t hour)
    {
        ::advanceTo(player_, vz::startOfDay(monday_ + day * vz::DAY + vz::DAY / 2) + hour * vz::HOUR);
    }

private:
    Player& player_;
    int64_t monday_;
};

Player& signUp(Player& player)
{
    return player.opens(GUILD_GVG_VIEW).waits(2).taps("點燈報名").waits(1);
}

}

TEST(GuildWar, CanBePlayedThroughTheWeek)
{
    Player player(guildMember());
    Week week(player);
    auto hasDot = [] { return app.roleModel->getRedPointState(FUNCTION_GUILD_GVG) > 0; };
    week.advanceTo(MONDAY, 12);
    player.opens(GUILD_VIEW).waits(2);
    EXPECT_TRUE(hasDot());
    Door::open(FUNCTION_GUILD_GVG);
    player.waits(2).taps("點燈報名").waits(3);
    EXPECT_TRUE(player.sees("已報名")) << player.reads();
    EXPECT_FALSE(hasDot());

    // Before 9:00 the screen shows a countdown; then it switches to the fights.
    week.advanceTo(FRIDAY, 8);
    player.opens(GUILD_GVG_VIEW).waits(2);
    EXPECT_TRUE(player.sees("離開打還有")) << player.reads();
    week.advanceTo(FRIDAY, 9);
    player.waits(4);
    ASSERT_TRUE(player.sees("剩餘挑戰")) << player.reads();
    int64_t before = player.owns(ITEM_GUILD_TOKEN);
    player.tapsPicture("ui/btn_small_yellow").waits(3);
    ASSERT_EQ(app.scene->getTopViewName(), "BattleView") << player.reads();
    EXPECT_EQ(player.owns(ITEM_GUILD_TOKEN) - before, 30);
    EXPECT_EQ(player.role().state.get<save::Warrior>().fought(), 1);
    EXPECT_TRUE(hasDot());
    player.waitsFor([&] { return player.sees("繼續"); }, 600).waits(3).taps("繼續").waits(4);
    EXPECT_EQ(app.scene->getTopViewName(), GUILD_GVG_VIEW.name);

    week.advanceTo(SUNDAY, 21);
    player.opens(GUILD_GVG_VIEW).waits(2);
    EXPECT_TRUE(player.sees("再看一次") || player.sees("第1場")) << player.reads();
    player.waits(40);
    EXPECT_TRUE(player.sees("守住了最後一盞燈")) << player.reads();
    EXPECT_EQ(countMails(player, GUILD_WAR_MAIL), 1);
    week.advanceTo(NEXT_MONDAY, 12);
    player.opens(GUILD_GVG_VIEW).waits(2);
    EXPECT_TRUE(player.sees("上週第")) << player.reads();
    EXPECT_TRUE(player.sees("點燈報名")) << player.reads();
    EXPECT_EQ(countMails(player, GUILD_WAR_MAIL), 1);
}

TEST(GuildWar, PromisesNoChallengesForSunday)
{
    Player player(guildMember());
    Week week(player);
    week.advanceTo(THURSDAY, 12);
    signUp(player);
    week.advanceTo(SATURDAY, 12);
    player.changes([](server::Player& role) { role.state.change<save::Warrior>().set_fought(99); });
    player.opens(GUILD_GVG_VIEW).waits(2).tapsPicture("ui/btn_small_yellow").waits(1);
    ASSERT_TRUE(player.sees("今天的挑戰用完了")) << player.reads();
    EXPECT_FALSE(player.sees("明天"));
}

/// Another member signs up while the player looks at the lamp; the second one while the connection is broken.
TEST(GuildWar, CountsWhoSignsUp)
{
    Player player(guildMember());
    Week week(player);
    week.advanceTo(MONDAY, 12);
    player.opens(GUILD_GVG_VIEW).waits(2);
    for (auto name : {"小華", "小美"}) {
        OtherPlayer other(*player.server, name, 57);
        player.server->change(*other.self, [&] {
            server::addMember(*other.self, *server::guildOf(player.role()), MEMBER);
            return server::updateMembership(*other.self), 0;
        });
        other.ask<msg::GvgJoinRes>(msg::GvgJoinReq());
        auto guild = other.ask<msg::GvgEnterRes>(msg::GvgEnterReq()).score_match_info().score_join_info().my_guild();
        player.waits(5);
        EXPECT_TRUE(player.sees(fmt::format("{}/{}人", guild.member_join(), guild.member_count()))) << player.reads();
        player.server->cut();
    }
}

/// The player signs up and comes back three weeks later.
TEST(GuildWar, PaysAnAbsentPlayerOnce)
{
    Player player(guildMember());
    Week week(player);
    week.advanceTo(MONDAY, 12);
    signUp(player);
    // Loads the player, so his prizes are paid.
    player.restartsServer(21 * vz::DAY).waits(5).changes([](server::Player&) {});
    EXPECT_EQ(countMails(player, GUILD_WAR_MAIL), 1);
    player.restartsServer(60).waits(2).changes([](server::Player&) {});
    EXPECT_EQ(countMails(player, GUILD_WAR_MAIL), 1);
    EXPECT_GE(war(player).last_size(), 4);
}

TEST(GuildWar, PaysOnceAfterAChangeOfGuild)
{
    Player player(guildMember());
    Week week(player);
    week.advanceTo(MONDAY, 12);
    signUp(player).goesBack();
    player.changes([](server::Player& role) {
        server::guildById(role.server, 1)->mutable_jobs()->erase(role.info().id());
        server::addMember(role, *server::guildById(role.server, 2), MEMBER);
        server::updateMembership(role);
    });
    signUp(player).goesBack();
    week.advanceTo(SUNDAY, 21);
    EXPECT_EQ(countMails(player, GUILD_WAR_MAIL), 1);
}

/// The best guild lets players in for a moment, so that they sign up. Only the last of them loses his prize to the next
/// one.
TEST(GuildWar, PaysNoMorePlayersThanAGuildHasPlaces)
{
    Player player(guildMember());
    Week week(player);
    week.advanceTo(FRIDAY, 12);
    auto& guilds = *war(player).mutable_guilds();
    auto own = std::ranges::find(guilds, 1, [](auto& each) { return each.guild().id(); });
    ASSERT_NE(own, guilds.end());
    int64_t places = server::maxMembers(*server::guildById(*player.server, 1));
    for (int64_t former = 0; former < places; former++)
        own->add_fighters(900000 + former);
    auto expected = own->fighters();
    *expected.rbegin() = player.role().info().id();
    signUp(player);
    EXPECT_THAT(own->fighters(), testing::ElementsAreArray(expected));
}

/// The bots' guilds fight even when no player takes part.
TEST(GuildWar, RunsWithoutPlayers)
{
    Player player(guildMember());
    Week week(player);
    week.advanceTo(MONDAY, 12);
    player.opens(GUILD_GVG_VIEW).waits(2).goesBack();
    week.advanceTo(FRIDAY, 1);
    ASSERT_GE(war(player).guilds_size(), 4);
    for (auto& guild : war(player).guilds()) {
        EXPECT_GT(guild.fighters_size(), 0) << guild.guild().name();
        EXPECT_EQ(guild.guild().point(), 0);
    }
    week.advanceTo(SATURDAY, 22);
    for (auto& guild : war(player).guilds())
        EXPECT_GT(guild.guild().point(), 0) << guild.guild().name();
    week.advanceTo(SUNDAY, 21);
    ASSERT_EQ(war(player).matches_size(), 4);
    std::set<int64_t> places;
    for (auto& guild : war(player).last())
        places.insert(guild.place());
    EXPECT_EQ(std::ssize(places), war(player).last_size());
    EXPECT_EQ(countMails(player, GUILD_WAR_MAIL), 0);
}

/// Matches are decided by computed fights, not by the players' power.
TEST(GuildWar, IsDecidedByFights)
{
    Player player(guildMember());
    Week week(player);
    week.advanceTo(MONDAY, 12);
    player.opens(GUILD_GVG_VIEW).waits(2).goesBack();
    week.advanceTo(SUNDAY, 12);
    ASSERT_EQ(war(player).matches_size(), 2);
    // The first player of each left team loses all his heroes, but keeps his power. So he must lose.
    for (auto& match : war(player).matches()) {
        ASSERT_GT(match.left_team_size(), 1);
        auto& first = *player.server->player(match.left_team(0).id());
        for (auto& unit : *server::lineupOf(first, LINEUP_TYPE_MAIN).mutable_units())
            unit = 0;
    }
    week.advanceTo(SUNDAY, 20);
    for (auto& match : war(player).matches()) {
        ASSERT_GT(match.left_wins_size(), 0);
        EXPECT_FALSE(match.left_wins(0));
    }
}

/// The last member of the best guild leaves the night before.
TEST(GuildWar, LetsOnlyGuildsWithFightersAdvance)
{
    Player player(guildMember());
    Week week(player);
    week.advanceTo(MONDAY, 12);
    player.opens(GUILD_GVG_VIEW).waits(2).goesBack();
    week.advanceTo(SATURDAY, 23);
    auto& best = *war(player).mutable_guilds(1)->mutable_guild();
    best.set_point(99999);
    server::guildById(*player.server, best.id())->clear_jobs();
    week.advanceTo(SUNDAY, 12);
    ASSERT_EQ(war(player).matches_size(), 2);
    for (auto& match : war(player).matches())
        EXPECT_TRUE(match.left_team_size() && match.right_team_size()) << match.left().name() << match.right().name();
}

TEST(GuildWar, ShowsAMatchWithoutOpponentAsOver)
{
    Player player(guildMember());
    Week week(player);
    week.advanceTo(MONDAY, 12);
    player.opens(GUILD_GVG_VIEW).waits(2).goesBack();
    week.advanceTo(SUNDAY, 12);
    war(player).mutable_matches(0)->clear_right_team();
    week.advanceTo(SUNDAY, 20);
    player.opens(GUILD_GVG_VIEW).waits(2).taps("賽程").waits(1);
    EXPECT_TRUE(player.sees("準決賽")) << player.reads();
    EXPECT_FALSE(player.sees("還沒打")) << player.reads();
}

TEST(GuildWar, ShowsWhoWonAFinalWithoutOpponent)
{
    Player player(guildMember());
    Week week(player);
    week.advanceTo(MONDAY, 12);
    signUp(player).goesBack();
    week.advanceTo(SUNDAY, 22);
    for (auto& match : *war(player).mutable_matches())
        match.clear_left_wins();
    player.opens(GUILD_GVG_VIEW).waits(4);
    EXPECT_TRUE(player.sees("守住了最後一盞燈")) << player.reads();
}

TEST(GuildWar, ReportsAttacksOnThePlayer)
{
    Player player(guildMember());
    Week week(player);
    week.advanceTo(MONDAY, 12);
    signUp(player).goesBack();
    week.advanceTo(SATURDAY, 20);
    auto& attacks = player.role().state.get<save::Warrior>().attacks();
    ASSERT_FALSE(attacks.empty());
    player.opens(GUILD_GVG_VIEW).waits(2).taps("戰況").waits(1);
    EXPECT_TRUE(player.sees(attacks.rbegin()->attacker().name())) << player.reads();

    // The open screen updates the points.
    for (auto& guild : *war(player).mutable_guilds())
        guild.mutable_guild()->set_point(98765);
    player.tapsPicture("ui/close").waits(31);
    EXPECT_TRUE(player.sees("98,765")) << player.reads();
    player.taps("戰況").waits(1).tapsPicture("ui/func_replay");
    player.waitsFor([] { return app.scene->getTopViewName() == "BattleView"; });

    // Attacks by other players are reported like those by bots.
    OtherPlayer rival(*player.server, "小華", 57);
    int64_t id = rival.self->info().id(), own = server::guildIdOf(player.role());
    auto& guilds = *war(player).mutable_guilds();
    auto group = std::ranges::find(guilds, own, [](auto& one) { return one.guild().id(); })->group();
    auto other =
        std::ranges::find_if(guilds, [&](auto& one) { return one.group() == group && one.guild().id() != own; });
    server::guildById(*player.server, own)->mutable_jobs()->erase(id); // which every player here joins at first
    other->add_fighters(id);
    player.server->change(*rival.self, [&] {
        server::addMember(*rival.self, *server::guildById(*player.server, other->guild().id()), MEMBER);
        return server::updateMembership(*rival.self), 0;
    });
    msg::GvgScoreFightReq attack;
    attack.set_player_id(player.role().info().id());
    int status = 0;
    rival.ask<msg::GvgScoreFightRes>(attack, &status);
    ASSERT_EQ(status, 0);
    EXPECT_EQ(attacks.rbegin()->attacker().name(), "小華");
}

/// The lamp of a player who has left the guild isn't his any more.
TEST(GuildWar, AttacksNoFormerMembers)
{
    auto options = guildMember();
    options.world.seed = 10; // which brings several attacks on a member
    Player player(options);
    Week week(player);
    week.advanceTo(MONDAY, 12);
    signUp(player).goesBack();
    week.advanceTo(FRIDAY, 1);
    player.changes([](server::Player& role) { server::guildOf(role)->mutable_jobs()->erase(role.info().id()); });
    week.advanceTo(SATURDAY, 20);
    EXPECT_TRUE(player.role().state.get<save::Warrior>().attacks().empty());
}

/// Who signs up on Friday fights from Saturday on. On Sunday nobody can sign up.
TEST(GuildWar, LateSignUpsStartTheNextDay)
{
    Player player(guildMember());
    Week week(player);
    week.advanceTo(FRIDAY, 12);
    signUp(player).goesBack().waits(1).opens(GUILD_GVG_VIEW).waits(2);
    EXPECT_TRUE(player.sees("離開打還有")) << player.reads();
    week.advanceTo(SATURDAY, 10);
    player.opens(GUILD_GVG_VIEW).waits(2);
    EXPECT_TRUE(player.sees("剩餘挑戰")) << player.reads();
}

TEST(GuildWar, ClosesSignUpOnSunday)
{
    Player player(guildMember());
    Week week(player);
    week.advanceTo(SUNDAY, 12);
    player.opens(GUILD_GVG_VIEW).waits(2);
    EXPECT_TRUE(player.sees("報名截止")) << player.reads();
}
