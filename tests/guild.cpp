#include "server/guild.h"
#include "advance_time.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/notices.h"
#include "app/manager/screens/guild.h"
#include "app/manager/screens/home.h"
#include "app/manager/screens/profile.h"
#include "app/manager/screens/store.h"
#include "app/models/RoleModel.h"
#include "app/models/UserModel.h"
#include "app/models/chat/ChatModel.h"
#include "app/models/guild/GuildModel.h"
#include "app/rules/protocol.h"
#include "app/rules/redPackets.h"
#include "labels.h"
#include "message/login.pb.h"
#include "message/player.pb.h"
#include "other_player.h"
#include "player.h"
#include "save/guildboss.pb.h"
#include "server/chat.h"
#include "table/functions.pb.h"
#include "table/stores.pb.h"
#include "vz/Date.h"
#include "vz/Text.h"
#include <gtest/gtest.h>

namespace {

Player::Options playerOptions()
{
    return {.has = {{ITEM_DIAMOND_ENTRY, 1000}, {ITEM_GUILD_TOKEN, 0}},
            .level = 60,
            .prepare = [](server::Player& role) { role.changeInfo().set_vip(15); }};
}

/// Joins a guild that takes everybody at once.
Player& joinGuild(Player& player)
{
    return player.opens(NO_GUILD_VIEW).waits(1).taps("快速加入").waits(2);
}

/// Applies to a guild that answers later.
Player& applyToGuild(Player& player)
{
    player.opens(NO_GUILD_VIEW).waits(1).taps("輸入公會名稱").types("破曉之盾").taps("搜尋").waits(1);
    return player.taps("申請加入").waits(.5);
}

/// Makes somebody a member without his doing.
void addMember(save::Guild& guild, server::Player& who, GuildJob job = MEMBER)
{
    who.server.change(who, [&] {
        server::addMember(who, guild, job);
        return server::updateMembership(who), 0;
    });
}

/// A guild that accepts nobody by itself, with another player as its only member, who then goes offline.
save::Guild& guildOfOther(Player& player)
{
    constexpr int64_t ANSWERS_LATER = 2;
    auto& guild = *server::guildById(*player.server, ANSWERS_LATER);
    guild.mutable_jobs()->clear();
    OtherPlayer leader(*player.server, "小華", 60);
    addMember(guild, *leader.self, LEADER);
    return guild;
}
}

TEST(Guild, CanBeFoundedAndDoResearch)
{
    Player player(playerOptions());
    player.opens(NO_GUILD_VIEW).waits(1).taps("建立公會").waits(1);
    player.taps("取個響亮的名字").types("測試旅團").taps("確定").waits(2);
    EXPECT_EQ(app.scene->getTopViewName(), "GuildView");
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 800);
    auto guild = server::guildOf(player.role());
    ASSERT_TRUE(guild);
    EXPECT_EQ(guild->record().name(), "測試旅團");

    player.opens(GUILD_HALL_VIEW).waits(1).taps("捐獻").waits(1);
    player.tapsPicture("ui/btn_small_yellow").waits(2);
    EXPECT_EQ(guild->record().donate_progress(), 30);
    EXPECT_EQ(player.owns(ITEM_GUILD_TOKEN), 100);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 770);

    // The guild researches a technology, then its members can learn it, which strengthens their heroes.
    int64_t power = player.role().info().ability();
    app.scene->popView();
    guild->mutable_record()->set_level(2); // the level that unlocks research
    player.changes([](server::Player&) {}).opens(GUILD_TECH_VIEW).waits(1);
    server::guildMoneyOf(*guild).set_amount(50);
    app.GuildModel->requestPlayerTechLevel(1);
    player.waits(1);
    EXPECT_EQ(player.owns(ITEM_GUILD_TOKEN), 100) << "the guild hasn't researched it yet";
    app.GuildModel->requestTechLevel(1);
    player.waits(1);
    app.GuildModel->requestPlayerTechLevel(1);
    player.waits(1);
    EXPECT_EQ(player.owns(ITEM_GUILD_TOKEN), 75);
    EXPECT_GT(player.role().info().ability(), power);
    EXPECT_EQ(server::guildMoneyOf(*guild).amount(), 0);
    guild->mutable_techs(0)->set_limit(5);
    app.GuildModel->GuildTechInfoReq();
    player.changes([](server::Player& role) { role.pay({{ITEM_GUILD_TOKEN, 75}}); }).waits(3);
    player.tapsPicture("ui/btn_small_yellow").waits(.5);
    EXPECT_TRUE(player.sees("公會幣不夠了")) << player.reads();
}

TEST(Guild, CanBeJoinedOnlyADayAfterLeavingAnother)
{
    Player player(playerOptions());
    joinGuild(player);
    EXPECT_EQ(app.scene->getTopViewName(), "GuildView");
    ASSERT_TRUE(app.roleModel->isInGuild());
    player.opens(GUILD_HALL_VIEW).waits(1).taps("成員").waits(1).taps("退出公會").waits(1).taps("確定").waits(2);
    EXPECT_EQ(app.scene->getTopViewName(), NO_GUILD_VIEW.name) << "the screen with all guilds";
    EXPECT_FALSE(app.roleModel->isInGuild());
    player.taps("快速加入").waits(1);
    EXPECT_FALSE(app.roleModel->isInGuild());
    player.taps("輸入公會名稱").types("夜航燈").taps("搜尋").waits(1).taps("申請加入").waits(.5);
    EXPECT_TRUE(player.sees("休息一天才能加入新公會"));

    // The player's new guild doesn't show the notice of the former one.
    ASSERT_FALSE(app.GuildModel->getGuildInfo()->info.notice().empty());
    player.server->setTime(player.server->now() + 2 * vz::DAY);
    player.waits(2);
    app.GuildModel->CreateGuildReq("新公會");
    player.waits(2);
    ASSERT_TRUE(app.roleModel->isInGuild());
    EXPECT_EQ(app.GuildModel->getGuildInfo()->info.notice(), "");
}

/// The list that the screen has loaded at first comes late, when the player has already searched for a name.
TEST(Guild, ShowsOnlyWhatTheNewestSearchHasFound)
{
    Player player(playerOptions());
    player.server->delay(4);
    player.opens(NO_GUILD_VIEW).taps("輸入公會名稱").types("夜航燈").taps("搜尋").waits(10);
    EXPECT_TRUE(player.sees("Lv.9")) << player.reads();
    EXPECT_FALSE(player.sees("白鷺旅團"));
}

/// After a lost connection the server repeats the notice that somebody has left, which is meant for others.
TEST(Guild, TellsNobodyOfHisOwnLeaving)
{
    Player player(playerOptions());
    joinGuild(player);
    app.GuildModel->ExitGuildReq();
    player.waits(2).server->cut();
    player.waitsFor([] { return !app.userModel->isLogin(); });
    player.waitsFor([] { return app.userModel->isLogin(); });
    EXPECT_FALSE(player.sees("你已經不在這間公會了")) << player.reads();
}

TEST(Guild, TellsALeaderWhatHisLeavingEnds)
{
    Player player(playerOptions());
    app.GuildModel->CreateGuildReq("新團");
    player.waits(1).opens(GUILD_HALL_VIEW).taps("成員").waits(1).taps("退出公會").waits(1);
    EXPECT_TRUE(player.sees("公會就解散")) << player.reads();
    player.taps("取消").waits(1);
    OtherPlayer member(*player.server, "小華", 60);
    msg::ApplyGuildReq request;
    request.set_guild_id(server::guildIdOf(player.role()));
    member.ask<msg::ApplyGuildRes>(request);
    app.GuildModel->manageApply(member.self->info().id(), true);
    player.waits(1).taps("退出公會").waits(1);
    EXPECT_TRUE(player.sees("只有新會長能再交還給你")) << player.reads();
}

/// The leader leaves, and the member who would follow him has stopped playing.
TEST(Guild, IsHandedToSomebodyWhoStillPlays)
{
    Player player(playerOptions());
    app.GuildModel->CreateGuildReq("新團");
    player.waits(1);
    auto join = [&player](OtherPlayer& member) {
        msg::ApplyGuildReq request;
        request.set_guild_id(server::guildIdOf(player.role()));
        member.ask<msg::ApplyGuildRes>(request);
        app.GuildModel->manageApply(member.self->info().id(), true);
        player.waits(1);
    };
    auto gone = std::make_unique<OtherPlayer>(*player.server, "小華", 60);
    join(*gone);
    gone.reset();
    player.server->setTime(player.server->now() + 60 * vz::DAY);
    player.waits(20);
    OtherPlayer active(*player.server, "小芳", 60);
    join(active);
    auto& guild = *server::guildById(*player.server, server::guildIdOf(player.role()));
    ASSERT_EQ(guild.jobs().size(), 3u);
    app.GuildModel->ExitGuildReq();
    player.waits(1);
    EXPECT_EQ(server::leaderOf(guild), active.self->info().id());
}

/// Bots have three applications at most. Those to guilds that nobody leads any more would keep them from new guilds.
TEST(Guild, BotsTakeBackApplicationsThatNobodyAnswers)
{
    Player player(playerOptions());
    auto& guild = guildOfOther(player);
    player.server->setTime(player.server->now() + vz::DAY);
    player.waits(20);
    ASSERT_GT(guild.applies_size(), 0);
    player.server->setTime(player.server->now() + 40 * vz::DAY);
    player.waits(20);
    EXPECT_EQ(guild.applies_size(), 0);

    // It accepts strong players by itself, but no bot is as strong.
    guild.set_is_auto_approve(true);
    guild.set_auto_apply_level(80);
    player.server->setTime(player.server->now() + vz::DAY);
    player.waits(20);
    EXPECT_EQ(guild.applies_size(), 0);
}

/// The wait after leaving a guild ends while the player looks at the list.
TEST(Guild, OffersToApplyAsSoonAsTheWaitIsOver)
{
    constexpr const char* APPLY = "申請加入";
    auto options = playerOptions();
    options.prepare = [](server::Player& role) {
        role.state.change<save::GuildLife>().set_quit_time(role.server.now() - vz::DAY + 10);
    };
    Player player(options);
    player.opens(NO_GUILD_VIEW).waits(1);
    ASSERT_TRUE(screen::button(APPLY)) << player.reads();
    EXPECT_TRUE(screen::button(APPLY)->gray);
    player.waits(10);
    EXPECT_FALSE(screen::button(APPLY)->gray);
}

/// The price is red until the player has enough gold.
TEST(Guild, ShowsWhichDonationsCanBePaid)
{
    auto options = playerOptions();
    options.has.push_back({ITEM_GOLD_ENTRY, 0});
    Player player(options);
    joinGuild(player);
    player.opens(GUILD_HALL_VIEW).waits(1).taps("捐獻").waits(1);
    auto red = colorOf("30,000");
    player.changes([](server::Player& role) { role.add(ITEM_GOLD_ENTRY, 30'000); }).waits(1);
    EXPECT_FALSE(colorOf("30,000") == red);
}

TEST(Guild, ShowsWhichResearchCanBePaid)
{
    Player player(playerOptions());
    joinGuild(player).opens(GUILD_TECH_VIEW).waits(1);
    auto red = colorOf("25");
    player.changes([](server::Player& role) { role.add(ITEM_GUILD_TOKEN, 25); }).waits(1);
    EXPECT_FALSE(colorOf("25") == red) << player.reads();
}

/// If the list moved, a tap would answer another applicant.
TEST(Guild, KeepsTheListOfApplicationsInPlaceWhenAnotherArrives)
{
    Player player(playerOptions());
    OtherPlayer other(*player.server, "小華", 60);
    app.GuildModel->CreateGuildReq("滿堂");
    player.waits(1);
    auto guild = server::guildOf(player.role());
    guild->clear_applies();
    for (auto& bot : player.server->bots.all())
        if (!server::guildIdOf(*bot) && guild->applies_size() < 12)
            guild->add_applies()->set_owner(bot->info().id());
    player.opens(GUILD_HALL_VIEW).waits(1).taps("審核").waits(1);
    auto list = [] {
        return dynamic_cast<vz::ScrollView*>(
            screen::topmost([](vz::Node& node) { return dynamic_cast<vz::ScrollView*>(&node) != nullptr; }));
    };
    list()->scrollTo(50);
    float offset = list()->offset();
    auto count = app.GuildModel->getGuildInfo()->applies.size();
    msg::ApplyGuildReq request;
    request.set_guild_id(guild->record().id());
    other.ask<msg::ApplyGuildRes>(request);
    player.waits(1);
    EXPECT_GT(app.GuildModel->getGuildInfo()->applies.size(), count);
    EXPECT_GT(offset, 0);
    EXPECT_EQ(list()->offset(), offset);
}

/// The next applicant moves up under the finger, after a withdrawal or while the player impatiently taps again.
TEST(Guild, RefusesOnlyThoseWhomThePlayerHasSeen)
{
    Player player(playerOptions());
    OtherPlayer first(*player.server, "小華", 60), second(*player.server, "小芳", 60),
        third(*player.server, "小美", 60);
    app.GuildModel->CreateGuildReq("滿堂");
    player.waits(1);
    auto guild = server::guildOf(player.role());
    guild->clear_applies();
    msg::ApplyGuildReq application;
    application.set_guild_id(guild->record().id());
    for (auto applicant : {&first, &second, &third})
        applicant->ask<msg::ApplyGuildRes>(application);
    player.opens(GUILD_HALL_VIEW).waits(1).taps("審核").waits(1);
    auto name = screen::topmost(screen::shows("小華"));
    auto refuse = screen::button("拒絕");
    ASSERT_TRUE(name && refuse) << player.reads();
    vz::Vec2 at{refuse->onScreen(refuse->center()).x, name->onScreen({}).y};
    msg::GuildCancelApplyReq withdrawal;
    withdrawal.set_guild_id(guild->record().id());
    first.ask<msg::GuildCancelApplyRes>(withdrawal);
    player.waitsFor([&] { return !player.sees("小華"); });
    vz::Stage::get().tap(at);
    player.waits(1);
    EXPECT_EQ(guild->applies_size(), 2);
    player.server->delay(.6);
    for (int i = 0; i < 2; i++) {
        vz::Stage::get().tap(at);
        player.waits(.7);
    }
    EXPECT_EQ(guild->applies_size(), 1);
}

/// When the player goes back from another screen, he doesn't see the guild's screens any more.
TEST(Guild, ClosesItsScreensWhenThePlayerIsRemoved)
{
    Player player(playerOptions());
    joinGuild(player).opens(GUILD_HALL_VIEW).opens(STORE_VIEW, {});
    player.changes([](server::Player& role) { server::guildOf(role)->mutable_jobs()->erase(role.info().id()); });
    player.waits(1);
    EXPECT_EQ(app.scene->getTopViewName(), STORE_VIEW.name);
    player.goesBack().waits(1);
    EXPECT_EQ(app.scene->getTopViewName(), HOME_VIEW.name) << player.reads();
}

/// Another guild has accepted the player while the server was being restarted.
TEST(Guild, ClosesItsScreensWhenThePlayerIsRemovedOnceMore)
{
    Player player(playerOptions());
    joinGuild(player);
    auto remove = [](server::Player& role) { server::guildOf(role)->mutable_jobs()->erase(role.info().id()); };
    player.changes(remove).waits(1).server->delay(3);
    player.waits(.1).changes(
        [](server::Player& role) { server::addMember(role, *server::guildById(role.server, 2), MEMBER); });
    player.restartsServer(2).waits(8).opens(GUILD_VIEW).changes(remove).waits(1);
    EXPECT_EQ(app.scene->getTopViewName(), HOME_VIEW.name) << player.reads();
}

/// Guilds that have closed before they answered don't count among the player's open applications.
TEST(Guild, AcceptsFurtherApplicationsAfterOthersHaveClosed)
{
    constexpr int64_t CLOSED = 1001, OPEN = 2;
    Player player(playerOptions());
    player.changes([](server::Player& role) {
        for (int64_t guild : {CLOSED, CLOSED + 1, CLOSED + 2})
            role.state.change<save::GuildLife>().add_asked(guild);
    });
    app.GuildModel->ApplyGuildReq(OPEN);
    player.waits(1);
    EXPECT_EQ(std::ranges::count(player.role().state.get<save::GuildLife>().asked(), OPEN), 1) << player.reads();
}

/// The list of guilds still shows the application that has just been refused.
TEST(Guild, CanBeAskedAgainAfterARefusal)
{
    constexpr int64_t ASKED = 2; // doesn't accept everybody at once
    Player player(playerOptions());
    applyToGuild(player).changes([](server::Player& role) {
        role.state.change<save::GuildLife>().clear_asked();
        server::guildById(role.server, ASKED)->clear_applies();
    });
    player.taps("取消申請").waits(.5).taps("申請加入").waits(.5);
    EXPECT_TRUE(player.sees("取消申請")) << player.reads();
    EXPECT_EQ(server::guildById(*player.server, ASKED)->applies_size(), 1);
}

/// An application is answered even if the player has left the game.
TEST(Guild, AcceptsApplicationsOfOfflinePlayers)
{
    Player player(playerOptions());
    applyToGuild(player);
    ASSERT_FALSE(app.roleModel->isInGuild());
    player.restartsServer(5).waits(25);
    EXPECT_TRUE(app.roleModel->isInGuild()) << player.reads();
}

TEST(Guild, IsNamedInTheOpenProfileAsSoonAsItAcceptsThePlayer)
{
    Player player(playerOptions());
    applyToGuild(player).goesBack().waits(1).opensPanel(PLAYER_INFO_SET_PANEL);
    ASSERT_TRUE(player.sees("還沒加入")) << player.reads();
    player.waits(30);
    EXPECT_TRUE(player.sees("破曉之盾")) << player.reads();
}

/// Messages of a guild's chat are only sent to its members.
TEST(Guild, SendsItsChatOnlyToMembers)
{
    Player player(playerOptions());
    joinGuild(player);
    auto say = [&](const char* words) {
        auto speaker = player.server->bots.ofGuild(server::guildOf(player.role())->record().id()).front();
        msg::ClientTalkMessage line;
        line.set_message_entry(NOTICE_ENTRY_TEXT);
        line.add_args(words);
        server::say(*speaker, server::GUILD, line);
    };
    auto received = [] { return app.chatModel->getChatMessageByType(scene::GUILD); };
    say("老公會的秘密");
    player.waits(1);
    ASSERT_FALSE(received().empty());
    app.GuildModel->ExitGuildReq();
    player.waits(1);
    EXPECT_TRUE(received().empty());
    player.server->setTime(player.server->now() + 2 * 24 * server::HOUR);
    player.waits(2);
    app.GuildModel->CreateGuildReq("新公會");
    player.waits(1);
    app.GuildModel->requestApplyAuto(true, 0, 0);
    player.waits(90);
    say("新公會的招呼");
    player.waits(1);
    EXPECT_EQ(received().back().args(0), "新公會的招呼");
    for (auto& line : received())
        EXPECT_NE(line.args(0), "老公會的秘密");
}

TEST(Guild, RefusesInvalidNames)
{
    Player player(playerOptions());
    std::string existing = server::guildById(*player.server, 1)->record().name();
    for (auto& [name, answer] : {std::pair(existing, "這個名字已經有公會用了"),
                                 {existing + "\u200b", "這個名字已經有公會用了"},
                                 {"\u3000\u200b", "公會名要有一到十個字"}}) {
        app.GuildModel->CreateGuildReq(name);
        player.waits(.5);
        EXPECT_TRUE(player.sees(answer)) << player.reads();
    }
    EXPECT_FALSE(server::guildOf(player.role()));
}

TEST(Guild, LeaderCanMailAllMembers)
{
    Player player(playerOptions());
    player.opens(NO_GUILD_VIEW).waits(1).taps("建立公會").waits(1);
    player.taps("取個響亮的名字").types("測試旅團").taps("確定").waits(2);
    player.opens(GUILD_HALL_VIEW).waits(1).taps("公告").waits(1).taps("群發信件").waits(1);
    player.taps("寫給大家的話").types("今晚集合\n記得帶燈").taps("送出").waits(1);
    EXPECT_EQ(player.role().state.get<save::Letters>().unread().rbegin()->body(), "今晚集合\n記得帶燈");
}

/// The leader only accepts applications and donates once a day. The bots do the rest.
TEST(Guild, GrowsWithDailyCare)
{
    constexpr int64_t DAYS = 14, MANY_DIAMONDS = 3;
    auto options = playerOptions();
    options.has[0].amount = 5000;
    Player player(options);
    app.GuildModel->CreateGuildReq("勤快的人");
    player.waits(60);
    auto guild = server::guildOf(player.role());
    for (int64_t day = 0; day < DAYS; day++) {
        app.GuildModel->EnterGuildReq();
        app.GuildModel->guildApplyListReq();
        player.waits(1);
        auto waiting = app.GuildModel->getGuildInfo()->applies;
        for (auto& applicant : waiting)
            app.GuildModel->manageApply(applicant.owner(), true);
        app.GuildModel->requestDonate(MANY_DIAMONDS);
        player.waits(1);
        player.server->setTime(player.server->now() + 24 * server::HOUR);
        player.waits(10);
    }
    EXPECT_GE(guild->record().level(), 5) << guild->record().exp(); // by donations alone, without the training
    EXPECT_GE(guild->jobs().size(), 15);
    EXPECT_EQ(app.roleModel->getRoleStats().guild_level(), guild->record().level());
    EXPECT_TRUE(app.roleModel->isOpen(FUNCTION_GUILD_TECH));

    // All members together donate enough for the first box each day.
    player.opens(GUILD_HALL_VIEW).waits(1);
    player.server->setTime(vz::startOfDay(player.server->now()) + 23 * server::HOUR);
    player.waits(2);
    EXPECT_GT(app.GuildModel->getGuildInfo()->info.donate_progress(), 250)
        << "the open screen shows the others' donations";
}

/// In a full guild the bots' donations unlock all four boxes by the evening.
TEST(Guild, BotsDonateEnoughForTheLastBox)
{
    constexpr int64_t LAST_BOX = 4;
    Player player({.level = 30});
    player.server->setTime(player.server->now() + 30 * vz::DAY);
    player.changes([](server::Player& role) {
        auto& guild = *server::guildById(role.server, 1);
        server::addMember(role, guild, MEMBER);
        for (auto& bot : role.server.bots.all())
            if (std::ssize(guild.jobs()) < server::maxMembers(guild) && !server::guildIdOf(*bot))
                (*guild.mutable_jobs())[bot->info().id()] = MEMBER;
        server::updateMembership(role);
    });
    player.server->setTime(vz::startOfDay(player.server->now() + vz::DAY) + 20 * server::HOUR);
    player.waits(5);
    int64_t before = player.owns(ITEM_DIAMOND_ENTRY);
    app.GuildModel->requestGetDonateBoxReward(LAST_BOX);
    player.waits(1);
    EXPECT_GT(player.owns(ITEM_DIAMOND_ENTRY), before) << server::guildOf(player.role())->record().donate_progress();
}

/// A new level, for which each box needs more, doesn't close those that are full.
TEST(Guild, KeepsFullBoxesOpenWhenItReachesANewLevel)
{
    constexpr int64_t ENOUGH_FOR_THE_FIRST = 250, MOST = 3;
    auto options = playerOptions();
    options.has.push_back({ITEM_GOLD_ENTRY, 0});
    Player player(options);
    app.GuildModel->CreateGuildReq("新手");
    player.opens(GUILD_HALL_VIEW).waits(1);
    auto guild = server::guildOf(player.role());
    guild->mutable_record()->set_donate_progress(ENOUGH_FOR_THE_FIRST - 50);
    guild->mutable_record()->set_exp(599);
    app.GuildModel->requestDonate(MOST);
    player.waits(1);
    ASSERT_EQ(guild->record().level(), 2);
    EXPECT_EQ(guild->record().donate_progress(), ENOUGH_FOR_THE_FIRST);
    EXPECT_EQ(app.GuildModel->getDonateProInfo().front().points, ENOUGH_FOR_THE_FIRST);
    app.GuildModel->requestGetDonateBoxReward(1);
    player.waits(1);
    EXPECT_GT(player.owns(ITEM_GOLD_ENTRY), 0) << player.reads();
}

/// Once, also if the guild goes on without him for a day, and nothing for a day on which he gave nothing.
TEST(Guild, MailsBoxesThatFillAfterADonorHasLeft)
{
    constexpr int64_t ENOUGH_FOR_THE_FIRST = 250, A_LITTLE_GOLD = 1;
    auto options = playerOptions();
    options.has.push_back({ITEM_GOLD_ENTRY, 30000});
    Player player(options);
    app.GuildModel->CreateGuildReq("夜班");
    player.waits(1);
    app.GuildModel->requestDonate(A_LITTLE_GOLD);
    player.waits(1);
    auto& role = player.role();
    auto& guild = *server::guildOf(role);
    (*guild.mutable_jobs())[server::Bots::FIRST_ID] = MEMBER; // donates every day
    player.restartsGame();
    for (int day = 1; day <= 3; day++) {
        guild.mutable_record()->set_donate_progress(ENOUGH_FOR_THE_FIRST);
        player.server->setTime(player.server->now() + vz::DAY);
        player.waits(10);
        if (day == 2)
            player.signsIn().waits(1);
    }
    auto hall = std::to_string(tables().getFunctionByEntry(FUNCTION_GUILD_HALL)->name());
    EXPECT_EQ(std::ranges::count(role.state.get<save::Letters>().unread(), hall, &msg::ClientMail::body), 1);
}

/// Those that he hasn't opened himself.
TEST(Guild, MailsTheBoxesThatADonorLeavesBehind)
{
    constexpr int64_t ENOUGH_FOR_ALL = 10000, A_LITTLE_GOLD = 1, DIAMONDS_IN_THE_LAST_THREE = 20 + 30 + 40;
    auto options = playerOptions();
    options.has.push_back({ITEM_GOLD_ENTRY, 30000});
    Player player(options);
    joinGuild(player);
    app.GuildModel->requestDonate(A_LITTLE_GOLD);
    player.waits(1);
    server::guildOf(player.role())->mutable_record()->set_donate_progress(ENOUGH_FOR_ALL);
    app.GuildModel->requestGetDonateBoxReward(1);
    player.waits(1);
    app.GuildModel->ExitGuildReq();
    player.waits(1);
    ASSERT_FALSE(server::guildOf(player.role()));
    int64_t diamonds = 0;
    for (auto& prize : player.role().state.get<save::Letters>().unread().rbegin()->prizes())
        diamonds += prize.refer() == ITEM_DIAMOND_ENTRY ? prize.amount() : 0;
    EXPECT_EQ(diamonds, DIAMONDS_IN_THE_LAST_THREE);
}

/// Several requests at once: each reply must be applied to the right entry.
TEST(Guild, HandlesSeveralRepliesAtOnce)
{
    Player player(playerOptions());
    app.GuildModel->CreateGuildReq("急性子");
    player.waits(1);
    auto guild = server::guildOf(player.role());
    guild->clear_applies();
    auto others = player.server->bots.all();
    for (size_t i = 0; i < 3; i++) {
        guild->add_applies()->set_owner(others[i]->info().id());
        guild->mutable_applies()->rbegin()->set_name(others[i]->info().nickname());
    }
    for (auto& tech : *guild->mutable_techs())
        tech.set_limit(5);
    guild->mutable_record()->set_level(2); // research is unlocked at this level
    player.changes([](server::Player& role) { role.add(ITEM_GUILD_TOKEN, 1000); });
    player.opens(GUILD_HALL_VIEW).waits(1);
    app.GuildModel->guildApplyListReq();
    app.GuildModel->GuildTechInfoReq();
    app.GuildModel->requestPlayerTechLevel(1);
    player.waits(1);

    player.server->delay(1);
    for (int tech : {1, 2})
        app.GuildModel->requestPlayerTechLevel(tech);
    for (int i : {0, 1})
        app.GuildModel->manageApply(others[static_cast<size_t>(i)]->info().id(), false);
    player.waits(4);
    EXPECT_EQ(app.GuildModel->getTechInfo().at(1), 2);
    EXPECT_EQ(app.GuildModel->getTechInfo().at(2), 1);
    ASSERT_EQ(app.GuildModel->getGuildInfo()->applies.size(), 1);
    EXPECT_EQ(app.GuildModel->getGuildInfo()->applies[0].owner(), others[2]->info().id());

    // An application that another officer has accepted disappears from the list.
    guild->clear_applies();
    app.GuildModel->manageApply(others[2]->info().id(), true);
    player.waits(4);
    EXPECT_TRUE(app.GuildModel->getGuildInfo()->applies.empty());
}

TEST(Guild, AsksBeforeAppointingSomebody)
{
    Player player(playerOptions());
    app.GuildModel->CreateGuildReq("我的公會");
    player.waits(90); // until the first applications have come
    auto guild = server::guildOf(player.role());
    auto jobOf = [&](int64_t id) { return guild->jobs().at(id); };
    auto all = player.server->bots.all();
    int64_t other = (*std::ranges::find(all, 0, [](auto& who) { return server::guildIdOf(*who); }))->info().id();
    guild->clear_applies();
    guild->add_applies()->set_owner(other);
    app.GuildModel->requestApplyAuto(true, 0, 0);
    player.waits(1);
    ASSERT_EQ(guild->jobs().size(), 2) << "earlier applications are accepted too";
    player.opens(GUILD_HALL_VIEW).waits(1).taps("成員").waits(1).taps("任命").waits(.5).taps("副會長").waits(.5);
    EXPECT_EQ(jobOf(other), MEMBER);
    player.taps("確定").waits(1);
    EXPECT_EQ(jobOf(other), VICE_LEADER);

    // A leader who hands over the guild becomes a member.
    app.GuildModel->GuildAppointReq(other, LEADER);
    player.waits(1);
    EXPECT_EQ(jobOf(player.role().info().id()), MEMBER);
    EXPECT_EQ(app.roleModel->getRoleStats().guild_job(), MEMBER);

    // A leader can't push all letters out of a member's mail box by giving him one job after another.
    constexpr int MANY = 45, MOST = 35;
    (*guild->mutable_jobs())[player.role().info().id()] = LEADER;
    for (int i = 0; i < MANY; i++) {
        app.GuildModel->GuildAppointReq(other, i % 2 ? MEMBER : SENIOR);
        player.waits(.1);
    }
    EXPECT_LE(player.server->player(other)->state.get<save::Letters>().unread_size(), MOST);
}

/// The server checks the rights of each job.
TEST(Guild, ChecksTheRightsOfMembers)
{
    Player player(playerOptions());
    joinGuild(player);
    auto guild = server::guildOf(player.role());
    ASSERT_TRUE(guild);
    auto notice = guild->record().notice();
    auto count = guild->jobs().size();
    int64_t leader = 0;
    for (auto& [id, job] : guild->jobs())
        if (job == LEADER)
            leader = id;
    app.GuildModel->EditGuildNoticeReq("都聽我的");
    app.GuildModel->GuildKickReq(leader);
    app.GuildModel->GuildAppointReq(player.role().info().id(), LEADER);
    app.GuildModel->requestTechLevel(1);
    player.waits(1);
    EXPECT_EQ(guild->record().notice(), notice);
    EXPECT_EQ(guild->jobs().size(), count);
    EXPECT_EQ(guild->jobs().at(leader), LEADER);
}

/// Somebody else appoints the player, who stands in the hall.
TEST(Guild, ShowsANewJobInTheOpenHall)
{
    Player player(playerOptions());
    joinGuild(player).opens(GUILD_HALL_VIEW).waits(1).taps("成員").waits(1);
    EXPECT_FALSE(player.sees("審核") || player.sees("請離")) << player.reads();
    player.changes(
        [](server::Player& role) { (*server::guildOf(role)->mutable_jobs())[role.info().id()] = VICE_LEADER; });
    player.waits(1);
    EXPECT_TRUE(player.sees("審核")) << "the page with applications";
    EXPECT_TRUE(player.sees("請離")) << "the button beside other members";
}

/// The box is small, so a tap on the words beside it counts, too.
TEST(Guild, AcceptsApplicationsByItselfAfterATapOnTheWords)
{
    Player player(playerOptions());
    app.GuildModel->CreateGuildReq("新團");
    player.waits(1);
    auto& guild = *server::guildOf(player.role());
    bool before = guild.is_auto_approve();
    player.opens(GUILD_HALL_VIEW).waits(1).taps("成員").waits(1).taps("審核").waits(1);
    player.taps("加入設定").taps("自動批准").goesBack().waits(1);
    EXPECT_NE(guild.is_auto_approve(), before);
}

/// Open lists follow what other players do.
TEST(Guild, ShowsOtherMembersActionsAtOnce)
{
    Player player(playerOptions());
    joinGuild(player);
    auto& guild = *server::guildOf(player.role());
    guild.set_is_auto_approve(false);
    OtherPlayer member(*player.server, "小華", 60), applicant(*player.server, "小芳", 60);
    addMember(guild, player.role(), VICE_LEADER);
    addMember(guild, *member.self);
    player.server->change(*member.self, [&] { return member.self->add(ITEM_DIAMOND_ENTRY, 5000), 0; });

    player.opens(GUILD_HALL_VIEW).waits(1).taps("成員").waits(1);
    msg::ChangeNicknameReq renaming;
    renaming.set_new_nickname("改名的小華");
    member.ask<msg::ChangeNicknameRes>(renaming);
    player.waits(1);
    EXPECT_TRUE(player.sees("改名的小華")) << player.reads();

    player.taps("審核").waits(1);
    msg::ApplyGuildReq application;
    application.set_guild_id(guild.record().id());
    applicant.ask<msg::ApplyGuildRes>(application);
    player.waits(1);
    EXPECT_TRUE(player.sees("小芳")) << player.reads();

    constexpr int64_t MANY_DIAMONDS = 3;
    auto& tech = *guild.mutable_techs(0);
    tech.set_limit(6);
    (*guild.mutable_jobs())[member.self->info().id()] = VICE_LEADER;
    player.opens(GUILD_TECH_VIEW).waits(1);
    msg::GuildDonateReq donation;
    donation.set_class_(MANY_DIAMONDS);
    member.ask<msg::GuildDonateRes>(donation);
    player.waits(1);
    EXPECT_TRUE(player.sees(vz::formatThousands(server::guildMoneyOf(guild).amount()))) << player.reads();
    server::guildMoneyOf(guild).set_amount(5000);
    msg::GuildTechLimitUpReq research;
    research.set_entry(tech.tech_entry());
    member.ask<msg::GuildTechLimitUpRes>(research);
    player.waits(1);
    EXPECT_TRUE(player.sees("等級 0/7")) << player.reads();

    constexpr int64_t SMALL_PACKET = 4;
    player.opens(GUILD_ROB_PACKET_VIEW).waits(1);
    msg::GuildGrantRedPacketsReq gift;
    gift.set_red_entry(SMALL_PACKET);
    member.ask<msg::GuildGrantRedPacketsRes>(gift);
    player.waits(1);
    EXPECT_TRUE(player.sees("改名的小華")) << player.reads();
    EXPECT_FALSE(player.sees("搶光了"));
    auto& packet = *player.server->state.change<save::GuildShares>(guild.record().id()).mutable_packets()->rbegin();
    packet.mutable_shares()->Truncate(1);
    msg::GuildRobRedPacketsReq grab;
    grab.set_red_packet_id(packet.info().red_packet_id());
    member.ask<msg::GuildRobRedPacketsRes>(grab);
    player.waits(1);
    EXPECT_TRUE(player.sees("搶光了")) << player.reads();
}

/// A client that changes its avatar again and again doesn't flood the other members.
TEST(Guild, NotifiesMembersOfNewAvatarsAtALimitedRate)
{
    Player player(playerOptions());
    OtherPlayer member(*player.server, "小華", 60);
    auto& guild = *server::guildById(*player.server, 1);
    for (auto who : {&player.role(), member.self.get()})
        addMember(guild, *who);
    player.waits(1);
    int notices = 0;
    vz::Owner listener;
    listener.listen(app.sockets->events, EVENT_DATA, [&](const Reply& reply) {
        notices += dynamic_cast<const msg::GuildInfoChangeNotify*>(&reply.body) != nullptr;
    });
    auto takeAvatar = [&](int hero) { // returns the reply's status
        msg::ChangeAvatarReq request;
        request.set_avatar_entry(member.self->state.get<msg::QueryMyselfHeroRes>().heroes(hero).entry());
        int status = 0;
        member.ask<msg::ChangeAvatarRes>(request, &status);
        return status;
    };
    for (int hero : {1, 1, 1})
        EXPECT_EQ(takeAvatar(hero), 0);
    player.waits(1);
    EXPECT_EQ(notices, 1);
    int refused = 0;
    for (int i = 0; i < 50; i++)
        refused += takeAvatar(i % 2) != 0;
    EXPECT_GT(refused, 10);
    player.waits(1);
    notices = 0;
    player.server->cut();
    player.waits(8);
    EXPECT_EQ(notices, 1) << "only the newest is repeated";
}

/// A client that subscribes again and again doesn't fill the server's memory.
TEST(Guild, KeepsOneSubscriptionForEachScreen)
{
    Player player;
    OtherPlayer other(*player.server, "小華", 60);
    for (int i = 0; i < 3; i++)
        for (int screen : {proto::MSG_GUILD_INFO, proto::MSG_GVE_INFO}) {
            msg::SubscribeReq request;
            request.set_msg(screen);
            other.send(request);
        }
    other.step();
    EXPECT_EQ(other.self->state.get<save::GuildLife>().counters_size(), 1);
    EXPECT_EQ(other.self->state.get<save::GuildTraining>().counters_size(), 1);
}

TEST(Guild, MembersExchangeStonesAndSharePackets)
{
    Player player(playerOptions());
    joinGuild(player);
    player.opens(GUILD_EXCHANGE_VIEW).waits(1);
    auto& exchanges = app.GuildModel->getExchanges();
    ASSERT_FALSE(exchanges.empty());
    auto [member, exchange] = *exchanges.begin();
    int64_t before = player.owns(exchange.hero_stone());
    app.GuildModel->GuildExchangeGiveReq(member, exchange.hero_stone());
    player.waits(1);
    EXPECT_EQ(app.GuildModel->getRestSupport(), before ? 4 : 5) << "only owned stones can be given";
    EXPECT_EQ(exchanges.at(member).rest_cnt(), exchange.rest_cnt() - (before ? 1 : 0))
        << "a refused gift must be undone";
    player.changes([&](server::Player& role) { role.add(exchange.hero_stone(), 1); }).waits(1);
    int64_t giftsLeft = app.GuildModel->getRestSupport();
    app.GuildModel->GuildExchangeGiveReq(member, exchange.hero_stone());
    player.waits(1);
    EXPECT_EQ(app.GuildModel->getRestSupport(), giftsLeft - 1);
    EXPECT_EQ(player.owns(exchange.hero_stone()), before ? before - 1 : 0);
    EXPECT_TRUE(player.server->player(member)->state.get<save::GuildGifts>().helpers().empty()) << "nobody reads them";

    // Gifts of others arrive as notifications with the progress.
    int64_t rest = exchanges.at(member).rest_cnt(), wanted = GuildModel::stonesWanted(exchanges.at(member));
    msg::GuildExchangeNotify notify;
    notify.set_valid(true);
    *notify.mutable_exchange() = exchange;
    notify.mutable_exchange()->set_progress(exchange.progress() + exchange.rest_cnt() - rest + 1);
    notify.mutable_exchange()->set_rest_cnt(rest + 9);
    player.role().send(notify);
    player.waits(1);
    EXPECT_EQ(exchanges.at(member).rest_cnt(), rest);
    EXPECT_EQ(GuildModel::stonesWanted(exchanges.at(member)), wanted - 1);
    player.changes([&](server::Player& role) { role.add(exchange.hero_stone(), 1); }).waits(1);
    app.GuildModel->GuildExchangeGiveReq(member, exchange.hero_stone());
    player.waits(1);
    EXPECT_EQ(GuildModel::stonesWanted(exchanges.at(member)), wanted - 2);
    app.scene->popView();

    player.opens(GUILD_ROB_PACKET_VIEW).waits(1);
    auto& packets = app.GuildModel->getRedPacketsDatas();
    ASSERT_FALSE(packets.empty());
    int64_t packet = packets.begin()->first, diamonds = player.owns(ITEM_DIAMOND_ENTRY);
    for (int i = 0; i < 2; i++) {
        app.GuildModel->GuildRobRedPacketsReq(packet);
        player.waits(2);
    }
    EXPECT_EQ(app.GuildModel->getRobTimes(), 1) << "one share of each packet";
    EXPECT_GT(player.owns(ITEM_DIAMOND_ENTRY), diamonds);

    // All shares are taken.
    auto& state = player.server->state;
    for (int64_t guild : state.keys<save::GuildShares>())
        for (auto& one : *state.change<save::GuildShares>(guild).mutable_packets())
            one.clear_shares();
    app.GuildModel->GuildRobRedPacketsReq(packets.rbegin()->first);
    player.waits(.5);
    EXPECT_TRUE(player.sees("已經搶光了")) << player.reads();
}

/// If packets brought more than they cost, friends could get rich by giving them to each other.
TEST(Guild, GetsNoMoreOutOfARedPacketThanItCost)
{
    Player player;
    auto priceInMall = [](int64_t item) {
        for (auto& goods : app.configUtils->getTable<table::MallGoodsInfo>())
            if (goods.item_id() == item)
                return Setting(goods.item_price()).pairs().at(0).at(0) / static_cast<double>(goods.item_amount());
        return 0.;
    };
    for (auto& kind : app.configUtils->getTable<table::GuildRedPacketsInfo>()) {
        if (!kind.cost())
            continue; // the guild's own
        double prizes = 0;
        for (auto& prize : server::roll(*player.server, kind.giver_drop(), player.role().level()))
            prizes += priceInMall(prize.refer()) * static_cast<double>(prize.amount());
        for (auto& level : app.configUtils->getTable<table::GuildLevelInfo>())
            EXPECT_LE(static_cast<double>(packetValue(kind, &level)) + prizes, kind.cost()) << level.level();
    }
}

/// Packets hold more in a guild of higher level. The ranking of those who have given some tells what was in them.
TEST(Guild, RanksPacketsByWhatIsInThem)
{
    constexpr int64_t SMALL = 4, HOLDS = 70; // at the guild's fifth level
    Player player(playerOptions());
    joinGuild(player);
    server::guildOf(player.role())->mutable_record()->set_level(5);
    player.opens(vz::Screen<>{"GuildGivePacketView"}).waits(1);
    for (int i = 0; i < 2; i++) {
        app.GuildModel->GuildGrantRedPacketsReq(SMALL);
        player.waits(2).taps("點一下畫面繼續").waits(1);
    }
    player.taps("紅包榜").waits(1);
    EXPECT_TRUE(player.sees(std::to_string(2 * HOLDS))) << player.reads();
}

/// The first gift uses up the player's only stone. The second tap must not give one to another member.
TEST(Guild, GivesStonesOnlyToTheChosenMember)
{
    Player player(playerOptions());
    joinGuild(player);
    app.GuildModel->GuildExchangeQueryReq();
    player.waits(1);
    std::vector<int64_t> stones;
    for (auto& [member, exchange] : app.GuildModel->getExchanges())
        stones.push_back(exchange.hero_stone());
    ASSERT_GE(stones.size(), 2);
    player.changes([&](server::Player& role) {
        for (int64_t stone : stones)
            role.add(stone, (stone == stones[0] ? 1 : 5) - role.amount(stone));
    });
    player.opens(GUILD_EXCHANGE_VIEW).waits(1);
    auto last = screen::topmost(screen::shows("持有 1"));
    ASSERT_TRUE(last && screen::button("贈送")) << player.reads();
    vz::Vec2 give{last->onScreen(last->center()).x, screen::button("贈送")->onScreen({0, 10}).y};
    for (int i = 0; i < 2; i++) {
        vz::Stage::get().tap(give);
        player.waits(1);
    }
    EXPECT_EQ(player.owns(stones[0]), 0);
    EXPECT_EQ(player.owns(stones[1]), 5);
}

/// After a day bots ask for other stones, as soon as any member looks at the list. The player's open screen must
/// follow.
TEST(Guild, ShowsWhichStoneAGiftTakes)
{
    Player player(playerOptions());
    joinGuild(player).opens(GUILD_EXCHANGE_VIEW).waits(1);
    int64_t guild = server::guildIdOf(player.role());
    OtherPlayer member(*player.server, "小華", 60);
    addMember(*server::guildById(*player.server, guild), *member.self);
    auto& requests = *player.server->state.change<save::GuildShares>(guild).mutable_exchanges();
    ASSERT_FALSE(requests.empty());
    for (auto& request : requests)
        request.set_created(player.server->now() - vz::DAY);
    member.ask<msg::GuildExchangeQueryRes>(msg::GuildExchangeQueryReq());
    player.waits(1);
    for (auto& request : requests)
        EXPECT_EQ(app.GuildModel->getExchangeInfoByID(request.id())->hero_stone(), request.hero_stone());
}

TEST(Guild, NamesANewMemberWhoAsksForStones)
{
    for (bool isPlayerOffline : {false, true}) {
        SCOPED_TRACE(isPlayerOffline);
        Player player(playerOptions());
        joinGuild(player).opens(GUILD_EXCHANGE_VIEW).waits(1);
        OtherPlayer member(*player.server, "小華", 60);
        addMember(*server::guildById(*player.server, server::guildIdOf(player.role())), *member.self);
        if (isPlayerOffline)
            player.role().connection.lock()->cut();
        msg::GuildExchangeActiveReq request;
        request.set_hero_entry(member.self->state.get<msg::QueryMyselfHeroRes>().heroes(0).entry());
        member.ask<msg::GuildExchangeActiveRes>(request);
        player.waits(isPlayerOffline ? 15 : 1);
        EXPECT_TRUE(player.sees("小華")) << player.reads();
    }
}

/// Others are quick, so a player must not have to wait for the reply about one packet before he takes the next.
TEST(Guild, GivesTheNextPacketAtOnceOnASlowConnection)
{
    Player player(playerOptions());
    joinGuild(player).opens(GUILD_ROB_PACKET_VIEW).waits(1);
    auto take = screen::button("搶");
    ASSERT_TRUE(take) << player.reads();
    float y = take->onScreen(take->center()).y;
    player.server->delay(1);
    for (auto kind : {"小紅包", "大紅包"}) {
        auto packet = screen::topmost(screen::shows(kind));
        ASSERT_TRUE(packet) << player.reads();
        vz::Stage::get().tap({packet->onScreen(packet->center()).x, y});
        player.waits(.2);
    }
    EXPECT_EQ(player.role().state.get<save::GuildGifts>().grabbed(), 2);
}

/// The player comes earlier than the day before. The packets of that evening mustn't be all that he finds.
TEST(Guild, HasNewPacketsEveryDay)
{
    auto options = playerOptions();
    options.time += 20 * vz::HOUR;
    Player player(options);
    joinGuild(player);
    auto newest = [&] {
        auto& shares = player.server->state.get<save::GuildShares>(server::guildIdOf(player.role()));
        return shares.packets().empty() ? 0 : shares.packets().rbegin()->info().red_packet_id();
    };
    int64_t before = newest();
    EXPECT_GT(before, 0);
    advanceToNoon(player);
    int64_t todays = newest();
    EXPECT_GT(todays, before);

    player.server->setTime(player.server->now() - 15 * vz::HOUR);
    app.GuildModel->GuildRobRedPacketsQueryReq();
    player.waits(1);
    EXPECT_EQ(newest(), todays) << "the clock went back to the evening before";
}

/// The guild's next packets come while the player looks at those that he has claimed.
TEST(Guild, OffersTheNextPacketsAtOnce)
{
    constexpr int64_t EVENING = 20 * vz::HOUR;
    Player player(playerOptions());
    joinGuild(player);
    advanceTo(player, vz::startOfDay(player.server->now()) + EVENING - 20);
    player.opens(vz::Screen<>{"GuildWelfareView"}).waits(1).taps("領取").waits(3);
    EXPECT_TRUE(player.sees("已領取")) << player.reads();
    player.waits(20);
    EXPECT_FALSE(player.sees("已領取")) << player.reads();
}
