#include "Stop.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/stores.h"
#include "app/manager/screens.h"

static const Stop gold{"buy_gold", [](Player& player) {
                           player.opensPanel(GOLD_POINTING_DIALOG).taps("點一次").waits(1).taps("點多次").waits(.5);
                       }};
static const Stop energy{"buy_energy", [](Player& player) { player.opensPanel(BUY_ENERGY_DIALOG, {}); }};
static const Stop vitality{"buy_vitality", {.has = {{ITEM_VITALITY_PELLET_ENTRY, 7}}, .level = 60}, [](Player& player) {
                               player.opensPanel(BUY_ENERGY_DIALOG, {.eType = BuyEnergy::VITALITY});
                           }};

static const Stop stores{"store", [](Player& player) { player.opens(STORE_VIEW, {}); }};
static const Stop few{"store_rewards",
                      [](Player& player) { player.opens(STORE_VIEW, STORE_JING_JI_CHANG_REWARD_ENTRY); }};
static const Stop one{"store_buy_one", [](Player& player) { player.opens(STORE_VIEW, {}).taps("250").waits(1); }};
static const Stop marks{"store_marks", [](Player& player) { player.opens(STORE_VIEW, {}).taps("標記").waits(1); }};
