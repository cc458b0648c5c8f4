/*
 * Scenes of the fame screen: the list, one hero and that hero's attributes, with fame prepared for
 * each hero the player owns.
 */
#include "app/manager/screens/fame.h"
#include "Stop.h"
#include "message/fame.pb.h"
#include "message/login.pb.h"

static const Player::Options OPTIONS{
    .has = {{2411, 126}, {2412, 12}}, .level = 62, .prepare = [](server::Player& role) {
        int64_t level = 14;
        for (auto& hero : role.state.get<msg::QueryMyselfHeroRes>().heroes()) {
            auto& fame = *role.state.change<msg::FameQueryRes>().add_fames();
            fame.set_hero_entry(hero.entry());
            // Levels fall by two per hero and stop at 0: 14, 12, 10 and so on. The experience is
            // five times the level, so 70 for the first.
            fame.set_fame_level(level);
            fame.set_fame_exp(10 * level / 2);
            level = std::max<int64_t>(0, level - 2);
        }
    }};
static const Stop all{"fame", OPTIONS, [](Player& player) { player.opens(FAME_VIEW).waits(1); }};
static const Stop one{"fame_hero", OPTIONS,
                      [](Player& player) { player.opens(FAME_VIEW).waits(1).taps("蒼嵐").waits(1); }};
static const Stop attributes{"fame_attributes", OPTIONS, [](Player& player) {
                                 player.opens(FAME_VIEW).waits(1).taps("蒼嵐").waits(1).taps("屬性").waits(1);
                             }};
