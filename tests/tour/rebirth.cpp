/*
 * Walks through the rebirth screen with one richly equipped player. The prepare step in OPTIONS
 * writes heroes, spirits and crystals straight into the player's state. Each stop then opens a tab
 * through openTab and taps its way to the moment it wants to show. Stops that need something more,
 * such as a certain hero or artifact, add it through changes before they open the tab.
 */
#include "app/manager/screens/rebirth.h"
#include "../rebirth_pages.h"
#include "Stop.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/constants/items.h"
#include "app/views/common/Item.h"
#include "app/views/common/LayerDialog.h"
#include "message/login.pb.h"
#include "table/dragonsoul.pb.h"
#include "table/heroes.pb.h"
#include "table/spirit.pb.h"

/// A player with upgraded heroes, soul stones, spirits and dragon crystals.
static const Player::Options OPTIONS{.has = {{ITEM_GOLD_ENTRY, 2'000'000},
                                             {ITEM_DIAMOND_ENTRY, 5000},
                                             {ITEM_HERO_QUALITY_ENTRY, 120},
                                             {3011, 60},
                                             {1041, 12},
                                             {2021, 25}},
                                     .level = 45,
                                     .prepare = [](server::Player& role) {
                                         auto& tables = *app.configUtils;
                                         for (int64_t entry : {3011, 1031, 2091}) {
                                             // A hero the player already owns is changed in place;
                                             // addHero is called for the others, so none of the
                                             // three is added twice.
                                             auto& hero =
                                                 role.hero(entry) ? *role.changeHero(entry) : role.addHero(entry);
                                             hero.set_level(26);
                                             hero.set_grade(3);
                                             hero.set_star(2);
                                             // Quality goes up one step if the tables have a row
                                             // for the next one. A hero of quality 3 is looked up
                                             // at 4 and becomes 4, while one without a next row
                                             // keeps its quality.
                                             if (tables.getHeroQualityInfo(entry, hero.quality() + 1))
                                                 hero.set_quality(hero.quality() + 1);
                                         }
                                         // One counter runs through both loops, so a spirit and a
                                         // crystal never share an id here. If there were 12 spirit
                                         // rows, they would take 9000 to 9011 and the first
                                         // crystal 9012.
                                         int64_t id = 9000;
                                         auto& state = role.state.change<msg::QueryMyselfHeroRes>();
                                         // One spirit for each row of the table, so a row added
                                         // there turns up in these stops without a change here.
                                         for (auto& row : tables.getSpiritBookInfo()) {
                                             auto& spirit = *state.add_element_sprite();
                                             spirit.set_id(id++);
                                             spirit.set_entry(row.id());
                                             spirit.set_level(5);
                                         }
                                         for (auto& row : tables.getDragonCrystalInfo()) {
                                             auto& crystal = *state.add_dragon_crystal();
                                             crystal.set_id(id++);
                                             crystal.set_entry(row.entry());
                                             crystal.set_level(3);
                                         }
                                     }};

// The kind defaults to HEROES; the spirit and artifact stops pass their own kind along with a tab.
static void openTab(Player& player, int tab, int kind = HEROES)
{
    player.opens(RENASCENCE_VIEW, tab, kind).waits(1);
}
static const Stop exchange{"rebirth_exchange", OPTIONS, [](Player& player) { openTab(player, EXCHANGE); }};
static const Stop reborn{"rebirth_hero", OPTIONS, [](Player& player) {
                             openTab(player, REBIRTH);
                             player.taps("點這裡選擇").waits(.6).taps("緋燈").waits(1);
                         }};
static const Stop asked{"rebirth_asked", OPTIONS, [](Player& player) {
                            openTab(player, REBIRTH);
                            // Same path as in rebirth_hero, which ends here with the hero chosen;
                            // this stop goes on to press the button.
                            player.taps("點這裡選擇").waits(.6).taps("緋燈").waits(1);
                            player.tapsPicture("ui/btn_yellow").waits(1);
                        }};
static const Stop quality{
    "rebirth_quality", OPTIONS, [](Player& player) {
        // Added here and not in OPTIONS, so the other stops do not have this hero. It has to be
        // there before the tab opens and the chooser is tapped.
        player.changes([](server::Player& role) { role.addHero(2031); }).waits(.5);
        openTab(player, QUALITY);
        // The name to tap is read from the hero's table row, so it keeps matching when the hero is
        // renamed there.
        player.taps("點這裡選擇").waits(.8).taps(text(app.configUtils->getHeroInfoByEntry(2031)->name()));
        player.waits(1);
    }};
static const Stop transform{"rebirth_transform", OPTIONS, [](Player& player) { openTab(player, SWAP); }};
// Ends with the chooser still open, nothing picked.
static const Stop picker{"rebirth_picker", OPTIONS, [](Player& player) {
                             openTab(player, SWAP);
                             player.taps("點這裡選擇").waits(1);
                         }};
static const Stop spirits{"rebirth_spirits", OPTIONS, [](Player& player) {
                              openTab(player, ONLY_TAB, SPIRITS);
                              player.taps("自動選擇").waits(1);
                          }};
/// Chooses the first item in the dialog.
static void chooseFirstItem(Player& player)
{
    player.taps("點這裡選擇").waits(1);
    // The cast yields null for nodes of other types, which counts as no match, so find stops at a
    // LayerDialog under the top view. Looking inside that dialog keeps the next search away from
    // items on the screen behind it.
    auto dialog = app.scene->getTopView()->find([](vz::Node& node) { return dynamic_cast<LayerDialog*>(&node); });
    // Both results are used directly, so the dialog must be open and hold at least one item by
    // now.
    player.taps(*dialog->find([](vz::Node& node) { return dynamic_cast<Item*>(&node); })).waits(1);
}
static const Stop artifact{"rebirth_artifact", OPTIONS, [](Player& player) {
                               player.changes([](server::Player& role) { role.give(TYPE_ARTIFACT, 25010, 1); });
                               openTab(player, ARTIFACT_EXCHANGE, ARTIFACTS);
                               // Both calls tap the same label. The second one therefore counts on
                               // the label still being shown for the slot left empty after the
                               // first choice.
                               chooseFirstItem(player); // the artifact
                               chooseFirstItem(player); // what it becomes
                               player.tapsPicture("ui/btn_yellow").waits(1);
                           }};
static const Stop help{"rebirth_help", OPTIONS, [](Player& player) {
                           openTab(player, QUALITY);
                           player.taps("?").waits(1);
                       }};
