#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/heroes.h"
#include "app/rules/protocol.h"
#include "message/hero.pb.h"
#include "server/Feature.h"
#include "table/bonds.pb.h"
#include "table/heroes.pb.h"

namespace server {

namespace {

// --- friendships: goals of a hero, each claimed once

enum { HEROES, AWAKENED, QUALITY, ARTIFACT, UNCONDITIONAL };

int kindOf(const Setting::Numbers& condition)
{
    return condition.empty() ? UNCONDITIONAL : static_cast<int>(condition[0]);
}

bool wearsAnyOf(Player& player, int64_t hero, const Setting::Numbers& named)
{
    auto& artifacts = player.state.get<msg::QueryMyselfHeroRes>().artifacts();
    return std::ranges::any_of(artifacts, [&](auto& artifact) {
        return artifact.hero_entry() == hero &&
               std::find(named.begin() + 1, named.end(), static_cast<double>(artifact.entry())) != named.end();
    });
}

bool isConditionMet(Player& player, const msg::HeroRecord& hero, const Setting::Numbers& condition)
{
    int kind = kindOf(condition);
    if (kind == HEROES)
        return std::all_of(condition.begin() + 1, condition.end(),
                           [&](double other) { return player.hero(static_cast<int64_t>(other)); });
    if (kind == ARTIFACT)
        return wearsAnyOf(player, hero.entry(), condition);
    if ((kind != AWAKENED && kind != QUALITY) || condition.size() < 3)
        return true;
    return std::ranges::any_of(hero.equips(), [&](auto& equip) {
        int64_t reached = kind == AWAKENED ? equip.awaken_level() : equip.quality();
        return equip.position() == static_cast<int64_t>(condition[1]) && static_cast<double>(reached) >= condition[2];
    });
}

/// Of the goals for the quality of equipment, the hero's page lists only the highest that is reached. All lower ones
/// are activated with it.
void activateQualities(Player& player, msg::HeroRecord& hero)
{
    for (auto& row : tables().getFriendShipInfoByEntry(hero.entry()))
        if (auto condition = Setting(row.condition()).numbers();
            kindOf(condition) == QUALITY && isConditionMet(player, hero, condition))
            hero.set_friendship(hero.friendship() | int64_t{1} << row.order());
}

/// In older worlds the highest was activated alone.
void activateLowerQualities(Player& player)
{
    auto& heroes = player.state.get<msg::QueryMyselfHeroRes>().heroes();
    for (int i = 0; i < heroes.size(); i++)
        for (auto& row : tables().getFriendShipInfoByEntry(heroes[i].entry()))
            if (heroes[i].friendship() >> row.order() & 1 && kindOf(Setting(row.condition()).numbers()) == QUALITY) {
                activateQualities(player, *player.state.change<msg::QueryMyselfHeroRes>().mutable_heroes(i));
                break;
            }
}

int activateFriendship(Player& player, const msg::ActiveFriendshipReq& request, msg::ActiveFriendshipRes&)
{
    auto hero = player.changeHero(request.hero_entry());
    if (!hero)
        return proto::NOT_FOUND;
    for (auto& row : tables().getFriendShipInfoByEntry(hero->entry())) {
        if (row.order() != request.order())
            continue;
        auto condition = Setting(row.condition()).numbers();
        if (hero->friendship() >> row.order() & 1)
            return proto::ALREADY_DONE;
        if (!isConditionMet(player, *hero, condition))
            return proto::NOT_YET;
        hero->set_friendship(hero->friendship() | int64_t{1} << row.order());
        if (kindOf(condition) == QUALITY)
            activateQualities(player, *hero);
        return 0;
    }
    return proto::NOT_FOUND;
}

// --- bonds: up to three partners carry one hero from level to level

/// Each partner needs the grade that the bond's level asks for.
msg::HeroFetterRecord updatedBond(Player& player, msg::HeroFetterRecord bond)
{
    auto step = tables().getFetterUpgradeInfo(bond.entry(), bond.level());
    bool isReady = step && tables().getFetterUpgradeInfo(bond.entry(), bond.level() + 1);
    bond.mutable_conds()->Resize(3, 0);
    bond.mutable_actives()->Resize(3, 0);
    for (int i = 0; step && i < std::min({3, step->hero_size(), step->cond_value_size()}); i++) {
        if (!step->hero(i))
            continue;
        auto partner = player.hero(step->hero(i));
        bond.set_conds(i, partner ? partner->grade() : 0);
        bond.set_actives(i, partner && partner->grade() >= step->cond_value(i));
        isReady &= bond.actives(i) != 0;
    }
    bond.set_status(isReady ? BOND_READY : BOND_WAITS);
    return bond;
}

msg::HeroFetterRecord* bondOf(msg::HeroRecord& hero, int64_t entry)
{
    auto found = std::ranges::find(*hero.mutable_fetters(), entry, &msg::HeroFetterRecord::entry);
    return found == hero.mutable_fetters()->end() ? nullptr : &*found;
}

bool isSame(const msg::HeroFetterRecord& one, const msg::HeroFetterRecord& other)
{
    return one.status() == other.status() && std::ranges::equal(one.conds(), other.conds()) &&
           std::ranges::equal(one.actives(), other.actives());
}

void updateBonds(Player& player)
{
    auto& heroes = player.state.get<msg::QueryMyselfHeroRes>().heroes();
    for (int i = 0; i < heroes.size(); i++)
        for (auto& row : tables().getFetterInfoByHeroEntry(heroes[i].entry())) {
            auto known = std::ranges::find(heroes[i].fetters(), row.entry(), &msg::HeroFetterRecord::entry);
            bool isNew = known == heroes[i].fetters().end();
            msg::HeroFetterRecord bond;
            bond.set_entry(row.entry());
            bond.set_hero(heroes[i].entry());
            bond.set_level(0);
            bond = updatedBond(player, isNew ? bond : *known);
            if (!isNew && isSame(bond, *known))
                continue;
            auto& hero = *player.state.change<msg::QueryMyselfHeroRes>().mutable_heroes(i);
            (isNew ? *hero.add_fetters() : *bondOf(hero, row.entry())) = bond;
        }
}

int upgradeBond(Player& player, const msg::FetterUpgradeReq& request, msg::FetterUpgradeRes&)
{
    auto hero = player.changeHero(request.hero_entry());
    auto bond = hero ? bondOf(*hero, request.entry()) : nullptr;
    if (!bond)
        return proto::NOT_FOUND;
    *bond = updatedBond(player, *bond);
    if (bond->status() != BOND_READY)
        return proto::NOT_YET;
    bond->set_level(bond->level() + 1);
    return 0;
}

Feature feature(FUNCTION_HERO_FETTER, [] {
    on<msg::ActiveFriendshipReq>(activateFriendship);
    on<msg::FetterUpgradeReq>(upgradeBond);
    at(Moment::SignedIn, activateLowerQualities);
    at(Moment::Changed, updateBonds);
});

}

}
