/*
 * Scenes of the dragon soul screen, which has one tab for souls and one for crystals. OPTIONS
 * writes souls and crystals straight into the stored server messages, and the scripts then open a
 * tab and tap labels to reach a part of it. The labels and the prepared numbers belong together,
 * since one script finds its crystal by the level shown. The last two scenes leave OPTIONS out and
 * so start without its crystals.
 */
#include "app/manager/screens/dragonsoul.h"
#include "Stop.h"
#include "app/manager/constants/items.h"
#include "message/login.pb.h"

constexpr int SOULS = 1, CRYSTALS = 2; // tabs
constexpr int64_t LAMP_OIL = 212001;   // fills the holes of a soul

/// A player with three upgraded dragon souls, a locked one, and two crystals in their slots.
static const Player::Options OPTIONS{
    .has = {{LAMP_OIL, 62}, {212002, 40}, {213001, 900}, {211002, 340}, {210001, 3}, {ITEM_GOLD_ENTRY, 3652000}},
    .level = 62,
    .prepare = [](server::Player& role) {
        // Both arrays are indexed by soul. The second soul, for example, has level 3 and FILLED 2,
        // so holes 0 and 1 hold LAMP_OIL and holes 2 to 7 hold item 0. The fourth has level 0 and
        // still gets its eight holes, all with item 0.
        constexpr int64_t LEVELS[] = {4, 3, 3, 0}, FILLED[] = {8, 2, 5, 0};
        auto& souls = *role.state.change<msg::QueryMyselfRes>().mutable_info();
        // Without this, Add() would append the four souls to whatever the message already holds.
        souls.Clear();
        for (int i = 0; i < 4; i++) {
            auto& soul = *souls.Add();
            soul.set_entry(i + 1);
            soul.set_dragon_soul_level(LEVELS[i]);
            for (int pos = 0; pos < 8; pos++) {
                auto& hole = *soul.add_hole_info();
                hole.set_pos(pos);
                hole.set_item_id(pos < FILLED[i] ? LAMP_OIL : 0);
            }
        }
        int64_t hole = 0;
        // The first element spells out std::tuple because the type of the list is deduced from it;
        // the braced ones after it convert to that type.
        for (auto [entry, level, stars] : {std::tuple(1003, 42, 4), {2002, 30, 2}, {3001, 1, 0}, {5002, 12, 1}}) {
            role.give(TYPE_DRAGON_CRYSTAL, entry, 1);
            // Takes the last crystal, so it relies on give() having just appended the new one at
            // the end.
            auto& crystal = *role.state.change<msg::QueryMyselfHeroRes>().mutable_dragon_crystal()->rbegin();
            crystal.set_level(level);
            crystal.set_star_level(stars);
            crystal.set_star_exp(stars == 2 ? 3000 : 0);
            // The counter goes up for each crystal, but only the first two, 1003 and 2002, are put
            // into positions 1 and 2.
            if (++hole <= 2)
                crystal.set_position(hole);
        }
    }};

static const Stop wing{"dragonsoul", OPTIONS, [](Player& player) { player.opens(DRAGON_SOUL_VIEW, SOULS).waits(1); }};
static const Stop head{"dragonsoul_head", OPTIONS,
                       [](Player& player) { player.opens(DRAGON_SOUL_VIEW, SOULS).waits(1).taps("龍首").waits(1); }};
static const Stop claw{"dragonsoul_claw", OPTIONS,
                       [](Player& player) { player.opens(DRAGON_SOUL_VIEW, SOULS).waits(1).taps("龍爪").waits(1); }};
static const Stop tail{"dragonsoul_tail", OPTIONS,
                       [](Player& player) { player.opens(DRAGON_SOUL_VIEW, SOULS).waits(1).taps("龍尾").waits(1); }};
static const Stop totals{"dragonsoul_sums", OPTIONS,
                         [](Player& player) { player.opens(DRAGON_SOUL_VIEW, SOULS).waits(1).taps("總覽").waits(1); }};
static const Stop filled{"dragonsoul_filled", OPTIONS,
                         [](Player& player) { player.opens(DRAGON_SOUL_VIEW, SOULS).waits(1).taps("啟動").waits(.8); }};

static Player& openCrystals(Player& player)
{
    return player.opens(DRAGON_SOUL_VIEW, CRYSTALS).waits(1);
}
static const Stop crystal{"dragoncrystal", OPTIONS, [](Player& player) { openCrystals(player); }};
static const Stop level{"dragoncrystal_level", OPTIONS,
                        [](Player& player) { openCrystals(player).taps("升級").waits(.5); }};
static const Stop star{"dragoncrystal_star", OPTIONS,
                       [](Player& player) { openCrystals(player).taps("升星").waits(.5); }};
// The label "30" is the level given to crystal 2002 in OPTIONS, the only one with star experience
// (3000). Change both together.
static const Stop ready{"dragoncrystal_star_ready", OPTIONS,
                        [](Player& player) { openCrystals(player).taps("30").taps("升星").waits(.5); }};
static const Stop catalogue{"dragoncrystal_index", OPTIONS,
                            [](Player& player) { openCrystals(player).taps("圖鑑").waits(.5); }};
static const Stop bag{"dragoncrystal_bag", OPTIONS,
                      [](Player& player) { openCrystals(player).taps("更換").waits(.5); }};
static const Stop none{"dragoncrystal_none", {.level = 36}, [](Player& player) { openCrystals(player); }};
static const Stop poor{"dragoncrystal_seek", {.level = 58}, [](Player& player) {
                           openCrystals(player);
                           constexpr float PLUS_WIDTH = 48; // width of the plus in an empty slot
                           // The plus has no text to tap, so it is searched for by type and exact
                           // width. The result is dereferenced at once, so the open tab must show
                           // a button of that width.
                           auto plus = app.scene->getTopView()->find([](vz::Node& node) {
                               return dynamic_cast<vz::Button*>(&node) && node.size.w == PLUS_WIDTH;
                           });
                           player.taps(*plus).waits(.5);
                       }};
