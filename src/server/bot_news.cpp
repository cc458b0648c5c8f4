#include "app/manager/constants/notices.h"
#include "app/rules/protocol.h"
#include "server/Server.h"
#include "server/chat.h"

namespace server {

namespace {

/// Announces something that a bot has as if it were new.
int announceAsBot(Player& bot)
{
    constexpr int64_t RARE = 40; // quality of equipment
    auto& random = bot.server.botRandom;
    auto& heroes = bot.state.get<msg::QueryMyselfHeroRes>().heroes();
    if (heroes.empty())
        return proto::OK;
    auto& hero = heroes[static_cast<int>(random.between(0, heroes.size() - 1))];
    bool isAboutHero = random.between(1, 2) == 1 || hero.equips().empty();
    if (isAboutHero) {
        bool hasImproved = random.between(1, 3) == 1; // else it is a new one
        announceHero(bot, hasImproved ? NOTICE_UPDATE_HERO : NOTICE_ENTRY_GET_HERO, hero);
        return proto::OK;
    }
    auto& piece = hero.equips(static_cast<int>(random.between(0, hero.equips_size() - 1)));
    if (piece.quality() >= RARE)
        announce(bot.server, NOTICE_HERO_EQUIP_UP,
                 {bot.info().nickname(), std::to_string(hero.entry()), std::to_string(piece.entry()),
                  std::to_string(piece.quality())});
    return proto::OK;
}

const BotRoutine news({.name = "news", .every = 6 * MINUTE, .act = announceAsBot, .atMost = 2});

}

}
