#include "Stop.h"
#include "app/manager/constants/items.h"
#include "app/manager/screens/trials.h"
#include "app/views/common/Role.h"
#include "message/tower.pb.h"

static constexpr vz::Screen<> TOWER{"InfiniteView"};

/// A player at floor 13 who has already reached floor 18.
static Player::Options atFloor13()
{
    return {.name = "夜行的貓", .has = {{ITEM_GOLD_ENTRY, 8600}}, .level = 60, .prepare = [](server::Player& role) {
                auto& info = *role.state.change<msg::TowerQueryRes>().mutable_info();
                info.set_current_progress(13);
                info.set_can_clean_fight_progress(18);
            }};
}

static const Stop first{
    "tower", {.has = {{ITEM_DIAMOND_ENTRY, 860}}}, [](Player& player) { player.opens(TOWER).waits(1); }};
static const Stop high{"tower_high", atFloor13(), [](Player& player) { player.opens(TOWER).waits(1); }};
static const Stop buy{"tower_buy", atFloor13(),
                      [](Player& player) { player.opens(TOWER).waits(1).tapsPicture("ui/plus").waits(1); }};
static Player& tapNextGuard(Player& player)
{
    return player.taps(*app.scene->getTopView()->find([](vz::Node& node) {
        auto role = dynamic_cast<Role*>(&node);
        return role && role->onClick;
    }));
}
static const Stop detail{"tower_floor", [](Player& player) { tapNextGuard(player.opens(TOWER).waits(1)).waits(1); }};
static const Stop drum{"tower_drum", [](Player& player) {
                           tapNextGuard(player.opens(TOWER).waits(1)).waits(1).tapsPicture("ui/item_drum_1").waits(1);
                       }};
static const Stop trials{"trials_daily", [](Player& player) { player.opens(TRAIN_VIEW).waits(2); }};
static const Stop difficulty{"trials_difficulty",
                             [](Player& player) { player.opens(TRAIN_VIEW).waits(1).taps("金幣試煉").waits(1); }};
