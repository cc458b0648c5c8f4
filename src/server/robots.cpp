#include "server/robots.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "app/manager/constants/fights.h"
#include "server/Server.h"
#include "server/growth.h"
#include "server/lineups.h"
#include "table/heroes.pb.h"

namespace server {

std::shared_ptr<Player> robotLike(Player& player, uint64_t seed, int64_t level)
{
    vz::Random random(seed);
    auto robot = std::make_shared<Player>(player.server, "");
    auto& info = robot->info();
    auto& own = lineupOf(player, LINEUP_TYPE_MAIN);
    auto& lineup = lineupOf(*robot, LINEUP_TYPE_MAIN);
    std::vector<int64_t> others;
    for (auto& row : app.configUtils->getTable<table::HeroInfo>())
        if (row.is_active() == 1 && std::ranges::find(own.units(), row.entry()) == own.units().end())
            others.push_back(row.entry());
    std::shuffle(others.begin(), others.end(), std::mt19937_64(static_cast<uint64_t>(random.between(0, INT64_MAX))));
    double share = level ? static_cast<double>(level) / static_cast<double>(std::max<int64_t>(1, player.level())) : 1;
    auto grown = [share](int64_t value) {
        return std::max<int64_t>(1, std::llround(static_cast<double>(value) * share));
    };
    for (int i = 0; i < own.units_size(); i++) {
        auto hero = own.units(i) ? player.hero(own.units(i)) : nullptr;
        lineup.set_units(i, hero && !others.empty() ? others.back() : 0);
        if (!lineup.units(i))
            continue;
        others.pop_back();
        auto& other = robot->addHero(lineup.units(i));
        other.set_level(grown(hero->level()));
        other.set_grade(hero->grade() ? std::min(grown(hero->grade()), hero->grade()) : 0);
        other.set_star(std::min(grown(hero->star()), hero->star()));
        other.set_star_level(level ? 0 : hero->star_level());
        info.set_avatar(other.entry());
    }
    info.set_id(random.between(900000, 999999));
    info.set_district(player.info().district());
    info.set_level(level ? level : player.level());
    info.set_frame(player.info().frame());
    info.set_nickname(fmt::format("旅人{}", info.id()));
    grow(*robot);
    return robot;
}

}
