#include "app/models/fame/FameModel.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/constants/heroes.h"
#include "app/manager/constants/items.h"
#include "app/models/RoleModel.h"
#include "app/models/heroes/HeroModel.h"
#include "message/hero.pb.h"
#include "table/fame.pb.h"
#include "table/items.pb.h"

namespace {

/// The hero's tab: attackers, defenders, all others.
int vocationOf(const HeroModel& hero)
{
    int64_t vocation = hero.info().vocation_id();
    return vocation == ATTACK_HERO ? 0 : vocation == DEFEND_HERO ? 1 : 2;
}

/// Owned heroes first, then the strongest.
bool isBefore(const std::shared_ptr<HeroModel>& a, const std::shared_ptr<HeroModel>& b)
{
    auto rank = [](const HeroModel& hero) {
        return std::tuple(hero.isHeroOwned(), hero.ability(), hero.quality(), hero.level(), hero.star(), hero.entry());
    };
    return rank(*a) > rank(*b);
}

/// The value for a number in a setting of pairs.
int64_t pointsOf(const char* setting, int64_t number)
{
    for (auto& pair : app.configUtils->getVariable(setting).pairs())
        if (pair.size() == 2 && static_cast<int64_t>(pair[0]) == number)
            return static_cast<int64_t>(pair[1]);
    return 0;
}

}

FameModel::FameModel()
{
    for (auto& [entry, hero] : app.roleModel->getHeroList())
        all_[static_cast<size_t>(vocationOf(*hero))].push_back(hero);
    for (auto& hero : app.roleModel->getNotOwnedHeroes())
        all_[static_cast<size_t>(vocationOf(*hero))].push_back(hero);
    for (auto& heroes : all_)
        std::ranges::sort(heroes, isBefore);
    onMessage(&FameModel::onFameQueryRes);
    onMessage(&FameModel::onFameLevelUpRes);
    onRefusal<msg::FameLevelUpRes>(&FameModel::onRefused);
    send(msg::FameQueryReq());
}

/// Gives the hero letters of thanks, which raise his fame.
void FameModel::fameLevelUpReq(int64_t hero, int64_t letter, int64_t amount)
{
    ask<msg::FameLevelUpReq>([&](auto& request) {
        request.set_hero_entry(hero);
        request.set_food_entry(letter);
        request.set_food_amount(amount);
    });
}

void FameModel::onFameQueryRes(const msg::FameQueryRes& reply)
{
    for (auto& fame : reply.fames())
        fames_[fame.hero_entry()] = {fame.fame_level(), fame.fame_exp()};
    events.dispatch(FAME_QUERY_RES);
}

void FameModel::onFameLevelUpRes(const msg::FameLevelUpRes& reply)
{
    fames_[reply.hero_entry()] = {reply.level(), reply.exp()};
    events.dispatch(FAME_LEVEL_UP_RES, {reply.hero_entry(), getTotalPriority()});
}

/// This request lets the player tap on before the reply. When the letters run out, or the highest level is reached, the
/// last taps came too late, which is no error.
vz::Pass FameModel::onRefused()
{
    events.dispatch(FAME_QUERY_RES); // the screen has shown the higher fame in advance, and now shows the true one
    return vz::Pass::Stop;
}

Fame FameModel::getFame(int64_t hero) const
{
    auto found = fames_.find(hero);
    return found == fames_.end() ? Fame{} : found->second;
}

FameModel::Heroes FameModel::getOwnHeroVocation(int vocation) const
{
    auto heroes = getHeroVocation(vocation);
    std::erase_if(heroes, [](auto& hero) { return !hero->isHeroOwned(); });
    return heroes;
}

int64_t FameModel::getFameItem(int64_t hero)
{
    for (auto& item : app.configUtils->getItemInfoByClass(FAME_ITEM))
        if (addresseeOfLetter(item.entry()) == addresseeOf(hero))
            return item.entry();
    return 0;
}

bool FameModel::canRaiseFame(const HeroModel& hero) const
{
    return hero.isHeroOwned() && getFame(hero.entry()).level < highestFame() &&
           app.roleModel->getItemNum(getFameItem(hero.entry())) > 0;
}

/// The player's whole fame, a number that the screen shows. Every hero adds points for his quality, stars and fame
/// level.
int64_t FameModel::getTotalPriority() const
{
    int64_t total = 0;
    for (auto& [entry, hero] : app.roleModel->getHeroList()) {
        total += pointsOf("FAME_QUALITY_PRIORITY", hero->quality()) + pointsOf("FAME_STAR_PRIORITY", hero->star());
        if (auto fame = fames_.find(entry); fame != fames_.end())
            if (auto row = fameInfo(fame->second.level))
                total += row->priority();
    }
    return total;
}
