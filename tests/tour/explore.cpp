#include "app/manager/screens/explore.h"
#include "Stop.h"
#include "app/manager/constants/items.h"
#include "app/manager/screens/collection.h"
#include "save/explore.pb.h"

static const Player::Options EXPLORER{.has = {{ITEM_VITALITY_ENTRY, 48}, {ITEM_EXPLORE_FIGHT, 12}}, .level = 57};

/// Somebody who has been found, with so much of his health left.
static void find(Player& player, int64_t entry, int64_t level, double left, int64_t minutes, bool isOwn)
{
    auto& kept = player.server->state.get<save::ExploreBosses>();
    kept.set_last(kept.last() + 1);
    auto& boss = (*kept.mutable_all())[kept.last()];
    boss.add_guests(player.role().info().id());
    auto& info = *boss.mutable_info();
    info.set_boss_id(kept.last());
    info.set_boss_entry(entry);
    info.set_boss_level(level);
    info.set_boss_owner(isOwn ? player.role().info().id() : server::Residents::FIRST_ID);
    info.set_boss_owner_name("小滿");
    info.set_boss_create_time(player.server->now() - 60 * kept.last());
    info.set_boss_boss_dateline(player.server->now() + 60 * minutes);
    auto& unit = *info.mutable_boss_npc_hp()->add_deltas();
    unit.set_pos(2);
    unit.set_max_hp(20000 * level);
    unit.set_hp(static_cast<int64_t>(static_cast<double>(unit.max_hp()) * left));
}

/// Some have been found already, and the week has brought points.
static Player& explores(Player& player)
{
    find(player, 3, 42, .6, 84, true);
    find(player, 9, 38, 1, 185, false);
    find(player, 5, 35, .4, 4, true);
    find(player, 12, 44, 0, 200, false);
    player.changes([](server::Player& role) {
        auto& own = role.state.get<save::Explorer>();
        own.set_points(9500);
        own.set_level(role.level());
        own.mutable_today()->set_points(8000);
        own.mutable_today()->set_damage(3200000);
    });
    return player.opens(EXPLORE_VIEW, {}).waits(2);
}

static const Stop land{"explore", EXPLORER, [](Player& player) { explores(player); }};
static const Stop bosses{"explore_bosses", EXPLORER, [](Player& player) { explores(player).taps("大傢伙").waits(1); }};
static const Stop boss{"explore_boss", EXPLORER, [](Player& player) {
                           player.opens(EXPLORE_VIEW, {}).waits(1).tapsPicture("ui/func_explore").waits(5);
                       }};
static const Stop bag{"explore_bag", EXPLORER, [](Player& player) {
                          player.changes([](server::Player& role) { role.state.get<save::Explorer>().set_steps(1); });
                          player.opens(EXPLORE_VIEW, {}).waits(1).tapsPicture("ui/func_explore").waits(2.6);
                      }};
static const Stop walk{"explore_walk", EXPLORER, [](Player& player) {
                           player.opens(EXPLORE_VIEW, {}).waits(1).tapsPicture("ui/func_explore").waits(1);
                       }};
static const Stop prizes{"explore_awards", EXPLORER,
                         [](Player& player) { explores(player).taps("積分獎勵").waits(1); }};
static const Stop ranking{"explore_ranking", EXPLORER,
                          [](Player& player) { explores(player).taps("排行榜").waits(2); }};
static const Stop tickets{"explore_tickets", EXPLORER, [](Player& player) {
                              player.opens(EXPLORE_VIEW, {}).waits(1).tapsPicture("ui/func_explore").waits(5);
                              player.changes([](server::Player& role) { role.pay({{ITEM_EXPLORE_FIGHT, 12}}); });
                              player.taps("普通攻擊").waits(1);
                          }};
static const Stop fight{
    "explore_fight", EXPLORER, [](Player& player) {
        player.opens(EXPLORE_VIEW, {}).waits(1).tapsPicture("ui/func_explore").waits(5).taps("普通攻擊").waits(8);
    }};
static const Stop result{
    "explore_result", EXPLORER, [](Player& player) {
        player.opens(EXPLORE_VIEW, {}).waits(1).tapsPicture("ui/func_explore").waits(5).taps("普通攻擊").waits(6);
        player.tapsPicture("fight_btn_text_pass.png").waits(4);
    }};
static const Stop detail{"explore_detail", EXPLORER,
                         [](Player& player) { player.opens(BOSS_DETAIL_VIEW, 9111).waits(1); }};
