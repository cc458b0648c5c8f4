#include "Stop.h"
#include "app/manager/constants/items.h"
#include "server/Feature.h"

static constexpr vz::Screen<> CARNIVAL{"CarnivalViewNew"};
/// The evening of the third day.
static const Player::Options THIRD_DAY{
    .has = {{ITEM_DIAMOND_ENTRY, 5000}}, .level = 20, .prepare = [](server::Player& role) {
        role.info().set_created(role.info().created() - 2 * 86400);
        server::reached(server::Moment::NewDay, role);
    }};

static const Stop tasks{"carnival", THIRD_DAY, [](Player& player) { player.opens(CARNIVAL).waits(1); }};
static const Stop offers{"carnival_offers", THIRD_DAY,
                         [](Player& player) { player.opens(CARNIVAL).waits(.5).taps("半價").waits(1); }};
static const Stop preview{"carnival_preview", THIRD_DAY,
                          [](Player& player) { player.opens(CARNIVAL).waits(.5).taps("第七天").waits(1); }};
