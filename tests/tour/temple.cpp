#include "Stop.h"
#include "app/models/older/TempleModel.h"
#include "app/views/result/older.h"
#include "message/temple.pb.h"

/// A player at this floor, on a development server.
static Player::Options atFloor(int64_t floor, bool hasBox = false)
{
    return {.level = 60,
            .prepare =
                [=](server::Player& role) {
                    role.changeInfo().set_vip(6);
                    auto& own = role.state.change<msg::TempleQueryRes>();
                    own.set_floor(floor);
                    own.set_is_in_box(hasBox);
                },
            .world = {.isDevelopment = true, .seed = 7}};
}
static Player& openTemple(Player& player)
{
    TempleModel::enter();
    return player.waits(2);
}

static const Stop temple{"temple", atFloor(23), [](Player& player) { openTemple(player); }};
static const Stop box{"temple_box", atFloor(25, true), [](Player& player) { openTemple(player); }};
static const Stop rules{"temple_rules", atFloor(23), [](Player& player) { openTemple(player).taps("規則").waits(1); }};
static const Stop records{"temple_records", atFloor(23),
                          [](Player& player) { openTemple(player).taps("通關紀錄").waits(1); }};
static const Stop sweep{"temple_sweep", atFloor(23),
                        [](Player& player) { openTemple(player).taps("快速通過").waits(1); }};
static const Stop lost{"result_older_lost", atFloor(0), [](Player& player) {
                           result::useOlderPanelNext();
                           openTemple(player).taps("挑戰").waits(9);
                       }};
