/*
 * Opens the carnival as seen on its third and ninth day, by moving back the day on which the
 * player was created.
 */
#include "Stop.h"
#include "app/manager/constants/items.h"
#include "server/Feature.h"

static constexpr vz::Screen<> CARNIVAL{"CarnivalViewNew"};
template<int DAY>
static const Player::Options ON_DAY{
    .has = {{ITEM_DIAMOND_ENTRY, 5000}}, .level = 20, .prepare = [](server::Player& role) {
        // Day 1 is the day of creation, so DAY - 1 days are subtracted: 2 * 86400 = 172800 seconds
        // for day 3, and 691200 for day 9. The features are notified afterwards, so that they work
        // with the new date.
        role.changeInfo().set_created(role.info().created() - (DAY - 1) * 86400);
        server::notifyFeatures(server::Moment::NewDay, role);
    }};

static const Stop tasks{"carnival", ON_DAY<3>, [](Player& player) { player.opens(CARNIVAL).waits(1); }};
static const Stop offers{"carnival_offers", ON_DAY<3>,
                         [](Player& player) { player.opens(CARNIVAL).waits(.5).taps("半價").waits(1); }};
static const Stop preview{"carnival_preview", ON_DAY<3>,
                          [](Player& player) { player.opens(CARNIVAL).waits(.5).taps("第七天").waits(1); }};
static const Stop tomorrow{"carnival_tomorrow", ON_DAY<3>,
                           [](Player& player) { player.opens(CARNIVAL).waits(.5).taps("第四天").waits(1); }};
static const Stop second{"carnival_second", ON_DAY<9>, [](Player& player) { player.opens(CARNIVAL).waits(6); }};
