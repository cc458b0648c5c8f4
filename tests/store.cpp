#include "app/manager/screens/store.h"
#include "advance_time.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/Dialogs.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/stores.h"
#include "app/manager/events/role.h"
#include "app/manager/screens/activity.h"
#include "app/manager/screens/home.h"
#include "app/models/RoleModel.h"
#include "app/models/guild/GuildModel.h"
#include "app/models/heroes/HeroModel.h"
#include "app/models/home/Door.h"
#include "app/models/store/RechargeModel.h"
#include "app/rules/displayInfo.h"
#include "app/views/common/ItemInfoDialog.h"
#include "message/store.pb.h"
#include "player.h"
#include "save/save.pb.h"
#include "screen.h"
#include "table/functions.pb.h"
#include "table/stores.pb.h"
#include "tap_twice.h"
#include "vz/Button.h"
#include "vz/Clock.h"
#include "vz/Date.h"
#include "vz/ScrollView.h"
#include "vz/Stage.h"
#include "vz/calendar.h"
#include <gtest/gtest.h>

constexpr int PRIVILEGES = 1, PRODUCTS = 2; // pages of RECHARGE_VIEW
constexpr int64_t DIAMONDS = 100'000;       // enough for everything that is on sale
constexpr int64_t PELLET_PRICE = 30;        // of the day's first energy pellets
constexpr int64_t FIRST_PAYMENT_HERO = 3021;

static Player::Options richPlayer(std::function<void(server::Player&)> prepare = {})
{
    return {.has = {{ITEM_DIAMOND_ENTRY, DIAMONDS}, {ITEM_GOLD_ENTRY, 0}, {ITEM_REBORN_STONE, 1000}},
            .level = 60,
            .prepare = std::move(prepare)};
}

/// Gives the player this many free refreshes of the soul stones' store. A new player would have all that he can keep.
static void setFreeRefreshes(server::Player& role, int64_t count)
{
    role.changeStats().set_soul_store_free_cnt(count);
    role.changeStats().set_last_soul_store_retime(role.server.now());
}

/// A player for whom payments are simulated, as only the developers' tools allow.
struct PayingPlayer : Player
{
    explicit PayingPlayer(std::vector<server::Price> has = {})
        : Player({.has = std::move(has), .level = 60, .world = {.isDevelopment = true, .seed = 7}})
    {
        app.isDevelopment = true;
    }
};

struct Pauses
{
    double beforeAnswer = 1, afterAnswer = 1;
};
/// Asks for other goods. Agrees if the game asks about the price, and about goods that get lost.
static void refreshStore(Player& player, Pauses pauses = {})
{
    player.taps("換一批").waits(pauses.beforeAnswer);
    for (int i = 0; i < 2 && player.sees("確定"); i++)
        player.taps("確定").waits(pauses.afterAnswer);
}

/// The connection breaks after the server has done what the player wants, and before its reply comes.
static void loseReply(Player& player, const std::function<void()>& request)
{
    player.server->delay(3);
    request();
    player.waits(.5);
    player.server->cut();
    player.server->delay(0);
    player.waits(14);
}

/// The list of the store's goods, found by one of them.
static vz::ScrollView& goodsList()
{
    auto node = screen::topmost(screen::shows("剩餘 1/1"));
    while (!dynamic_cast<vz::ScrollView*>(node))
        node = node->parent();
    return static_cast<vz::ScrollView&>(*node);
}

TEST(Store, SellsForThePriceAndOnlyOnce)
{
    Player player(richPlayer());
    player.opens(STORE_VIEW, STORE_SOUL_ENTRY);
    ASSERT_TRUE(player.sees("剩餘 1/1"));
    int64_t owned = player.owns(ITEM_REBORN_STONE);
    player.taps("250").waits(1).taps("購買").waits(2);
    EXPECT_EQ(player.owns(ITEM_REBORN_STONE), owned - 250);
    EXPECT_TRUE(player.sees("賣完了"));
}

/// New rows in the table of goods move the numbers of those below.
TEST(Store, SellsNoGoodsOfAnotherStoreAfterAnUpdate)
{
    Player player(richPlayer());
    player.opens(STORE_VIEW, STORE_SOUL_ENTRY);
    auto goodsOf = [](int64_t store) { return app.configUtils->getStoreInfoByStoreType(store)[0].entry(); };
    player.changes([&](server::Player& role) {
        auto& shelf = role.state.change<save::Shelves>().mutable_stores()->at(STORE_SOUL_ENTRY);
        shelf.mutable_slots(0)->set_goods(goodsOf(STORE_ARENA_ENTRY));
    });
    player.goesBack().opens(STORE_VIEW, STORE_SOUL_ENTRY);
    auto& shelf = player.role().state.get<save::Shelves>().stores().at(STORE_SOUL_ENTRY);
    for (auto& slot : shelf.slots())
        EXPECT_EQ(app.configUtils->getStoreGoodsInfo(slot.goods())->store(), STORE_SOUL_ENTRY);
}

/// The connection is lost after the purchase and before the reply: the offer must be updated.
TEST(Store, UpdatesOffersAfterALostConnection)
{
    Player player(richPlayer());
    auto buyAndLoseReply = [&player](const char* price) {
        player.taps(price).waits(1);
        loseReply(player, [&player] { player.taps("購買"); });
    };
    player.opens(STORE_VIEW, STORE_SOUL_ENTRY);
    buyAndLoseReply("250");
    EXPECT_TRUE(player.sees("賣完了")) << player.reads();
    player.goesBack().opens(VIP_STORE_VIEW, MALL_GOODS);
    ASSERT_FALSE(player.sees("剩餘 4/5"));
    buyAndLoseReply("600");
    EXPECT_TRUE(player.sees("剩餘 4/5")) << player.reads();
}

TEST(Store, RefreshesForFreeThenForDiamonds)
{
    Player player(richPlayer([](server::Player& role) { setFreeRefreshes(role, 1); }));
    player.opens(STORE_VIEW, STORE_SOUL_ENTRY);
    int64_t diamonds = player.owns(ITEM_DIAMOND_ENTRY);
    ASSERT_TRUE(player.sees("1/5"));
    refreshStore(player);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), diamonds);
    EXPECT_TRUE(player.sees("0/5"));
    refreshStore(player);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), diamonds - 20);
    player.waits(2 * vz::HOUR + 100); // every two hours one comes
    EXPECT_TRUE(player.sees("1/5")) << player.reads();

    EXPECT_TRUE(player.sees("\n1\n")) << "refreshes left today";
    player.changes([](server::Player& role) { role.changeInfo().set_vip(6); }).waits(1);
    EXPECT_TRUE(player.sees("\n13\n")) << player.reads();
}

/// The player was led to the store's first goods, and has scrolled on.
TEST(Store, HasItsFreeRefreshWhenTheCountdownEnds)
{
    Player player({.level = 60, .prepare = [](server::Player& role) { setFreeRefreshes(role, 0); }});
    constexpr int64_t INTERVAL = 2 * vz::HOUR, WICK = 1031; // marks all wicks
    int64_t now = player.server->now(), secondsLeft = INTERVAL - (now - vz::startOfDay(now)) % INTERVAL;
    advanceTo(player, now + secondsLeft - 5);
    player.opens(STORE_VIEW, {STORE_JIANG_HUN_ENTRY, {WICK}}).waits(2);
    ASSERT_TRUE(player.sees("0/5")) << player.reads();
    goodsList().scrollTo(100);
    float offset = goodsList().offset();
    EXPECT_TRUE(player.waits(5).sees("1/5")) << player.reads();
    EXPECT_GT(offset, 0);
    EXPECT_EQ(goodsList().offset(), offset);
}

/// A refresh costs a token as long as the player has one, then diamonds.
TEST(Store, RefreshesForAToken)
{
    int64_t token = 0;
    Player player(richPlayer([&](server::Player& role) {
        setFreeRefreshes(role, 0);
        token = app.configUtils->getStoreInfoByEntry(STORE_SOUL_ENTRY)->rep_cost_item();
        role.add(token, 1);
    }));
    player.opens(STORE_VIEW, STORE_SOUL_ENTRY);
    int64_t diamonds = player.owns(ITEM_DIAMOND_ENTRY);
    for (int64_t paid : {0, 20}) {
        refreshStore(player);
        EXPECT_EQ(player.owns(token), 0);
        EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), diamonds - paid);
    }
}

/// The refresh that is under way uses the last token. The next one costs diamonds.
TEST(Store, RefreshesForTheShownPriceOnASlowConnection)
{
    Player player(richPlayer([](server::Player& role) {
        setFreeRefreshes(role, 0);
        role.add(app.configUtils->getStoreInfoByEntry(STORE_SOUL_ENTRY)->rep_cost_item(), 1);
    }));
    player.opens(STORE_VIEW, STORE_SOUL_ENTRY);
    player.server->delay(4);
    refreshStore(player, {.afterAnswer = .5});
    refreshStore(player, {.beforeAnswer = 6, .afterAnswer = .5}); // by then the first reply has come
    EXPECT_EQ(player.waits(5).owns(ITEM_DIAMOND_ENTRY), DIAMONDS);
}

/// The screen still shows the goods of the store before.
TEST(Store, RefreshesNoStoreThatThePlayerIsLeaving)
{
    Player player(richPlayer([](server::Player& role) { setFreeRefreshes(role, 0); }));
    player.opens(STORE_VIEW, STORE_SOUL_ENTRY);
    player.server->delay(3);
    refreshStore(player.taps("星座"), {.afterAnswer = .5});
    EXPECT_FALSE(player.waits(8).sees("燈芯\n5\n")) << player.reads();
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), DIAMONDS);
}

/// While the server's reply is on its way, the screen still shows the former goods.
TEST(Store, SellsNoGoodsThatARefreshHasReplaced)
{
    Player player(richPlayer());
    player.opens(STORE_VIEW, STORE_SOUL_ENTRY);
    player.server->delay(3);
    player.taps("換一批").waits(1).taps("250").waits(1);
    EXPECT_FALSE(player.sees("持有")) << player.reads();
    player.waits(3).taps("250").waits(1);
    EXPECT_TRUE(player.sees("持有")) << player.reads();
}

/// The player's clock is ahead, so that the screen asks for the new goods too early.
TEST(Store, GoesOnSellingAfterNewGoodsHaveCome)
{
    Player player({.has = {{ITEM_JJC_TOKEN_ENTRY, 1000}}, .level = 60});
    player.server->setTime(vz::startOfDay(player.server->now()) + vz::DAY / 2 - 30); // new goods come at noon
    vz::Clock::get().setServerTime(player.server->now() + 5);
    player.opens(STORE_VIEW, STORE_ARENA_ENTRY).waits(60);
    for (int64_t left : {1000, 960}) {
        player.taps("40").waits(1).taps("購買").waits(1);
        EXPECT_EQ(player.owns(ITEM_JJC_TOKEN_ENTRY), left);
    }
}

TEST(Store, KeepsItsGoodsInPlaceWhenThePlayerCannotPay)
{
    Player player({.has = {{ITEM_REBORN_STONE, 10}}, .level = 60});
    player.opens(STORE_VIEW, STORE_SOUL_ENTRY);
    goodsList().scrollTo(100);
    float offset = goodsList().offset();
    player.taps("250").waits(1).taps("購買").waits(1);
    EXPECT_TRUE(player.sees("需要的東西還不夠")) << player.reads();
    EXPECT_GT(offset, 0);
    EXPECT_EQ(goodsList().offset(), offset);
}

TEST(Store, ShowsWhereToGetItsCurrency)
{
    auto options = richPlayer();
    options.has.push_back({ITEM_GOLD_ENTRY, 4321});
    Player player(options);
    player.opens(STORE_VIEW, STORE_SOUL_ENTRY).taps("4321").waits(1);
    EXPECT_TRUE(player.sees("取得方式")) << player.reads();
}

/// Each store must open and show how much of its currency the player has.
TEST(Store, ShowsItsCurrency)
{
    Player player(richPlayer([](server::Player& role) { role.changeInfo().set_vip(15); }));
    app.GuildModel->CreateGuildReq("買得起"); // the guild's store needs a guild
    player.waits(1);
    for (auto& store : app.configUtils->getTable<table::StoreInfo>()) {
        if (!store.is_display() || !Door::has(store.function_id()))
            continue;
        SCOPED_TRACE(text(store.name()));
        int64_t money = store.display_res(), amount = 700 + store.entry();
        player.changes([&](server::Player& role) { role.add(money, amount - role.amount(money)); });
        player.opens(STORE_VIEW, store.entry());
        bool isAlwaysShown = money == ITEM_GOLD_ENTRY || money == ITEM_DIAMOND_ENTRY;
        EXPECT_TRUE(isAlwaysShown || player.sees(std::to_string(amount))) << player.reads();
        EXPECT_TRUE(std::ranges::any_of(app.configUtils->getStoreInfoByStoreType(store.entry()), [&](auto& goods) {
            return goods.price_item(0) == money && player.sees(displayInfo(goods.item(), goods.drop_type()).name);
        })) << player.reads();
        player.goesBack().waits(1);
    }
}

/// A store must open at the same level as the mode that pays its currency.
TEST(Store, OpensAtTheLevelOfItsMode)
{
    constexpr std::pair<int64_t, int64_t> MODES[] = {{FUNCTION_EXPLORE_PALACE, STORE_MI_JING_REWARD_ENTRY},
                                                     {FUNCTION_BOT, STORE_BOT_ENTRY},
                                                     {FUNCTION_TOP_FIGHT, STORE_TOPFIGHT_ENTRY}};
    Player(); // loads the tables
    for (auto [mode, store] : MODES) {
        auto& row = *app.configUtils->getStoreInfoByEntry(store);
        SCOPED_TRACE(text(row.name()));
        Player player(
            {.has = {{row.display_res(), 4321}}, .level = app.configUtils->getFunctionByEntry(mode)->player_level()});
        player.opens(STORE_VIEW, store);
        EXPECT_TRUE(player.sees("4321")) << player.reads();
    }
}

TEST(Store, SaysFromWhichLevelMaterialsOfLaterStepsAreOfUse)
{
    Player player({.level = 50});
    for (auto [item, words] : {std::pair{412, "覺醒晶 75級可用"},
                               {212005, "雪松燈油 67級可用"},
                               {10540, "金錠・五 82級可用"},
                               {119000, "晨燈座 89級可用"}}) {
        vz::make<ItemInfoDialog>(Item::Data{.entry = item})->open();
        EXPECT_TRUE(player.sees(words)) << player.reads();
    }
}

/// All others would only use up what the wanted one costs.
TEST(Store, MarksOnlyTheConstellationThatThePlayerLooksFor)
{
    constexpr int64_t SANDALS = 105000;
    Player player({.level = 72});
    player.opens(STORE_VIEW, {STORE_SHEN_HUN_ENTRY, {SANDALS}}).waits(1);
    auto texts = player.reads();
    auto mark = texts.find("所需");
    ASSERT_NE(mark, std::string::npos) << texts;
    EXPECT_EQ(texts.find("所需", mark + 1), std::string::npos) << texts;
}

/// A hint in one store may lead to another one.
TEST(Store, OpensFromAnotherStore)
{
    Player player(richPlayer());
    player.opens(STORE_VIEW, STORE_SOUL_ENTRY).opens(STORE_VIEW, STORE_AWAKEN_ENTRY).waits(1);
    EXPECT_TRUE(player.sees("之憶")) << player.reads();
    player.goesBack().waits(1);
    EXPECT_EQ(app.scene->getTopViewName(), HOME_VIEW.name);
}

/// The second tap comes before the reply to the first.
TEST(Store, IgnoresASecondTapOnASlowConnection)
{
    Player player(richPlayer([](server::Player& role) { setFreeRefreshes(role, 0); }));
    auto tapTwice = [&](const std::string& words) {
        auto button = app.scene->find([&](vz::Node& node) {
            auto found = dynamic_cast<vz::Button*>(&node);
            return found && found->label() && found->label()->text() == words;
        });
        ASSERT_TRUE(button) << player.reads();
        for (int i = 0; i < 2; i++) {
            vz::Stage::get().tap(button->onScreen(button->center()));
            player.game->step(.3);
        }
        player.waits(1);
    };
    player.opensPanel(BUY_ENERGY_DIALOG, {});
    tapTwice("確定");
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), DIAMONDS - PELLET_PRICE);
    player.tapsPicture("ui/close").waits(1).opensPanel(GOLD_POINTING_DIALOG);
    tapTwice("點一次");
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), DIAMONDS - PELLET_PRICE) << "the first purchase is free";
}

/// Until a purchase is answered, a tap could pay for something else than the player sees, also one of another finger.
TEST(Store, TakesNoTapsUntilAPurchaseIsAnswered)
{
    Player player(richPlayer());
    player.opensPanel(BUY_ENERGY_DIALOG, {}).server->delay(3);
    auto isOpen = [] { return app.dialogs->getDialogOpened() != nullptr; };
    auto& cross = *screen::topmost(screen::showsPicture("ui/close"));
    auto& stage = vz::Stage::get();
    stage.touch(vz::Touch::Began, cross.onScreen(cross.center()), 1);
    screen::tap(*screen::topmost(screen::shows("確定")));
    stage.touch(vz::Touch::Ended, cross.onScreen(cross.center()), 1);
    player.waits(.5).tapsPicture("ui/close").goesBack();
    EXPECT_TRUE(isOpen());
    player.waits(3).tapsPicture("ui/close").waits(1);
    EXPECT_FALSE(isOpen());
}

/// The player closes a screen after a purchase and opens it again before the reply, which raises the price.
TEST(Store, SellsForTheShownPriceWhenItsScreenIsOpenedAgain)
{
    using Steps = std::function<void(Player&)>;
    for (auto& [buy, price] : std::initializer_list<std::pair<Steps, int64_t>>{
             {[](auto& player) {
                  player.opens(ACTIVITY_VIEW, {.type = 1, .funId = FUNCTION_GOLD_GIVE}).taps("免費").goesBack();
              },
              0},
             {[](auto& player) { player.opensPanel(BUY_ENERGY_DIALOG, {}).taps("確定").tapsPicture("ui/close"); },
              30}}) {
        Player player(richPlayer());
        player.changes([](server::Player& role) {
            role.changeInfo().set_vip(15);
            role.changeDaily().set_buy_energy_times(4);
        });
        player.waits(1).server->delay(5);
        for (int i = 0; i < 2; i++) {
            buy(player);
            player.waits(.5);
        }
        EXPECT_EQ(player.waits(12).owns(ITEM_DIAMOND_ENTRY), DIAMONDS - price);
    }
}

/// A quick second tap is meant for the price of the first one.
TEST(Store, SellsNothingDearerBeforeThePlayerHasSeenThePrice)
{
    constexpr int64_t GOLD = 3, ENERGY = 4; // bought before; after the fifth, the next costs more
    struct Offer
    {
        const char* button;
        std::function<void(Player&)> open;
        int64_t buys;
    };
    for (auto& [button, open, buys] : std::initializer_list<Offer>{
             {"點十次", [](auto& player) { player.opens(ACTIVITY_VIEW, {.type = 1, .funId = FUNCTION_GOLD_GIVE}); },
              10},
             {"點一次", // the dialog moves aside after the first purchase
              [](auto& player) { player.opensPanel(GOLD_POINTING_DIALOG).taps("點一次").waits(2); }, 2},
             {"確定", [](auto& player) { player.opensPanel(BUY_ENERGY_DIALOG, {}); }, 1}}) {
        Player player(richPlayer());
        player.changes([](server::Player& role) {
            role.changeInfo().set_vip(15);
            role.changeDaily().set_buy_gold_times(GOLD);
            role.changeDaily().set_buy_energy_times(ENERGY);
        });
        open(player.waits(1));
        tapTwice(player, button, .1, .5);
        auto& today = app.role().getDailyStats();
        EXPECT_EQ(today.buy_gold_times() + today.buy_energy_times(), GOLD + ENERGY + buys) << button;
    }
}

/// Gold has been bought on another device while the dialog was open.
TEST(Store, ShowsTheNewPriceOfGoldBeforeItCharges)
{
    Player player(richPlayer());
    player.changes([](server::Player& role) {
        role.changeInfo().set_vip(15);
        role.changeDaily().set_buy_gold_times(4);
    });
    player.waits(1).opensPanel(GOLD_POINTING_DIALOG).waits(1);
    player.changes([](server::Player& role) { role.changeDaily().set_buy_gold_times(5); });
    int64_t left = player.owns(ITEM_DIAMOND_ENTRY);
    player.taps("點一次").waits(1);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), left);
}

/// The dialog is still open after its screen has closed: the confirmation must not buy anything.
TEST(Store, BuysNothingAfterItsScreenHasClosed)
{
    using Steps = std::function<void(Player&)>;
    for (auto& [answer, openDialog] : std::initializer_list<std::pair<const char*, Steps>>{
             {"確定", [](auto& player) { player.opens(STORE_VIEW, STORE_SOUL_ENTRY).taps("換一批"); }},
             {"購買", [](auto& player) { player.opens(VIP_STORE_VIEW, MALL_GOODS).taps("600"); }}}) {
        Player player(richPlayer([](server::Player& role) { setFreeRefreshes(role, 0); }));
        openDialog(player);
        player.waits(1);
        ASSERT_TRUE(player.sees(answer));
        app.scene->openView(HOME_VIEW);
        player.waits(1).tapsPicture("ui/btn_yellow").waits(1);
        EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), DIAMONDS);
        EXPECT_FALSE(app.dialogs->getDialogOpened());
    }
}

TEST(Store, SellsAndUsesEnergyPellets)
{
    Player player(richPlayer());
    player.opensPanel(BUY_ENERGY_DIALOG, {}).taps("使用"); // the player has none yet
    EXPECT_TRUE(player.sees("背包裡沒有熱包子了"));
    player.taps("確定").waits(1);
    EXPECT_EQ(player.owns(ITEM_ENERGY_PELLET_ENTRY), 1);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), DIAMONDS - PELLET_PRICE);
    EXPECT_TRUE(player.sees("今天已買 1"));
    int64_t energy = player.owns(ITEM_ENERGY_ENTRY);
    player.taps("使用").waits(.5).tapsPicture("ui/btn_yellow").waits(2);
    EXPECT_EQ(player.owns(ITEM_ENERGY_ENTRY), energy + 60);
}

TEST(Store, SellsGoldWithOneFreePurchase)
{
    Player player(richPlayer());
    player.opensPanel(GOLD_POINTING_DIALOG);
    tapTwice(player, "點一次", .3, .42); // the second tap comes just after a late reply
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), DIAMONDS) << "only the first purchase is free";
    int64_t gold = player.owns(ITEM_GOLD_ENTRY);
    EXPECT_GE(gold, 92000);
    player.taps("點多次").waits(.5);
    tapTwice(player, "取消", 0, .5); // the second tap hits the offer
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), DIAMONDS);
    player.taps("點多次").waits(.5).tapsPicture("ui/row_step_plus").taps("確定").waits(1);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), DIAMONDS - 20);
    EXPECT_GT(player.owns(ITEM_GOLD_ENTRY), gold);
}

TEST(Store, SellsNoGoldWithoutRoomForIt)
{
    Player player(richPlayer());
    player.changes([](server::Player& role) {
        role.add(ITEM_GOLD_ENTRY, 1'000'000'000); // he keeps as much as he can hold
        role.changeDaily().set_buy_gold_times(1); // the free one
    });
    player.opensPanel(GOLD_POINTING_DIALOG).taps("點一次").waits(1);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), DIAMONDS);
    EXPECT_TRUE(player.sees("已經裝滿了")) << player.reads();
}

TEST(Store, ShowsThePriceOfGoldAtOnce)
{
    Player player(richPlayer());
    player.changes([](server::Player& role) { role.changeDaily().set_buy_gold_times(3); }).waits(1);
    player.server->delay(3);
    player.opensPanel(GOLD_POINTING_DIALOG);
    EXPECT_TRUE(player.sees("點石成金\n10\n")) << player.reads();
}

/// The arrow to the next VIP level must not cover the number's last digit.
TEST(Recharge, ShowsTheWholeNumberThatIsMissingForTheNextLevel)
{
    Player player({.prepare = [](server::Player& role) {
        role.changeInfo().set_vip(15);
        role.changeInfo().set_vip_xp(140000);
    }});
    player.opens(RECHARGE_VIEW, PRODUCTS);
    auto missing = screen::topmost([](vz::Node& node) {
        auto label = dynamic_cast<vz::Label*>(&node);
        return label && label->text() == "60000";
    });
    ASSERT_TRUE(missing) << player.reads();
    auto arrow = missing->parent()->parent()->find(screen::showsPicture("ui/arrow"));
    EXPECT_LE(missing->onScreen({missing->size.w, 0}).x, arrow->onScreen({0, 0}).x);
}

TEST(Recharge, BringsDiamondsAVipLevelAndTheFirstPrize)
{
    PayingPlayer player({{ITEM_DIAMOND_ENTRY, 0}});
    player.opens(RECHARGE_VIEW, PRODUCTS).taps("¥30").waits(1);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 120) << "the first payment is doubled";
    EXPECT_EQ(app.roleModel->getVip(), 1);
    player.taps("¥30").waits(1);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 180);

    player.taps("VIP特權").waits(1).taps("88").waits(2);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 92);
    player.tapsPicture("ui/round").waits(1);

    player.opens(FIRST_PAY_VIEW).taps("領取").waits(2);
    EXPECT_TRUE(app.roleModel->getHeroByHeroEntry(FIRST_PAYMENT_HERO));
    EXPECT_EQ(app.roleModel->redDot(FUNCTION_FIRST_PAY), 0);
}

TEST(Recharge, OpensWhenAPackIsTooExpensive)
{
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 0}}, .level = 60, .prepare = [](server::Player& role) {
                       role.changeInfo().set_vip(1);
                   }});
    player.opens(RECHARGE_VIEW, PRIVILEGES).taps("88").waits(1).taps("去儲值").waits(1);
    EXPECT_TRUE(player.sees("¥30")) << player.reads();
}

/// A pack must not contain more diamonds for its price than a plain purchase.
TEST(Recharge, PacksSellNoCheaperDiamonds)
{
    Player player;
    double bestRate = 0; // diamonds for 1 yuan
    for (auto& row : app.configUtils->getTable<table::RechargeInfo>())
        bestRate = std::max(bestRate, static_cast<double>(row.amount()) / static_cast<double>(row.price()));
    std::vector<std::pair<double, int64_t>> packs; // price, drop
    for (auto& row : app.configUtils->getTable<table::GiftPacks>())
        packs.emplace_back(row.price(), row.drop_id());
    for (auto& offer : app.configUtils->getVariable("GIFT_PACK_OFFERS").pairs())
        packs.emplace_back(offer.at(0), static_cast<int64_t>(offer.at(1)));
    ASSERT_GE(packs.size(), 4u);
    for (auto [price, drop] : packs)
        for (auto& prize : app.roleModel->getItemsByDropId(drop))
            if (prize.refer() == ITEM_DIAMOND_ENTRY) {
                EXPECT_LE(static_cast<double>(prize.amount()) / price, bestRate) << price;
            }
}

/// The prize for the first payment must stay available when the only purchase was a weekly pack, whose counter is
/// reset on Monday.
TEST(Recharge, KeepsTheFirstPrizeUntilItIsTaken)
{
    PayingPlayer player;
    RechargeModel::buyProduct(30, "activity_30");
    player.waits(1);
    player.server->setTime(player.server->now() + 7 * vz::DAY);
    player.waits(5).taps("確定").opens(FIRST_PAY_VIEW).taps("領取").waits(2);
    EXPECT_TRUE(app.roleModel->getHeroByHeroEntry(FIRST_PAYMENT_HERO)) << player.reads();
}

TEST(Recharge, ShowsTheHeroOfTheFirstPrize)
{
    Player player({.level = 60});
    player.opens(FIRST_PAY_VIEW).tapsPicture(displayInfo(FIRST_PAYMENT_HERO, TYPE_HERO).picture).waits(1);
    EXPECT_TRUE(player.sees("定位：")) << player.reads();
}

TEST(Recharge, SellsNothingWithoutAPublisher)
{
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 0}}, .level = 60});
    player.opens(RECHARGE_VIEW, PRODUCTS).taps("¥30").waits(1);
    EXPECT_TRUE(player.sees("功能尚未開啟"));
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 0);
}

TEST(Recharge, PaysTheMonthCardOnceADay)
{
    PayingPlayer player({{ITEM_DIAMOND_ENTRY, 0}});
    app.scene->getLayerPop()->attach(vz::Screens::make(ACTIVITY_MONTH_CARD.name, ACTIVITY_MONTH_CARD.with()));
    RechargeModel::buyProduct(30, "diamond_0_30");
    player.waits(2);
    EXPECT_TRUE(player.sees("剩餘30天"));
    int64_t diamonds = player.owns(ITEM_DIAMOND_ENTRY);
    player.taps("領今天的").waits(1);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), diamonds + 100);
    EXPECT_TRUE(player.sees("今天領過了"));
}

/// Bought shortly before midnight, and not claimed on that day any more. A second one only makes it last longer.
TEST(Recharge, MailsTheFirstDayOfAMonthCard)
{
    for (int cards : {1, 2}) {
        PayingPlayer player;
        for (int i = 0; i < cards; i++) {
            RechargeModel::buyProduct(30, "diamond_0_30");
            player.waits(1);
        }
        for (int day = 0; day < 3; day++) {
            player.server->setTime(vz::dayAfter(player.server->now(), 1) + vz::HOUR);
            player.waits(2);
        }
        auto isFirstDay = [](auto& mail) {
            return mail.prizes_size() == 1 && mail.prizes(0).refer() == ITEM_DIAMOND_ENTRY &&
                   mail.prizes(0).amount() == 100;
        };
        EXPECT_EQ(std::ranges::count_if(player.role().state.get<save::Letters>().unread(), isFirstDay), 1) << cards;
    }
}

/// The connection is lost after the payment and before the notice about it.
TEST(Recharge, ShowsABoughtPackAfterALostConnection)
{
    PayingPlayer player;
    Door::open(FUNCTION_GIFT_PACK);
    player.waits(1);
    ASSERT_FALSE(player.sees("已購買 1/1"));
    loseReply(player, [] { RechargeModel::buyProduct(30, "activity_30"); });
    EXPECT_TRUE(player.sees("已購買 1/1")) << player.reads();
}

TEST(Mall, LimitsPurchasesByVipLevel)
{
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 5000}}, .level = 60});
    player.opens(VIP_STORE_VIEW, MALL_GOODS)
        .taps("600")
        .waits(1)
        .tapsPicture("ui/row_step_plus")
        .tapsPicture("ui/btn_yellow")
        .waits(2);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 3800);
    EXPECT_EQ(player.owns(ITEM_TAVERN_AWAKE_PIECE), 20);
    EXPECT_TRUE(player.sees("剩餘 3/5"));
}

/// The sixth costs more than the first five, also before the server's reply to their purchase has come.
TEST(Mall, SellsForTheShownPriceOnASlowConnection)
{
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 5000}}, .level = 60});
    player.opens(VIP_STORE_VIEW, MALL_GOODS);
    auto choose = [&] {
        auto card = screen::topmost(screen::shows("熱包子"))->parent();
        player.taps(*card->find([](vz::Node& node) { return dynamic_cast<vz::Button*>(&node); })).waits(1);
    };
    choose();
    for (int i = 0; i < 4; i++)
        player.tapsPicture("ui/row_step_plus");
    player.server->delay(2);
    player.tapsPicture("ui/btn_yellow").waits(1);
    choose();
    EXPECT_FALSE(player.sees("購買數量")) << "for the former price";
    player.waits(2);
    choose();
    player.tapsPicture("ui/btn_yellow").waits(3);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 5000 - 5 * 30 - 50);
}

/// Prices rise with the day's purchases. Something else arrives before their number.
TEST(Mall, ShowsNoPriceBeforeItIsKnown)
{
    Player player({.level = 60});
    player.server->delay(3);
    player.opens(VIP_STORE_VIEW, MALL_GOODS);
    app.events.dispatch(PLAYER_INFO_CHANGED, {});
    EXPECT_FALSE(player.waits(.5).sees("熱包子")) << player.reads();
    EXPECT_TRUE(player.waits(3).sees("熱包子")) << player.reads();
}

/// The VIP level rises while the mall is open.
TEST(Mall, SellsAPackAsSoonAsTheVipLevelAllows)
{
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 500}}, .level = 60});
    player.opens(VIP_STORE_VIEW, MALL_VIP_GIFTS).taps("148").waits(1);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 500);
    player.changes([](server::Player& role) { role.changeInfo().set_vip(2); }).taps("148").waits(2);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 500 - 148);
}

/// Bought on the VIP screen while the mall is open below.
TEST(Mall, MarksAPackThatWasBoughtElsewhere)
{
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 500}}, .level = 60, .prepare = [](server::Player& role) {
                       role.changeInfo().set_vip(1);
                   }});
    player.opens(VIP_STORE_VIEW, MALL_VIP_GIFTS);
    ASSERT_FALSE(player.sees("已購買")) << player.reads();
    player.opens(RECHARGE_VIEW, PRIVILEGES).taps("88").waits(2).tapsPicture("ui/round").waits(1).goesBack().waits(1);
    EXPECT_TRUE(player.sees("已購買")) << player.reads();
}
