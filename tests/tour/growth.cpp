/*
 * Shows the popups that follow an upgrade, as well as a rules page and a picture view, with sample
 * values written into the code. For a hero, two preview models are built, one plain and one
 * changed by a callback, and both go into a popup laid over the current top view. The other kinds
 * of growth hand their sample data to a static show function. The stops share no changing state,
 * so none depends on another having run. Except for the rules page, each ends with a wait that
 * gives its view time to play.
 */
#include "Stop.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/screens/common.h"
#include "app/views/common/PictureView.h"
#include "app/views/growth/AttrStyleType2.h"
#include "app/views/growth/AttrStyleType3.h"
#include "drummer.h"
#include "table/dragonsoul.pb.h"
#include "vz/Stage.h"

constexpr int64_t SWORD = 3011, FLAME = 2091;

/// A hero of medium strength, or the same one after an upgrade.
static HeroModel hero(const std::function<void(msg::HeroRecord&)>& step = {}, int64_t entry = SWORD)
{
    // The callback edits this record before the model is built from it. It may change any field
    // set below except the ability, which is overwritten right after the callback.
    msg::HeroRecord record;
    record.set_entry(entry);
    record.set_quality(2);
    record.set_level(60);
    record.set_grade(4);
    record.set_star(2);
    record.set_ability(23456);
    // Some steps reach into pieces 0 and 1 by index, so these must exist. The pieces' entries
    // derive from the hero's: 3011 gives 30110 to 30113, and 2091 gives 20910 to 20913.
    for (int position = 0; position < 4; position++) {
        auto& piece = *record.add_equips();
        piece.set_entry(10 * entry + position);
        piece.set_position(position);
        piece.set_quality(30);
    }
    std::map<int, double> attributes{{1, 1860}, {2, 940}, {3, 21540}, {20, .18}};
    // An empty std::function counts as false, so a call without a step yields the hero before the
    // upgrade.
    if (step) {
        step(record);
        // Ability and attributes are fixed numbers, not calculated from the record. They rise by
        // the same amounts whatever the step did: the ability from 23456 to 26012, a gain of 2556.
        record.set_ability(26012);
        attributes = {{1, 2210}, {2, 1088}, {3, 25003}, {20, .205}};
    }
    HeroModel model(record, HeroModel::Preview);
    for (auto& [id, value] : attributes)
        model.setAttr(id, value);
    return model;
}

// Both models use the default entry, so they are the same hero and differ in the change and the
// raised values. The upgraded one is passed first; as both have the same type, the compiler would
// accept them in the wrong order too.
static void showUpgrade(Player& player, int step, const std::function<void(msg::HeroRecord&)>& change)
{
    app.scene->getTopView()->add({.z = 999}, vz::make<AttrStyleType3>(hero(change), hero(), step));
    player.waits(3.4);
}

// The sample hero starts at grade 4, star 2 and quality 2, so this stop and the next two each
// raise one of these by a single step.
static const Stop grade{"growth_grade", [](Player& player) {
                            showUpgrade(player, GROWTH::HERO_EVOLUTION, [](auto& record) { record.set_grade(5); });
                        }};
static const Stop star{"growth_star", [](Player& player) {
                           showUpgrade(player, GROWTH::HERO_UPSTAR, [](auto& record) { record.set_star(3); });
                       }};
static const Stop quality{"growth_quality", [](Player& player) {
                              showUpgrade(player, GROWTH::HERO_QUALITY, [](auto& record) { record.set_quality(3); });
                          }};
// Changes the first piece of equipment instead of the hero's own fields. Its awakening level and
// star are unset before, so they go from their defaults to 1.
static const Stop awakening{"growth_awakening", [](Player& player) {
                                showUpgrade(player, GROWTH::HERO_EQUIP_AWAKEN, [](auto& record) {
                                    record.mutable_equips(0)->set_awaken_level(1);
                                    record.mutable_equips(0)->set_star(1);
                                });
                            }};
static const Stop crystal{"growth_crystal", [](Player& player) {
                              // The most that an upgrade can show: all skills and four attributes.
                              CrystalGrowth step{{},
                                                 {{1001, 21300}, {2001, 10771}, {3001, 5728}, {20000, .04}},
                                                 {{1001, 24800}, {2001, 13280}, {3001, 6880}, {20000, .05}},
                                                 12345678,
                                                 12389012};
                              // Entry and star level come from the configuration, from the last
                              // star step of the first crystal, so that they name a row that
                              // exists. Both tables need at least one row for this.
                              auto stars = app.configUtils->getDragonCrystalStarUpInfo(
                                  app.configUtils->getDragonCrystalInfo().begin()->entry());
                              step.crystal.set_entry(stars.last()->entry());
                              step.crystal.set_star_level(stars.last()->star_level());
                              app.scene->getTopView()->add({.z = 999}, vz::make<AttrStyleType3>(step));
                              player.waits(3);
                          }};

// FLAME is passed in both calls, or the popup would compare two different heroes. Piece 1 goes
// from quality 30 to 40, and having a step also raises the ability and the attributes.
static const Stop equipment{"growth_equipment", [](Player& player) {
                                auto now = hero([](auto& record) { record.mutable_equips(1)->set_quality(40); }, FLAME);
                                AttrStyleType2::show(
                                    AttrStyleTYPE::EQUIP_QU_UP,
                                    {hero({}, FLAME), now, {{"裝備大師升到3級"}, {"武器覺醒", false, 2}}});
                                player.waits(1);
                            }};
static const Stop talent{
    "growth_talent", [](Player& player) {
        AttrStyleType2::show(TalentGrowth{hero({}, FLAME), 301203, 5, {{"生命", "+", 1200.}, {"攻擊", "+", 96.}}});
        player.waits(1);
    }};
// Unlike its neighbours, this stop needs a prepared player: level 60, with addDrummer run on the
// role.
static const Stop teamSpell{"growth_team_spell", {.level = 60, .prepare = addDrummer}, [](Player& player) {
                                AttrStyleType2::show(TeamSpellGrowth{{{900100, 4}}, {{900100, 5}}});
                                player.waits(1);
                            }};
static const Stop soul{"growth_soul", [](Player& player) {
                           AttrStyleType2::show(DragonSoulGrowth{2, 3, 4, {{1001, 100}}, {{1001, 140}}});
                           player.waits(1);
                       }};

static const Stop rules{"rules", [](Player& player) {
                            std::string all;
                            // Numbered lines make a long text and tell which part of it is in
                            // view.
                            for (int i = 1; i <= 24; i++)
                                all += std::to_string(i) + ". 晨燈商隊在日落前出發，每位旅人都要帶上自己的燈。\n";
                            player.opens(RULE_VIEW, {.pageName = "商隊守則", .ruleName = "出發以前", .ruleText = all});
                        }};
static const Stop picture{"picture", [](Player& player) {
                              app.scene->getTopView()->add(
                                  {.z = 999}, vz::make<PictureView>("ui/bg_observatory", PictureView::Upgrade));
                              player.waits(1);
                          }};
