/*
 * Shows the hero screen with its tabs, equipment, artifacts and dialogs, and the roster. Nearly
 * all stops share one set of options, whose prepare function gives three heroes, their equipment
 * and some artifacts a middling state, so that further upgrades are possible. A stop then opens
 * hero 3011 at a given tab through one of the helpers and taps on from there. Changes to the role
 * made before opening set the starting state; the one made while the screen is open plays as an
 * upgrade.
 */
#include "app/manager/screens/heroes.h"
#include "Stop.h"
#include "app/manager/constants/items.h"
#include "app/rules/displayInfo.h"
#include "app/views/common/HeroInfoTip.h"
#include "app/views/heroes/HeroArtifactPanel.h"
#include "app/views/heroes/HeroUpgradePanel.h"
#include "server/lineup.h"

// Used in two places that must agree: prepare sets this gem into the artifact, and a later stop
// finds it on the screen by its picture.
static constexpr int64_t GEM = 40102;

/// A player with three upgraded heroes and materials for further upgrades.
static const Player::Options OPTIONS{.has = {{ITEM_GOLD_ENTRY, 2'000'000},
                                             {101, 40},
                                             {102, 12},
                                             {ITEM_STAR_STONE_ENTRY, 500},
                                             {3011, 60},
                                             {9999, 30},
                                             {700, 90},
                                             {60001, 50},
                                             {40101, 9},
                                             {40102, 2}},
                                     .level = 46,
                                     .prepare = [](server::Player& role) {
                                         // A reference to the units of the first lineup, so the
                                         // loop below changes the lineup itself. They are copied
                                         // into the player's info after the loop, which keeps the
                                         // two alike.
                                         auto& units = *server::lineupOf(role, 0).mutable_units();
                                         int place = 0;
                                         for (int64_t entry : {3011, 1031, 2091}) {
                                             // A new player may own some of these heroes already.
                                             // An owned one is changed, a missing one is added, so
                                             // no hero is added twice.
                                             auto& hero =
                                                 role.hero(entry) ? *role.changeHero(entry) : role.addHero(entry);
                                             hero.set_level(26);
                                             hero.set_grade(3);
                                             hero.set_star(2);
                                             // The equipment's level depends on the place: 12 for
                                             // hero 3011, 13 for 1031 and 14 for 2091. It has to
                                             // be set before the place is counted up below.
                                             for (auto& equip : *hero.mutable_equips())
                                                 equip.set_level(12 + place);
                                             // Set replaces an element that exists and doesn't
                                             // append, so the lineup needs at least three units
                                             // beforehand.
                                             units.Set(place++, entry);
                                         }
                                         *role.changeInfo().mutable_units() = units;
                                         constexpr int64_t WHETSTONE = 25010, CHARM = 24500, FOOD = 23990;
                                         // The order matters, as the code below picks an artifact
                                         // by its index. The second whetstone and the three pieces
                                         // of FOOD remain unworn, for the stops that exchange or
                                         // feed an artifact.
                                         for (int64_t artifact : {WHETSTONE, CHARM, WHETSTONE, FOOD, FOOD, FOOD})
                                             role.give(TYPE_ARTIFACT, artifact, 1);
                                         // Index 0 is the first artifact in the player's list, so
                                         // the list must not be empty here.
                                         auto& equipped =
                                             *role.state.change<msg::QueryMyselfHeroRes>().mutable_artifacts(0);
                                         // Hero 3011 is the one that most stops open. The other
                                         // two heroes get no artifact here.
                                         equipped.set_hero_entry(3011);
                                         equipped.set_level(8);
                                         equipped.set_refine_level(2);
                                         equipped.set_refine_part(1);
                                         // Sets the first socket in place, so the artifact must
                                         // already have an entry for it.
                                         equipped.set_gemstone(0, GEM);
                                     }};

/// Taps the first plus in the panel, not the one that buys gold.
template<class Panel>
static void tapPlus(Player& player)
{
    // Looks for the panel by its type first, then for the plus inside that panel, which keeps a
    // plus elsewhere in the view out of the search. Both results are dereferenced, so the caller
    // must have opened the tab that contains the panel.
    auto panel = app.scene->getTopView()->find([](vz::Node& node) { return dynamic_cast<Panel*>(&node); });
    player
        .taps(*panel->find([](vz::Node& node) {
            auto picture = dynamic_cast<vz::Sprite*>(&node);
            return picture && picture->path() == "ui/plus";
        }))
        .waits(1);
}

// Starts at 1 because the values are passed to the hero screen as its tab numbers: LEVEL is 1,
// STARS is 4 and FRIENDSHIPS is 7. A new name in the middle would shift those after it.
enum Tab { LEVEL = 1, GRADE, TALENT, STARS, BREAKTHROUGH, BONDS, FRIENDSHIPS };

static void openHero(Player& player, Tab tab)
{
    player.opens(HERO_VIEW, {.hero_entry = 3011, .tab = tab}).waits(1);
}
// Makes the tab a template argument, so that each instance is a plain function that a Stop can
// take directly.
template<Tab TAB>
static void openTab(Player& player)
{
    openHero(player, TAB);
}
static const Stop attributes{"hero", OPTIONS, openTab<LEVEL>};
static const Stop evolution{"hero_evolution", OPTIONS, openTab<GRADE>};
static const Stop talent{"hero_talent", OPTIONS, openTab<TALENT>};
static const Stop breakthrough{"hero_break", OPTIONS, openTab<BREAKTHROUGH>};
static const Stop bonds{"hero_bonds", OPTIONS, openTab<BONDS>};
static const Stop friendships{"hero_friendships", OPTIONS, openTab<FRIENDSHIPS>};

// The pair names the piece of equipment and its tab. Piece 0 is the same one that the stops below
// change through mutable_equips(0), so their changes are visible here.
template<int TAB>
static void openEquipment(Player& player)
{
    player.opens(HERO_VIEW, {.hero_entry = 3011, .equip = std::pair(0, TAB)}).waits(1);
}
static const Stop equipment{"hero_equip", OPTIONS, openEquipment<1>};
static const Stop quality{"hero_equip_quality", OPTIONS, openEquipment<2>};
static const Stop awakening{"hero_equip_awaken", OPTIONS, openEquipment<3>};
// The awakening level is set before the screen opens, so the piece appears as awakened from the
// start and no upgrade is played.
static void openAwakened(Player& player)
{
    player.changes([](server::Player& role) { role.changeHero(3011)->mutable_equips(0)->set_awaken_level(3); });
    openEquipment<3>(player);
}
static const Stop awake{"hero_equip_awake", OPTIONS, openAwakened};
static const Stop awakenings{"hero_equip_awakenings", OPTIONS, [](Player& player) {
                                 openAwakened(player);
                                 player.taps("一覽").waits(1);
                             }};
static const Stop forgets{"hero_equip_forget", OPTIONS, [](Player& player) {
                              openAwakened(player);
                              player.taps("收回覺醒").waits(1);
                          }};
// Gives two materials, 120 of 10390 and 14 of 10490, and puts the piece partway through a level:
// level 4 with 60 points towards the next. All of it is in place before the tab opens.
static const Stop polished{"hero_equip_refine", OPTIONS, [](Player& player) {
                               player.changes([](server::Player& role) {
                                   role.add(10390, 120);
                                   role.add(10490, 14);
                                   role.changeHero(3011)->mutable_equips(0)->set_refine_level(4);
                                   role.changeHero(3011)->mutable_equips(0)->set_refine_exp(60);
                               });
                               openEquipment<4>(player);
                           }};
// Works like openEquipment, but for the artifact in place 0. For hero 3011 that is the one
// equipped during preparation, at level 8 with a gem in its first socket.
template<int TAB>
static void openArtifact(Player& player)
{
    player.opens(HERO_VIEW, {.hero_entry = 3011, .artifact = std::pair(0, TAB)}).waits(1);
}
static const Stop artifactWorn{"hero_artifact", OPTIONS, openArtifact<1>};
// The automatic choice fills in artifacts to feed, which works because preparation left some
// unworn.
static const Stop artifactLevel{"hero_artifact_level", OPTIONS, [](Player& player) {
                                    openArtifact<2>(player);
                                    player.taps("自動放入").waits(.5);
                                }};
static const Stop artifactRefine{"hero_artifact_refine", OPTIONS, openArtifact<3>};
static const Stop artifactGems{"hero_artifact_gems", OPTIONS, openArtifact<4>};
// The picture is looked up from the gem's entry instead of being written out, so the tap follows
// if the gem's picture changes. It hits the gem that preparation set into the first socket.
static const Stop gemChoice{"hero_gem_choice", OPTIONS, [](Player& player) {
                                openArtifact<4>(player);
                                player.tapsPicture(displayInfo(GEM).picture).waits(1);
                            }};
static const Stop artifactChoice{"hero_artifact_choice", OPTIONS, [](Player& player) {
                                     openArtifact<1>(player);
                                     player.taps("更換").waits(1);
                                 }};

// Does by hand what "自動放入" does in the stop for the level: the plus in the panel opens the choice
// of artifacts to feed.
static const Stop artifactFood{"hero_artifact_food", OPTIONS, [](Player& player) {
                                   openArtifact<2>(player);
                                   tapPlus<heroes::HeroArtifactPanel>(player);
                               }};
static const Stop artifactSteps{"hero_artifact_steps", OPTIONS, [](Player& player) {
                                    openArtifact<3>(player);
                                    player.taps("一覽").waits(1);
                                }};
static const Stop gemsMade{"hero_gems_made", OPTIONS, [](Player& player) {
                               openArtifact<4>(player);
                               player.taps("寶石合成").waits(1);
                           }};
// Opens hero 1031, to whom preparation gives no artifact, to show the place while it is free.
static const Stop artifactFree{"hero_artifact_free", OPTIONS, [](Player& player) {
                                   player.opens(HERO_VIEW, {.hero_entry = 1031, .artifact = std::pair(0, 1)}).waits(1);
                               }};

// The input is tapped before typing, so that it has the focus when the text arrives.
static const Stop comments{"hero_comments", OPTIONS, [](Player& player) {
                               openHero(player, LEVEL);
                               player.taps("留言").waits(1).tapsPicture("ui/input").types("他切菜很快，就是不會關火。");
                               player.taps("送出").waits(1);
                           }};
// Opens the tip directly instead of through a tap, and gives it the current top view. The hero
// screen therefore has to be open before this.
static const Stop tip{"hero_tip", OPTIONS, [](Player& player) {
                          openHero(player, BONDS);
                          vz::make<HeroInfoTip>(3011, *app.scene->getTopView())->open();
                          player.waits(.5);
                      }};

static const Stop masteries{"hero_masteries", OPTIONS, [](Player& player) {
                                openHero(player, LEVEL);
                                player.taps("大師").waits(1);
                            }};
static const Stop grades{"hero_grades", OPTIONS, [](Player& player) {
                             openHero(player, GRADE);
                             player.taps("一覽").waits(1);
                         }};
// Copies the shared options and raises the level from 46 to 52 for the two stops about stars; the
// others keep 46. It runs while the stops below are initialized, so it has to stand after OPTIONS,
// which is then already built.
static Player::Options optionsForStars()
{
    auto options = OPTIONS;
    options.level = 52;
    return options;
}
static const Stop stars{"hero_stars", optionsForStars(), openTab<STARS>};
static const Stop starSteps{"hero_star_steps", optionsForStars(), [](Player& player) {
                                openHero(player, STARS);
                                player.taps("一覽").waits(1);
                            }};

// The grade changes from 3 to 4 while the screen is open, so the client receives it as news and
// can show the evolution. Set before opening, it would just be the hero's state. The short wait
// ends the stop early in that reaction.
static const Stop evolved{"hero_evolved", OPTIONS, [](Player& player) {
                              openHero(player, GRADE);
                              player.changes([](server::Player& role) { role.changeHero(3011)->set_grade(4); });
                              player.waits(.8);
                          }};
static const Stop roster{"roster", OPTIONS, [](Player& player) { player.opens(NEW_HERO_LIST_VIEW).waits(1); }};
// Hero 3021 is not among the three that preparation adds, so the screen shows a hero that the
// player was not given here.
static const Stop stranger{"hero_stranger", OPTIONS,
                           [](Player& player) { player.opens(HERO_VIEW, {.hero_entry = 3021}).waits(1); }};
static const Stop called{"hero_called", OPTIONS,
                         [](Player& player) { player.opens(NEW_HERO_LIST_VIEW).waits(1).taps("可召喚").waits(2); }};
// The upgrade panel belongs to the LEVEL tab, which is why that is opened before tapPlus searches
// for it.
static const Stop potion{"hero_potion", OPTIONS, [](Player& player) {
                             openHero(player, LEVEL);
                             tapPlus<heroes::HeroUpgradePanel>(player);
                         }};
// The button "一覽" appears in several stops, and the tab opened before decides what it lists:
// grades under GRADE, star steps under STARS and skills here under TALENT.
static const Stop skills{"hero_skills", OPTIONS, [](Player& player) {
                             openHero(player, TALENT);
                             player.taps("一覽").waits(1);
                         }};
