#include "app/manager/Dialogs.h"
#include "app/manager/Sockets.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/stores.h"
#include "app/manager/screens/campaign.h"
#include "app/manager/screens/collection.h"
#include "app/manager/screens/common.h"
#include "app/manager/screens/dragonsoul.h"
#include "app/manager/screens/dungeon.h"
#include "app/manager/screens/guild.h"
#include "app/manager/screens/heroes.h"
#include "app/manager/screens/home.h"
#include "app/manager/screens/lineup.h"
#include "app/manager/screens/mail.h"
#include "app/manager/screens/recruit.h"
#include "app/manager/screens/store.h"
#include "app/manager/screens/tasks.h"
#include "app/models/chat/ChatModel.h"
#include "app/models/guild/GuildModel.h"
#include "app/scenes/ViewStack.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/BuyDialog.h"
#include "app/views/common/HeroInfoTip.h"
#include "app/views/common/ShowNews.h"
#include "message/store.pb.h"
#include "player.h"
#include "resize.h"
#include "screen.h"
#include "server/campaign.h"
#include "vz/Clock.h"
#include "vz/Date.h"
#include "vz/Random.h"
#include "vz/Stage.h"
#include <fmt/ranges.h>
#include <gmock/gmock.h>

namespace {

/// A screen with an animation when it is left.
template<char Name>
struct Page : BaseView
{
    void build() override
    {
        showBg("ui/bg_plain");
        kit::label(*this, {.at = center()}, std::string(1, Name));
        every(1, [] {});
        listen(app.events, TAPPED, [] {});
    }
    double onLoseFocus() override { return .2; }
    static constexpr vz::Event<> TAPPED{"TAPPED"};
};
constexpr vz::Screen<> A{"A"}, B{"B"}, C{"C"};
const vz::RegisterScreen<Page<'A'>> showsA{A};
const vz::RegisterScreen<Page<'B'>> showsB{B};
const vz::RegisterScreen<Page<'C'>> showsC{C};

ViewStack& stack()
{
    return dynamic_cast<ViewStack&>(*app.scene);
}

/// "A" opens that screen above the others, "!A" instead of them, and "<" closes the topmost one.
void go(const std::string& step)
{
    if (step == "<")
        stack().popView();
    else if (step[0] == '!')
        stack().openView(vz::Screen<>{step.c_str() + 1});
    else
        stack().pushView(vz::Screen<>{step.c_str()});
}

/// The numbers of nodes, listeners and timers.
std::array<size_t, 3> leftovers()
{
    return {vz::Node::alive(), app.events.count(), vz::Clock::get().timers()};
}

}

TEST(Screens, KeepTheirStackAndHistory)
{
    struct Case
    {
        std::string steps, opened, history, alive;
    };
    const Case cases[] = {
        {"", "HomeView", "HomeView", "HomeView"},
        {"A", "HomeView A", "HomeView A", "HomeView A"},
        {"A A", "HomeView A", "HomeView A", "HomeView A"},
        {"A B <", "HomeView A", "HomeView A", "HomeView A"},
        {"A B A", "HomeView A B A", "HomeView A B A", "HomeView A B"},
        {"A B A <", "HomeView B", "HomeView B", "HomeView B"},
        {"A < A", "HomeView A", "HomeView A", "HomeView A"},
        {"<", "HomeView", "HomeView", "HomeView"},
        {"HomeView", "HomeView", "", "HomeView"},
        {"A HomeView", "HomeView A HomeView", "HomeView", "HomeView A"},
        {"!A", "A", "HomeView A", "HomeView A"},
        {"!A <", "HomeView", "HomeView", "HomeView"},
        {"A !B", "B", "HomeView A B", "HomeView B"},
        {"A !B <", "HomeView", "HomeView A", "HomeView"},
        {"A B !HomeView", "HomeView", "HomeView", "HomeView"},
    };
    for (auto& each : cases) {
        SCOPED_TRACE(each.steps);
        Player player({.level = 30});
        for (std::istringstream steps(each.steps); steps;)
            if (std::string step; steps >> step)
                go(step);
        player.waits(1);
        std::vector<std::string> alive;
        for (auto name : {"HomeView", "A", "B", "C"})
            if (stack().getView(name))
                alive.push_back(name);
        EXPECT_EQ(fmt::format("{}", fmt::join(stack().openedViewNames(), " ")), each.opened);
        EXPECT_EQ(fmt::format("{}", fmt::join(stack().pushHistory(), " ")), each.history);
        EXPECT_EQ(fmt::format("{}", fmt::join(alive, " ")), each.alive);
        EXPECT_TRUE(stack().getTopView()->isSeen());
    }
}

/// Another screen opens while the first one is still closing.
TEST(Screens, CloseWithoutClosingANewerOne)
{
    Player player({.level = 30});
    player.opens(A);
    auto leaving = dynamic_cast<BaseView*>(stack().getView(A.name));
    leaving->delay(.15, [leaving] { leaving->pop(); });
    player.opens(B).waits(1);
    EXPECT_EQ(fmt::format("{}", fmt::join(stack().openedViewNames(), " ")), "HomeView B");
    go("<");
    player.waits(1);
    EXPECT_EQ(stack().getTopViewName(), HOME_VIEW.name);
}

/// A reply closes the screen that sent the request. If another one has been opened meanwhile, that one must stay.
TEST(Screens, CloseOnAReplyWithoutClosingANewerOne)
{
    struct Case
    {
        const char* what;
        void (*act)(Player&);
    };
    static constexpr int PRODUCTS = 2; // page
    static constexpr auto joinGuild = [](Player& player) {
        player.opens(NO_GUILD_VIEW);
        app.GuildModel->AutoJoinGuildReq();
    };
    const Case cases[] = {
        {"joining a guild", joinGuild},
        {"leaving a guild",
         [](Player& player) {
             joinGuild(player);
             player.waits(2).opens(GUILD_HALL_VIEW);
             app.GuildModel->ExitGuildReq();
         }},
        {"the prize for the first payment",
         [](Player& player) {
             app.isDevelopment = true;
             player.opens(RECHARGE_VIEW, PRODUCTS).taps("¥90").waits(4).goesBack().waits(1).goesBack().waits(1);
             player.opens(FIRST_PAY_VIEW);
             app.sockets->send(SOCKET_GAME, msg::FirstPayAwardReq());
         }},
    };
    for (auto& [what, act] : cases) {
        SCOPED_TRACE(what);
        Player player({.level = 60, .world = {.isDevelopment = true, .seed = 7}});
        act(player);
        player.opens(A).waits(2);
        EXPECT_EQ(fmt::format("{}", fmt::join(stack().openedViewNames(), " ")), "HomeView A");
    }
}

/// The screen of a hero is opened again from a list above it, for another hero.
TEST(Screens, ShowTheHeroChosenLast)
{
    constexpr int64_t OTHER = 3021;
    Player player({.level = 60, .prepare = [](server::Player& role) { role.add(OTHER, 1); }}); // has one of his wicks
    player.opens(HERO_VIEW, {}).opens(FETTER_VIEW).opens(HERO_VIEW, {.hero_entry = OTHER}).waits(1);
    EXPECT_TRUE(player.sees("柳弦")) << player.reads();
}

/// The home screen points to the campaign after some seconds, not immediately after returning.
TEST(Screens, ShowTheHintAfterSomeSeconds)
{
    Player player({.level = 12});
    player.opens(A);
    go("<");
    player.waits(1).opens(A).waits(10);
    go("<");
    player.waits(1);
    EXPECT_FALSE(player.sees("下一步往這裡走"));
    player.waits(8);
    EXPECT_TRUE(player.sees("下一步往這裡走")) << player.reads();
}

TEST(Screens, TakeTapsBesideASmallPlus)
{
    Player player({.level = 60});
    auto& plus = *screen::topmost(screen::showsPicture("ui/plus"));
    vz::Stage::get().tap(plus.onScreen(plus.center() + vz::Vec2{22, 22}));
    player.waits(1);
    EXPECT_TRUE(app.dialogs->getDialogOpened()) << player.reads();
}

TEST(Screens, IgnoreUnknownNames)
{
    Player player({.level = 30});
    const std::pair<std::string, std::string> steps[] = {
        {"A", "HomeView A"}, {"Nowhere", "HomeView A"}, {"!Nowhere", "HomeView"}};
    for (auto& [step, opened] : steps) {
        SCOPED_TRACE(step);
        go(step);
        player.waits(1);
        EXPECT_EQ(fmt::format("{}", fmt::join(stack().openedViewNames(), " ")), opened);
        EXPECT_TRUE(stack().getTopView()->isSeen());
    }
}

TEST(Screens, FollowOnlyTheLinkOfNews)
{
    Player player({.level = 30});
    int jumps = 0;
    ShowNews::showNews(
        {.lines = {{{.text = "阿澄想一起走"}}, {{.text = "加入隊伍", .isLink = true}}}, .jump = [&] { jumps++; }});
    player.waits(.6).taps("加入隊伍").waits(1);
    EXPECT_EQ(jumps, 1);
    EXPECT_TRUE(player.sees("阿澄"));
    player.taps("阿澄").waits(1);
    EXPECT_EQ(jumps, 1);
    EXPECT_FALSE(player.sees("阿澄"));
}

TEST(Screens, ShowNewsWhereThePlayerIs)
{
    Player player({.level = 30});
    ShowNews::showNews({.lines = {{{.text = "阿澄發了紅包"}}}});
    player.waits(.6).opens(TASK_VIEW);
    ShowNews::showNews({.lines = {{{.text = "商隊到了"}}}});
    player.waits(.6);
    EXPECT_TRUE(player.sees("商隊到了"));
}

TEST(Screens, BuyOnceDespiteFastTaps)
{
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 1000}}, .level = 30});
    std::vector<int64_t> bought;
    vz::make<CommonBuyDialog>(CommonBuyDialog::Options{.goods = {ITEM_GOLD_ENTRY},
                                                       .costs = {{ITEM_DIAMOND_ENTRY, 10}},
                                                       .okFun = [&](int64_t quantity) { bought.push_back(quantity); }})
        ->open();
    player.waits(1);
    auto ok = app.scene->find([](vz::Node& node) {
        auto button = dynamic_cast<vz::Button*>(&node);
        return button && button->label() && button->label()->text() == "購買";
    });
    ASSERT_TRUE(ok) << player.reads();
    for (int i = 0; i < 8; i++) {
        vz::Stage::get().tap(ok->onScreen(ok->center()));
        player.step(.02);
    }
    player.waits(2);
    EXPECT_THAT(bought, testing::ElementsAre(1));
}

/// A slider can't choose more than the player can pay. Otherwise OK says what is missing.
TEST(Screens, SellOnlyWhatThePlayerCanPay)
{
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 120}}, .level = 30});
    std::vector<int64_t> bought;
    auto buyAt = [&](float part) {
        vz::make<BuyGoodsDialog>(
            BuyGoodsDialog::Options{.good = {ITEM_GOLD_ENTRY},
                                    .price = {ITEM_DIAMOND_ENTRY, 50},
                                    .max_num = 100,
                                    .callBack = [&](int64_t quantity) { bought.push_back(quantity); }})
            ->open();
        player.waits(1);
        auto slider = app.scene->find([](vz::Node& node) { return dynamic_cast<vz::Slider*>(&node); });
        vz::Stage::get().tap(slider->onScreen({slider->size.w * part, slider->size.h / 2}));
        player.tapsPicture("ui/btn_yellow").waits(1);
    };
    buyAt(.5f);
    EXPECT_TRUE(bought.empty());
    EXPECT_TRUE(player.sees("鑽石不足") || player.sees("鑽石不夠")) << player.reads();
    buyAt(.01f);
    EXPECT_THAT(bought, testing::ElementsAre(2));
}

/// The back key closes only the topmost pop-up.
TEST(Screens, CloseThePopUpWithTheBackKey)
{
    struct Case
    {
        const char* what;
        void (*opens)(Player&);
        const char* shown;
    };
    const Case cases[] = {
        {"more functions", [](Player& player) { player.taps("更多"); }, "觀星"},
        {"marked goods of a store", [](Player& player) { player.opens(STORE_VIEW, {}).taps("標記"); }, "可能進貨"},
        {"the order of ultimates", [](Player& player) { player.opens(LINE_VIEW, {}).waits(1).taps("奧義"); },
         "拖動頭像"},
        {"buffs in the dungeon", [](Player& player) { player.opens(DUNGEON_VIEW).waits(2).taps("目前增益"); },
         "沒有增益"},
        {"a hero's details",
         [](Player& player) {
             player.opens(TASK_VIEW);
             vz::make<HeroInfoTip>(3011, *app.scene->getTopView())->open();
         },
         "蒼嵐"},
        {"the quit dialog above the news", [](Player& player) { player.goesBack().waits(1).opens(TASK_VIEW); },
         "退出遊戲"},
    };
    for (auto& [what, opens, shown] : cases) {
        SCOPED_TRACE(what);
        Player player({.level = 60, .prepare = server::passAllStages});
        player.waits(1);
        opens(player);
        player.waits(1);
        EXPECT_TRUE(player.sees(shown)) << player.reads();
        auto screen = app.scene->getTopViewName();
        player.goesBack().waits(1);
        EXPECT_FALSE(player.sees(shown) || player.sees("退出遊戲")) << player.reads();
        EXPECT_EQ(app.scene->getTopViewName(), screen);
    }
}

TEST(Screens, CannotBeLeftBeforeTheServerHasReplied)
{
    Player player({.has = {{ITEM_REBORN_STONE, 260}}, .level = 60});
    player.opens(STORE_VIEW, STORE_SOUL_ENTRY).taps("250").server->delay(2);
    player.taps("購買").goesBack();
    EXPECT_EQ(app.scene->getTopViewName(), STORE_VIEW.name);
    player.waits(3).goesBack().waits(1);
    EXPECT_NE(app.scene->getTopViewName(), STORE_VIEW.name);
}

/// The player can go on meanwhile.
TEST(Screens, ShowThatAnAnswerIsMissing)
{
    auto seesSign = [] { return screen::topmost(screen::showsPicture("ui/star_big_on")) != nullptr; };
    Player player({.level = 60});
    player.server->delay(3);
    player.taps("好友");
    EXPECT_FALSE(seesSign());
    player.waits(.6);
    EXPECT_TRUE(seesSign());
    player.taps("背包");
    EXPECT_NE(app.scene->getTopViewName(), HOME_VIEW.name);
    player.waits(3);
    EXPECT_FALSE(seesSign());

    player.goesBack().waits(1).goesBack().waits(1).taps("好友").waits(.6).tapsPicture("ui/plus").waits(.3);
    EXPECT_TRUE(player.sees("購買次數")) << player.reads();
    EXPECT_FALSE(seesSign()) << "it covers the price";
    player.server->refuseConnections(true);
    player.server->cut();
    player.waits(40);
    EXPECT_TRUE(player.sees("怎麼樣都連不上")) << player.reads();
    EXPECT_FALSE(seesSign()) << "it covers the message";
}

TEST(Screens, DoNotSayThatTheyAreEmptyWhileTheyLoad)
{
    for (auto& [screen, claim] : {std::pair(NO_GUILD_VIEW, "還沒有公會"),
                                  {GUILD_ROB_PACKET_VIEW, "現在沒有紅包"},
                                  {GUILD_EXCHANGE_VIEW, "目前沒有人"}}) {
        Player player({.level = 60});
        player.server->delay(3);
        player.opens(screen);
        EXPECT_EQ(app.scene->getTopViewName(), screen.name);
        EXPECT_FALSE(player.sees(claim)) << claim;
    }
}

/// The screen can't be left before the result is shown.
TEST(Screens, CannotBeLeftWhileTheTurntableSpins)
{
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 50000}}, .level = 60, .prepare = [](server::Player& role) {
                       // The turntable is open on this day.
                       role.server.setTime(role.server.opened() + 4 * vz::DAY + vz::DAY / 2);
                   }});
    player.opens(TURNTABLE_VIEW).waits(1).tapsPicture("ui/btn_yellow").waits(1).goesBack().waits(5);
    EXPECT_TRUE(player.sees("獲得獎勵")) << player.reads();
}

/// What lies above a screen was made for the same width, so both wait.
TEST(Screens, FitAResizedWindowOnceTheChatIsClosed)
{
#ifdef __SANITIZE_ADDRESS__
    GTEST_SKIP() << "the graphics driver keeps memory of its own";
#endif
    Player player({.picture = MyApp::Picture::Hidden});
    app.events.dispatch(OPEN_CHAT_DETAIL_PANEL_EVENT, 0);
    resizeWindow(player, 1400);
    EXPECT_EQ(app.scene->getTopView()->size.w, 1136);
    player.tapsPicture("ui/close").waits(3).waits(2);
    EXPECT_EQ(app.scene->getTopView()->size.w, 1400);
}

/// A screen is built again for the new width.
TEST(Screens, ShowAfterAResizeWhatThePlayerHadChosen)
{
#ifdef __SANITIZE_ADDRESS__
    GTEST_SKIP() << "the graphics driver keeps memory of its own";
#endif
    struct Case
    {
        const char* what;
        void (*chooses)(Player&);
        const char* shown;
    };
    const Case cases[] = {
        {"a tab, though the mails come again", [](Player& player) { player.opens(MAIL_VIEW).waits(2).taps("已讀"); },
         "信箱空空的"},
        {"an entry of the collection", [](Player& player) { player.opens(FETTER_VIEW).taps("鐵伯"); }, "保護大家"},
        {"a page of a hero", [](Player& player) { player.opens(HERO_VIEW, {}).waits(1).taps("天賦"); }, "連續培養"},
        {"one of two rows of tabs", [](Player& player) { player.opens(DRAGON_SOUL_VIEW, 1).waits(1).taps("龍晶"); },
         "1號龍穴"},
        {"a stage", [](Player& player) { player.opens(LEVEL_VIEW, {}).waits(1).taps("19-3"); }, "他的影子們"},
        {"a line-up that isn't saved",
         [](Player& player) { player.opens(LINE_VIEW, {}).waits(2).taps("蒼嵐").waits(2); }, "戰力  0"},
    };
    for (auto& [what, chooses, shown] : cases) {
        SCOPED_TRACE(what);
        Player player({.level = 60, .prepare = server::passAllStages, .picture = MyApp::Picture::Hidden});
        chooses(player);
        player.waits(1);
        ASSERT_TRUE(player.sees(shown)) << player.reads();
        resizeWindow(player, 960);
        EXPECT_EQ(app.scene->getTopView()->size.w, 960);
        EXPECT_TRUE(player.sees(shown)) << player.reads();
    }
}

TEST(Screens, FitAResizedWindowBeforeSigningIn)
{
#ifdef __SANITIZE_ADDRESS__
    GTEST_SKIP() << "the graphics driver keeps memory of its own";
#endif
    Player player({.signsIn = false, .picture = MyApp::Picture::Hidden});
    player.waits(3).types("nightcat").taps("立即").tapsPicture("ui/close").waits(1);
    resizeWindow(player, 1400);
    EXPECT_EQ(app.scene->size.w, 1400);
    EXPECT_TRUE(player.sees("星芒一區")) << player.reads();
    player.taps("進入").waitsFor([] { return app.scene->getTopViewName() == HOME_VIEW.name; });
}

TEST(Screens, LeaveNothingBehind)
{
    Player player({.level = 30});
    app.chatModel->setChannelFlag(ChatModel::World, false); // the chat creates nodes at random
    vz::Random random(5);
    // In the town it is then dusk, when no birds fly over it.
    vz::Clock::get().setServerTime(vz::Clock::get().serverTime() / vz::DAY * vz::DAY + 9 * vz::HOUR);
    auto randomSteps = [&](int steps) {
        for (int i = 0; i < steps; i++) {
            switch (random.between(0, 8)) {
            case 0:
                go("A");
                break;
            case 1:
                go("B");
                break;
            case 2:
                go("C");
                break;
            case 3:
                go("!C");
                break;
            case 4:
                app.scene->openPanel(TIPS_DIALOG, Tips{"晨燈商隊"});
                break;
            case 5:
                app.scene->openPanel(TOAST, "燈亮著", vz::Color());
                break;
            case 6:
                vz::Stage::get().tap(
                    {static_cast<float>(random.between(0, 1136)), static_cast<float>(random.between(0, 400))});
                break;
            default:
                go("<");
            }
            if (random.between(0, 2) == 0)
                player.step(.1);
        }
        while (auto dialog = app.dialogs->getDialogOpened()) {
            app.dialogs->close(*dialog);
            player.waits(1);
        }
        stack().openView(HOME_VIEW);
        player.waits(30); // until postponed news are gone, too
        return leftovers();
    };
    auto before = randomSteps(60); // loads what stays
    EXPECT_EQ(randomSteps(2000), before);
}

/// A dialog may be removed in the same step in which the player taps beside it.
TEST(Screens, IgnoreTapsOnARemovedDialog)
{
    Player player;
    std::weak_ptr<vz::Node> question;
    {
        auto dialog = vz::make<AlertDialog>(ConfirmDialogData{.alertTxt = "?"});
        dialog->open();
        question = dialog;
    }
    player.waits(1);
    auto& layer = *app.scene->getLayerDialog();
    layer.add<vz::Node>({}, vz::Size{})->everyFrame([question](float) {
        if (auto still = question.lock())
            still->remove();
    });
    player.step(.05);
    EXPECT_TRUE(question.expired());
    vz::Stage::get().tap({5, 5});
    player.waits(1);
}

/// What a question asks about may end while the question is still opening.
TEST(Screens, CloseADialogThatIsStillOpening)
{
    Player player;
    bool wasAnswered = false;
    vz::make<AlertDialog>(ConfirmDialogData{.alertTxt = "?", .okFun = [&] { wasAnswered = true; }})->open();
    auto& dialog = dynamic_cast<AlertDialog&>(*app.dialogs->getDialogOpened());
    player.step(.1);
    dialog.close(BaseDialog::BY_OK); // a second tap on the button that opened it
    player.waits(1);
    EXPECT_TRUE(app.dialogs->getDialogOpened());
    dialog.close(BaseDialog::BY_OK);
    player.step(.1);
    dialog.close();
    player.waits(1);
    EXPECT_TRUE(wasAnswered && !app.dialogs->getDialogOpened());

    vz::make<AlertDialog>(ConfirmDialogData{.alertTxt = "?"})->open();
    player.step(.1);
    dynamic_cast<AlertDialog&>(*app.dialogs->getDialogOpened()).close();
    player.waits(1);
    EXPECT_FALSE(app.dialogs->getDialogOpened());
}
