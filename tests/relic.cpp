#include "app/manager/screens/relic.h"
#include "app/manager/constants/items.h"
#include "copyBotHeroes.h"
#include "letters.h"
#include "message/login.pb.h"
#include "save/relic.pb.h"
#include "save/save.pb.h"
#include "screen.h"
#include <gtest/gtest.h>

namespace {

constexpr int64_t STONE = 23000; // a relic of three pieces, whose entries follow its own
constexpr int64_t PRICE = 2;     // of an attempt, in vitality

auto& artifacts(Player& player)
{
    return player.role().state.get<msg::QueryMyselfHeroRes>().artifacts();
}

/// How many of a piece all players together own.
int64_t totalAmount(Player& player, int64_t piece)
{
    int64_t sum = player.role().amount(piece);
    for (auto& bot : player.server->bots.all())
        sum += bot->amount(piece);
    return sum;
}

void protectOthers(Player& player, int64_t until)
{
    for (auto& bot : player.server->bots.all())
        bot->changeStats().set_relic_avoid_time(until);
}

}

TEST(Relic, CombinesFoundPieces)
{
    Player player({.has = {{ITEM_VITALITY_ENTRY, 40}}, .level = 32});
    player.opens(ROB_HOLY_EQUIP_VIEW, {.selectEntry = STONE}).taps("快速探索").waits(1).taps("一直找到湊齊為止");
    player.waits(12);
    for (int64_t piece = 1; piece <= 3; piece++)
        EXPECT_EQ(player.owns(STONE + piece), 1) << player.reads();
    // Each piece is found at the second attempt at the latest.
    EXPECT_LE(player.owns(ITEM_VITALITY_ENTRY), 40 - 3 * PRICE);
    EXPECT_GE(player.owns(ITEM_VITALITY_ENTRY), 40 - 6 * PRICE);
    player.tapsPicture("ui/close").waits(1).taps("合成").waits(3);
    ASSERT_EQ(artifacts(player).size(), 1) << player.reads();
    EXPECT_EQ(artifacts(player)[0].entry(), STONE);
    EXPECT_EQ(player.owns(STONE + 1), 0);
}

/// Some relics are only used up to strengthen others. What they bring isn't the player's experience.
TEST(Relic, TellsWhoseExperienceAMaterialBrings)
{
    constexpr int64_t POWDER = 25990;
    Player player({.level = 32});
    player.opens(ROB_HOLY_EQUIP_VIEW, {.selectEntry = POWDER}).waits(1);
    EXPECT_TRUE(player.sees("神器經驗")) << player.reads();
    EXPECT_FALSE(player.sees("團長經驗")) << player.reads();
}

/// The button that leads to the tea is where the one is that buys it.
TEST(Relic, SellsTeaToTiredPlayersInAHurry)
{
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 100}, {ITEM_VITALITY_ENTRY, 0}}, .level = 32});
    player.opens(ROB_HOLY_EQUIP_VIEW, {.selectEntry = STONE}).taps("快速探索").waits(1);
    player.taps(*screen::button("好")).taps(*screen::button("確定")).taps("確定").waits(1);
    EXPECT_EQ(player.owns(ITEM_VITALITY_PELLET_ENTRY), 1) << player.reads();
}

/// While one attempt of a series is unanswered, the player has to be able to end it.
TEST(Relic, StopsTheSearchOnASlowConnection)
{
    Player player({.has = {{ITEM_VITALITY_ENTRY, 100}}, .level = 32});
    player.opens(ROB_HOLY_EQUIP_VIEW, {.selectEntry = STONE}).taps("快速探索").waits(1);
    player.server->delay(2);
    player.taps("一直找到湊齊為止").waits(3);
    ASSERT_TRUE(player.sees("奪寶")) << player.reads();
    player.tapsPicture("ui/close").waits(.5);
    EXPECT_FALSE(player.sees("奪寶")) << player.reads();
}

/// A piece is robbed while the player puts the relic together.
TEST(Relic, ShowsWhichPieceIsGone)
{
    Player player({.has = {{STONE + 1, 1}, {STONE + 2, 1}, {STONE + 3, 1}}, .level = 32});
    player.opens(ROB_HOLY_EQUIP_VIEW, {.selectEntry = STONE}).waits(1);
    ASSERT_TRUE(player.sees("3/3")) << player.reads();
    player.server->delay(1.5);
    player.role().server.change(player.role(), [&] { return player.role().pay({{STONE + 1, 1}}) ? 0 : 1; });
    player.taps("合成").waits(4);
    EXPECT_TRUE(player.sees("2/3")) << player.reads();
}

TEST(Relic, MovesARobbedPieceOnce)
{
    Player player({.has = {{ITEM_VITALITY_ENTRY, 60}}, .level = 60, .prepare = copyBotHeroes});
    int64_t piece = STONE + 3; // the piece whose button is on top
    player.role().changeStats().set_relic_avoid_time(player.role().server.now() + 3600);
    protectOthers(player, 0);
    int64_t all = totalAmount(player, piece);
    ASSERT_GT(all, 0);
    player.opens(ROB_HOLY_EQUIP_VIEW, {.pieceEntry = piece}).taps("去搶").waits(2);
    for (int attempt = 0; attempt < 12 && !player.owns(piece); attempt++) {
        player.taps("搶").waits(1);
        if (player.sees("自己的保護就結束了。"))
            player.taps("去搶").waits(1);
        player.waits(2);
        if (attempt == 0) { // the fight can be replayed, which returns to the report
            player.tapsPicture("ui/func_replay").waitsFor([&] { return player.sees("繼續"); }, 600).waits(3);
            player.taps("繼續").waits(3);
            ASSERT_TRUE(player.sees("第1次")) << player.reads();
            player.tapsPicture("ui/close").waits(1);
            if (!player.owns(piece))
                player.taps("去搶").waits(2);
        } else if (player.sees("第1次")) {
            player.tapsPicture("ui/close").waits(1);
        }
    }
    EXPECT_EQ(player.owns(piece), 1) << player.reads();
    EXPECT_EQ(totalAmount(player, piece), all);
    EXPECT_EQ(player.role().stats().relic_avoid_time(), 0);
}

/// The reply is lost, but client and server have the same state afterwards.
TEST(Relic, KeepsThePiecesWhenTheConnectionBreaks)
{
    Player player({.has = {{ITEM_VITALITY_ENTRY, 60}}, .level = 60, .prepare = copyBotHeroes});
    int64_t piece = STONE + 3;
    protectOthers(player, 0);
    int64_t all = totalAmount(player, piece), before = player.owns(ITEM_VITALITY_ENTRY);
    player.opens(ROB_HOLY_EQUIP_VIEW, {.selectEntry = STONE}).taps("去搶").waits(2);
    player.server->delay(3);
    player.taps("搶").waits(1);
    player.server->cut();
    player.server->delay(0);
    player.waits(20);
    EXPECT_EQ(player.role().amount(ITEM_VITALITY_ENTRY), before - PRICE);
    EXPECT_EQ(player.owns(ITEM_VITALITY_ENTRY), before - PRICE);
    EXPECT_EQ(player.owns(piece), player.role().amount(piece));
    EXPECT_EQ(totalAmount(player, piece), all);
}

/// The attempt only costs the player's own protection.
TEST(Relic, RefusesToRobProtectedPlayers)
{
    Player player({.has = {{ITEM_VITALITY_ENTRY, 20}}, .level = 60, .prepare = copyBotHeroes});
    int64_t now = player.server->now();
    protectOthers(player, 0);
    player.changes([&](server::Player& role) { role.changeStats().set_relic_avoid_time(now + 3600); });
    player.opens(ROB_HOLY_EQUIP_VIEW, {.selectEntry = STONE}).taps("去搶").waits(2);
    protectOthers(player, now + 3600); // afterwards, because protected players aren't offered
    player.taps("搶").waits(1);
    EXPECT_TRUE(player.sees("他正在受保護")) << player.reads();
    EXPECT_EQ(player.owns(ITEM_VITALITY_ENTRY), 20);
    EXPECT_EQ(player.role().stats().relic_avoid_time(), 0);
}

/// An attempt in vain would cost the player's own protection.
TEST(Relic, OffersAThiefOnlyWithoutProtection)
{
    Player player({.level = 60, .prepare = copyBotHeroes});
    int64_t piece = STONE + 3;
    auto& thief = *player.server->bots.all()[0];
    thief.add(piece, 1);
    player.changes([&](server::Player& role) {
        (*role.state.change<save::Relics>().mutable_thieves())[piece] = thief.info().id();
    });
    protectOthers(player, player.server->now() + 3600);
    player.opens(ROB_HOLY_EQUIP_VIEW, {.pieceEntry = piece}).taps("去搶").waits(2);
    EXPECT_FALSE(player.sees(thief.info().nickname())) << player.reads();
    thief.changeStats().clear_relic_avoid_time();
    player.waits(6).taps("換一批").waits(2);
    EXPECT_TRUE(player.sees(thief.info().nickname())) << player.reads();
}

/// The first robbery ends the protection, so the next ones need no warning.
TEST(Relic, WarnsOfLosingTheProtectionOnce)
{
    constexpr const char* WARNING = "自己的保護就結束了";
    Player player({.has = {{ITEM_VITALITY_ENTRY, 20}}, .level = 60, .prepare = [](server::Player& role) {
                       role.changeStats().set_relic_avoid_time(role.server.now() + 3600);
                   }}); // with a weak line-up, which wins no piece
    protectOthers(player, 0);
    player.opens(ROB_HOLY_EQUIP_VIEW, {.selectEntry = STONE}).taps("去搶").waits(2);
    ASSERT_TRUE(player.sees(WARNING)) << player.reads();
    auto rob = screen::topmost([](vz::Node& node) { // `taps` would also find labels that only contain the word
        auto label = dynamic_cast<vz::Label*>(&node);
        return label && label->text() == "搶";
    });
    player.taps(*rob).waits(1).taps("去搶").waits(3).tapsPicture("ui/close").waits(2);
    EXPECT_TRUE(player.sees("換一批")) << player.reads();
    EXPECT_FALSE(player.sees(WARNING)) << player.reads();
}

/// The button of the tasks gets its red dot as soon as one is completed on this screen.
TEST(Relic, ShowsThatATaskIsComplete)
{
    Player player({.has = {{ITEM_VITALITY_ENTRY, 40}}, .level = 32});
    player.changes([](server::Player& role) {
        auto& attempts = *role.state.change<save::Relics>().mutable_tasks(0);
        attempts.set_progress(9); // of 10
    });
    player.opens(ROB_HOLY_EQUIP_VIEW, {.selectEntry = STONE}).waits(1);
    EXPECT_FALSE(screen::topmost(screen::showsPicture("ui/dot")));
    player.taps("快速探索").waits(1).taps("探索一次").waits(3).tapsPicture("ui/close").waits(1);
    EXPECT_TRUE(screen::topmost(screen::showsPicture("ui/dot")));
}

TEST(Relic, LimitsRobberiesByBots)
{
    constexpr int64_t BEFORE = 30, ROBBERY_MAIL = 149;
    for (bool isProtected : {false, true}) {
        SCOPED_TRACE(isProtected);
        Player player({.level = 40}); // with a weak line-up
        int64_t now = player.server->now(), piece = STONE + 1;
        player.changes([&](server::Player& role) {
            role.add(piece, BEFORE);
            role.changeStats().set_relic_avoid_time(now + (isProtected ? 100000 : 0));
        });
        int64_t all = totalAmount(player, piece);
        player.server->bots.catchUp(now + 7 * 3600);
        int64_t lost = BEFORE - player.role().amount(piece);
        EXPECT_LE(lost, 3);
        EXPECT_EQ(lost > 0, !isProtected);
        EXPECT_EQ(totalAmount(player, piece), all);
        EXPECT_EQ(countMails(player, ROBBERY_MAIL), lost);
    }
}

/// Without any piece, the player couldn't look for this relic any more. Robbers come all the same, which counts for his
/// tasks.
TEST(Relic, LeavesTheLastPieceOfAGoodRelic)
{
    constexpr int64_t PIECE = 24001;
    Player player({.has = {{PIECE, 1}}, .level = 40}); // with a weak line-up
    player.server->bots.catchUp(player.server->now() + 20 * 3600);
    EXPECT_EQ(player.role().amount(PIECE), 1);
    auto& robbers = player.role().state.get<save::Relics>().tasks(1);
    EXPECT_GT(robbers.progress(), 0);
}

/// The server can save no more of this player, and refuses to change anything.
TEST(Relic, CopiesNoPieceWhenTheLossIsRefused)
{
    Player player({.level = 40});
    int64_t piece = STONE + 1;
    player.changes([&](server::Player& role) {
        role.add(piece, 30);
        role.state.change<save::GuildGifts>().add_helpers()->set_name(std::string(5 << 20, 'x'));
    });
    player.waits(2);
    int64_t all = totalAmount(player, piece);
    player.server->bots.catchUp(player.server->now() + 7 * 3600);
    EXPECT_EQ(totalAmount(player, piece), all);
}

TEST(Relic, MergesTwoArtifactsIntoABetterOne)
{
    constexpr int64_t OLD_STONE = 23000, OLD_PEPPER = 23010, GOOD_STONE = 24000;
    Player player({.level = 60, .prepare = [](server::Player& role) {
                       for (int64_t entry : {OLD_STONE, OLD_PEPPER, OLD_PEPPER})
                           role.give(TYPE_ARTIFACT, entry, 1);
                       // An upgraded artifact must not be used.
                       role.state.change<msg::QueryMyselfHeroRes>().mutable_artifacts(1)->set_level(5);
                   }});
    player.opens(ROB_HOLY_EQUIP_VIEW, {}).taps("熔煉").waits(1).taps("舊磨刀石").waits(1).taps("舊胡椒罐").waits(1);
    player.server->cut(); // the choice survives a reconnection
    player.waits(3).taps("熔煉").waits(3);
    ASSERT_EQ(artifacts(player).size(), 2) << player.reads();
    EXPECT_EQ(artifacts(player)[0].level(), 5);
    EXPECT_EQ(artifacts(player)[1].entry(), GOOD_STONE);
}
