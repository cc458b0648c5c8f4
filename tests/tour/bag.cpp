/*
 * Fills a bag with many kinds of items and shows its tabs and the dialogs for using, selling,
 * composing and decomposing. Each stop gets a player with the same contents from playerOptions and
 * opens the bag at a tab, 0 or one of the item tags. The dialogs are then reached by tapping the
 * button's text.
 */
#include "app/manager/screens/bag.h"
#include "Stop.h"
#include "app/manager/constants/items.h"

/// A player with many different items.
static Player::Options playerOptions()
{
    return {
        .name = "當歸的徒弟", .has = {{ITEM_GOLD_DIAMOND_ENTRY, 50}}, .level = 60, .prepare = [](server::Player& role) {
            // Varies the amounts without chance, so that the pictures stay the same: 3, 22, 155,
            // 181, 1, 8 and so on. The remainder plus one keeps each amount between 1 and 181,
            // never zero.
            int64_t amount = 3;
            for (int64_t item :
                 {101,    102,    103,    104,    201,   202,    410,   451,    452,    4,     200001, 200002,
                  200044, 200048, 20206,  20207,  20208, 200164, 3011,  2091,   1031,   700,   9999,   212005,
                  10390,  105000, 107000, 111000, 40101, 40102,  40103, 210001, 210002, 213001}) {
                role.add(item, amount);
                amount = amount * 7 % 181 + 1;
            }
            // This item is in the list above too, so the 100 come on top of its amount there.
            role.add(210001, 100);
            for (int64_t artifact : {23000, 24000, 25010, 23990, 24990, 25990})
                role.give(TYPE_ARTIFACT, artifact, 1);
        }};
}

static const Stop items{"bag", playerOptions(), [](Player& player) { player.opens(BAG_VIEW, 0).waits(1); }};
static const Stop stones{"bag_stones", playerOptions(),
                         [](Player& player) { player.opens(BAG_VIEW, ITEM_TAG_SOUL_STONE).waits(1); }};
static const Stop artifacts{"bag_artifacts", playerOptions(),
                            [](Player& player) { player.opens(BAG_VIEW, ITEM_TAG_ARTIFACT).waits(1); }};
static const Stop use{"bag_use", playerOptions(),
                      [](Player& player) { player.opens(BAG_VIEW, 0).taps("使用").waits(1); }};
static const Stop sell{"bag_sell", playerOptions(),
                       [](Player& player) { player.opens(BAG_VIEW, ITEM_TAG_FUSHI).taps("出售").waits(1); }};
static const Stop sale{
    "bag_sale", playerOptions(), [](Player& player) {
        // The wait lets the sale's dialog open, as the yellow button is tapped on it.
        player.opens(BAG_VIEW, ITEM_TAG_FUSHI).taps("出售").waits(1).tapsPicture("btn_yellow").waits(1);
    }};
static const Stop gems{"bag_compose", playerOptions(),
                       [](Player& player) { player.opens(BAG_VIEW, ITEM_TAG_FUSHI).taps("合成").waits(1); }};
// Taps the same text as the stop before; the tab decides what is composed.
static const Stop crystals{"bag_crystal", playerOptions(), [](Player& player) {
                               player.opens(BAG_VIEW, ITEM_TAG_DRAGON_CRYSTAL).taps("合成").waits(1);
                           }};
static const Stop stars{"bag_decompose", playerOptions(),
                        [](Player& player) { player.opens(BAG_VIEW, ITEM_TAG_RUNES).taps("分解").waits(1); }};
