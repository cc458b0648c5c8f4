#include "Stop.h"
#include "app/models/older/TempleModel.h"
#include "app/views/result/older.h"
#include "message/temple.pb.h"

/// Somebody on the way up, on a server for development.
static Player::Options climber(int64_t floor, bool hasBox = false)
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
static Player& comes(Player& player)
{
    TempleModel::enter();
    return player.waits(2);
}

static const Stop temple{"temple", climber(23), [](Player& player) { comes(player); }};
static const Stop box{"temple_box", climber(25, true), [](Player& player) { comes(player); }};
static const Stop rules{"temple_rules", climber(23), [](Player& player) { comes(player).taps("規則").waits(1); }};
static const Stop records{"temple_records", climber(23),
                          [](Player& player) { comes(player).taps("通關紀錄").waits(1); }};
static const Stop sweep{"temple_sweep", climber(23), [](Player& player) { comes(player).taps("快速通過").waits(1); }};
static const Stop lost{"result_older_lost", climber(0), [](Player& player) {
                           result::useOlderPanelNext();
                           comes(player).taps("挑戰").waits(9);
                       }};
