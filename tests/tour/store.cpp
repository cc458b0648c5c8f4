#include "app/manager/screens/store.h"
#include "Stop.h"
#include "app/manager/constants/activities.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/stores.h"
#include "app/manager/screens/activity.h"

static const Stop gold{"buy_gold", [](Player& player) {
                           player.opensPanel(GOLD_POINTING_DIALOG).taps("點一次").waits(1).taps("點多次").waits(.5);
                       }};
static const Stop energy{"buy_energy", [](Player& player) { player.opensPanel(BUY_ENERGY_DIALOG, {}); }};
static const Stop vitality{"buy_vitality", {.has = {{ITEM_VITALITY_PELLET_ENTRY, 7}}, .level = 60}, [](Player& player) {
                               player.opensPanel(BUY_ENERGY_DIALOG, {.eType = BuyEnergy::VITALITY});
                           }};

static const Stop stores{"store", [](Player& player) { player.opens(STORE_VIEW, {}); }};
static const Stop few{"store_prizes",
                      [](Player& player) { player.opens(STORE_VIEW, STORE_JING_JI_CHANG_REWARD_ENTRY); }};
static const Stop memories{"store_awaken", [](Player& player) { player.opens(STORE_VIEW, STORE_AWAKEN_ENTRY); }};
static const Stop soldOut{"store_sold_out", {.has = {{ITEM_REBORN_STONE, 900}}, .level = 60}, [](Player& player) {
                              player.opens(STORE_VIEW, {}).taps("150").waits(1).taps("購買").waits(3);
                          }};
static const Stop one{"store_buy_one", [](Player& player) { player.opens(STORE_VIEW, {}).taps("150").waits(1); }};
static const Stop marks{"store_marks", [](Player& player) { player.opens(STORE_VIEW, {}).taps("標記").waits(1); }};

constexpr int PRIVILEGES = 1, PRODUCTS = 2; // pages
static const Stop products{"recharge", [](Player& player) { player.opens(RECHARGE_VIEW, PRODUCTS); }};
static const Stop privileges{"recharge_vip", [](Player& player) { player.opens(RECHARGE_VIEW, PRIVILEGES); }};
static const Stop firstPay{"recharge_first", [](Player& player) { player.opens(FIRST_PAY_VIEW); }};
static const Stop mall{"mall", [](Player& player) { player.opens(VIP_STORE_VIEW, MALL_GOODS); }};
static const Stop mallBuy{"mall_buy",
                          [](Player& player) { player.opens(VIP_STORE_VIEW, MALL_GOODS).taps("600").waits(1); }};
static const Stop mallWeek{"mall_week", [](Player& player) { player.opens(VIP_STORE_VIEW, MALL_WEEK_GIFTS); }};
static const Stop mallGifts{"mall_gifts", [](Player& player) { player.opens(VIP_STORE_VIEW, MALL_VIP_GIFTS); }};
static const Stop mallDragon{"mall_dragon", [](Player& player) { player.opens(VIP_STORE_VIEW, MALL_TREASURY); }};

static void showPage(Player& player, int64_t page)
{
    player.opens(ACTIVITY_VIEW, {.type = WELFARE_HUB, .activity_id = page}).waits(2);
}
static const Stop cardPage{"hub_card", [](Player& player) { showPage(player, ACTIVITY_ID::MONTHCARD); }};
static const Stop packPage{"hub_packs", [](Player& player) { showPage(player, ACTIVITY_ID::GIFTPACKAGE); }};

static Player::Options DEVELOPMENT{.level = 60, .world = {.isDevelopment = true, .seed = 7}};
static const Stop paid{"recharge_paid", DEVELOPMENT, [](Player& player) {
                           app.isDevelopment = true;
                           player.opens(RECHARGE_VIEW, PRODUCTS).taps("¥90").waits(4);
                       }};
static const Stop firstGift{
    "recharge_first_paid", DEVELOPMENT, [](Player& player) {
        app.isDevelopment = true;
        player.opens(RECHARGE_VIEW, PRODUCTS).taps("¥90").waits(4).opens(FIRST_PAY_VIEW).waits(1);
    }};
/// As many diamonds as other stops show, after the monthly card has added some.
static Player::Options RICH_PLAYER{
    .has = {{ITEM_GOLD_ENTRY, 1'234'567}, {ITEM_DIAMOND_ENTRY, 98640}, {ITEM_ENERGY_ENTRY, 118}},
    .level = 60,
    .world = {.isDevelopment = true, .seed = 7}};
static const Stop runningCard{"hub_card_running", RICH_PLAYER, [](Player& player) {
                                  app.isDevelopment = true;
                                  player.opens(RECHARGE_VIEW, PRODUCTS).taps("¥30").waits(4).goesBack().waits(1);
                                  showPage(player, ACTIVITY_ID::MONTHCARD);
                              }};
