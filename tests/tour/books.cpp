/*
 * Shows the talent, collection and hero windows to one level 45 player whose items and heroes are
 * set up beforehand. Some stops go through the game's own views and buttons, others build a dialog
 * or panel directly from hero models held by the client. The stops for the spell and the card look
 * up hero 3011 and dereference the result at once, so they rely on the hero list in the shared
 * options.
 */
#include "Stop.h"
#include "app/manager/constants/items.h"
#include "app/manager/screens/collection.h"
#include "app/manager/screens/heroes.h"
#include "app/manager/screens/talent.h"
#include "app/models/RoleModel.h"
#include "app/models/heroes/HeroModel.h"
#include "app/views/common/SoulStoneExchangeDialog.h"
#include "app/views/common/SpellTips.h"

static const Player::Options OPTIONS{
    .has = {{ITEM_TALENT_ENTRY, 9}, {1021, 12}, {2021, 80}}, .level = 45, .prepare = [](server::Player& role) {
        role.changeStats().set_last_talent_entry(7);
        // Heroes the role already has are skipped, so none is added twice. Keep 3011 in the list,
        // as later stops need it.
        for (int64_t entry : {3011, 1031, 2091, 2031, 1021})
            if (!role.hero(entry))
                role.addHero(entry);
    }};

static const Stop talents{"talents", OPTIONS, [](Player& player) { player.opens(NEW_TALENT_VIEW).waits(1); }};
static const Stop totals{"talent_sums", OPTIONS,
                         [](Player& player) { player.opens(NEW_TALENT_VIEW).waits(1).taps("天賦屬性").waits(1); }};
static const Stop gift{"talent_gift", OPTIONS, [](Player& player) {
                           player.opens(NEW_TALENT_VIEW).waits(1).tapsPicture("ui/talent_10").waits(1);
                       }};
static const Stop book{"collection", OPTIONS, [](Player& player) { player.opens(FETTER_VIEW).waits(1); }};
static const Stop grants{"collection_grants", OPTIONS,
                         [](Player& player) { player.opens(FETTER_VIEW).waits(1).taps("屬性總覽").waits(1); }};

static const Stop boss{"collection_ready", OPTIONS,
                       [](Player& player) { player.opens(FETTER_VIEW).waits(1).taps("鐵伯").waits(1); }};

// Wraps the records of the player's own heroes in new models marked OtherPlayers, so no second
// player is needed. It reads app.roleModel, so call it within the steps of a stop, not while the
// statics are constructed.
static HeroesToSee others()
{
    HeroesToSee some;
    for (auto hero : app.roleModel->getAllHeroes())
        some.heroes.push_back(std::make_shared<HeroModel>(hero->record, HeroModel::OtherPlayers));
    return some;
}
// The trailing underscore keeps this name apart from the function others() in the same scope.
static const Stop others_{"other_players_heroes", OPTIONS,
                          [](Player& player) { player.opens(PLAYER_PANEL, others()).waits(1); }};
static const Stop handbook{"handbook", OPTIONS,
                           [](Player& player) { player.opens(HAND_BOOK_VIEW, others()).waits(1); }};
static const Stop spell{"spell_tips", OPTIONS, [](Player& player) {
                            auto hero = *app.roleModel->getHeroByHeroEntry(3011);
                            vz::make<SpellTips>(
                                SpellTips::Options{.hero = hero, .spell = hero.getSpell(1), .slot = SpellTips::Skill})
                                ->open();
                            player.waits(1);
                        }};
static const Stop stones{
    "stone_exchange", OPTIONS, [](Player& player) {
        // The 30 stones are added on the server, and the wait of .5 leaves time for them to reach
        // the client before the dialog opens.
        player.changes([](server::Player& role) { role.add(OMNIPOTENT_SOUL_STONE_ENTRY, 30); }).waits(.5);
        vz::make<SoulStoneExchangeDialog>(3011, 80)->open();
        player.waits(1);
    }};
static const Stop card{"hero_card", OPTIONS, [](Player& player) {
                           auto hero = std::make_shared<HeroModel>(*app.roleModel->getHeroByHeroEntry(3011));
                           player.opensPanel(CARD_PANEL, {.hero = hero, .isNew = true}).waits(1);
                       }};
