#include "server/fame.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/items.h"
#include "app/rules/fame.h"
#include "app/rules/protocol.h"
#include "app/rules/reddots.h"
#include "message/fame.pb.h"
#include "message/hero.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/changes.h"
#include "server/replyFromState.h"
#include "table/items.pb.h"

namespace server {

namespace {

msg::FameRecord* fameRecordOf(Player& player, int64_t hero)
{
    auto& fames = *player.state.change<msg::FameQueryRes>().mutable_fames();
    auto found = std::ranges::find(fames, hero, &msg::FameRecord::hero_entry);
    return found == fames.end() ? nullptr : &*found;
}

/// Uses as many letters as the player has and the hero can still use, even if the client offers more.
int giveLetters(Player& player, const msg::FameLevelUpReq& request, msg::FameLevelUpRes& reply)
{
    auto letter = tables().getItemInfoByEntry(request.food_entry());
    bool isLetter = letter && letter->exp() > 0;
    bool isForHero = addresseeOfLetter(request.food_entry()) == addresseeOf(request.hero_entry());
    if (!player.hero(request.hero_entry()) || !isLetter || !isForHero || request.food_amount() <= 0)
        return proto::NOT_FOUND;
    auto known = fameRecordOf(player, request.hero_entry());
    Fame fame = known ? Fame{known->fame_level(), known->fame_exp()} : Fame{};
    int64_t used = 0, most = std::min(request.food_amount(), player.amount(request.food_entry()));
    while (used < most && fame.level < highestFame()) {
        fame = fameAfter(fame.level, fame.exp + letter->exp());
        used++;
    }
    if (!used) // the player has no such letter, or the hero's fame can't rise any more
        return proto::LIMIT_REACHED;
    player.pay({{request.food_entry(), used}});
    auto& record = known ? *known : *player.state.change<msg::FameQueryRes>().add_fames();
    record.set_hero_entry(request.hero_entry());
    record.set_fame_level(fame.level);
    record.set_fame_exp(fame.exp);
    reply.set_hero_entry(record.hero_entry());
    reply.set_level(fame.level);
    reply.set_exp(fame.exp);
    return 0;
}

/// The red dot is on when the player has a letter that a hero can still use.
void updateRedDots(Player& player)
{
    auto& fames = player.state.get<msg::FameQueryRes>().fames();
    auto& heroes = player.state.get<msg::QueryMyselfHeroRes>().heroes();
    auto canRise = [&](int64_t hero) {
        auto fame = std::ranges::find(fames, hero, &msg::FameRecord::hero_entry);
        return fame == fames.end() || fame->fame_level() < highestFame();
    };
    bool waits = std::ranges::any_of(tables().getItemInfoByClass(FAME_ITEM), [&](auto& letter) {
        return player.amount(letter.entry()) > 0 && std::ranges::any_of(heroes, [&](auto& hero) {
                   return addresseeOf(hero.entry()) == addresseeOfLetter(letter.entry()) && canRise(hero.entry());
               });
    });
    setRedDot(player.state, proto::RED_FAME, waits);
}

Feature feature(FUNCTION_FAME, [] {
    at(Moment::Settled, updateRedDots);
    on(replyFromState<msg::FameQueryReq, msg::FameQueryRes>);
    on<msg::FameLevelUpReq>(giveLetters);
});

}

void giveThankLetters(Player& player, int64_t letters)
{
    while (letters-- > 0)
        player.give(roll(player.server, setting("FAME_LETTER_DROP"), player.level()));
}

AttributeBonuses fameBonusesOf(Player& player, int64_t hero)
{
    AttributeBonuses bonuses;
    for (auto& fame : player.state.get<msg::FameQueryRes>().fames())
        if (fame.hero_entry() == hero)
            for (auto& bonus : fameBonuses(fame.fame_level()))
                bonuses[bonus.kind] += bonus.value;
    return bonuses;
}

}
