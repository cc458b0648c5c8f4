#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/heroes.h"
#include "app/rules/friendships.h"
#include "app/rules/protocol.h"
#include "message/hero.pb.h"
#include "server/Feature.h"
#include "table/bonds.pb.h"
#include "table/heroes.pb.h"

namespace server {

namespace {

// --- friendships: goals of a hero, each activated once

bool isReached(Player& player, const table::FriendshipInfo& friendship, const msg::HeroRecord& hero)
{
    auto owns = [&](int64_t other) { return player.hero(other) != nullptr; };
    auto wears = [&](int64_t entry) {
        return std::ranges::any_of(player.state.get<msg::QueryMyselfHeroRes>().artifacts(), [&](auto& artifact) {
            return artifact.hero_entry() == hero.entry() && artifact.entry() == entry;
        });
    };
    return isGoalReached(friendship, hero, owns, wears);
}

void activate(msg::HeroRecord& hero, const table::FriendshipInfo& friendship)
{
    hero.set_friendship(hero.friendship() | int64_t{1} << friendship.order());
}

/// Of the goals for the quality of equipment, the hero's page lists only the highest that is reached. All lower ones
/// are activated with it.
void activateQualities(Player& player, msg::HeroRecord& hero)
{
    for (auto& row : tables().getFriendShipInfoByEntry(hero.entry()))
        if (equipQualityGoal(row) && isReached(player, row, hero))
            activate(hero, row);
}

/// In older worlds the highest was activated alone.
void activateLowerQualities(Player& player)
{
    auto& heroes = player.state.get<msg::QueryMyselfHeroRes>().heroes();
    for (int i = 0; i < heroes.size(); i++) {
        auto isActiveQuality = [&](auto& row) { return equipQualityGoal(row) && isActive(row, heroes[i]); };
        if (std::ranges::any_of(tables().getFriendShipInfoByEntry(heroes[i].entry()), isActiveQuality))
            activateQualities(player, *player.state.change<msg::QueryMyselfHeroRes>().mutable_heroes(i));
    }
}

int activateFriendship(Player& player, const msg::ActiveFriendshipReq& request, msg::ActiveFriendshipRes&)
{
    auto hero = player.changeHero(request.hero_entry());
    auto rows = tables().getFriendShipInfoByEntry(request.hero_entry());
    auto row = std::ranges::find(rows, request.order(), &table::FriendshipInfo::order);
    if (!hero || row == rows.end())
        return proto::NOT_FOUND;
    if (isActive(*row, *hero))
        return proto::ALREADY_DONE;
    if (!isReached(player, *row, *hero))
        return proto::NOT_YET;
    activate(*hero, *row);
    if (equipQualityGoal(*row))
        activateQualities(player, *hero);
    return 0;
}

// --- bonds: up to three partners carry one hero from level to level

constexpr int PARTNERS = 3;

/// The bond with its conditions as they are now: each partner needs the grade that the bond's level asks for.
msg::HeroFetterRecord updatedBond(Player& player, msg::HeroFetterRecord bond)
{
    auto step = tables().getFetterUpgradeInfo(bond.entry(), bond.level());
    bool isReady = step && tables().getFetterUpgradeInfo(bond.entry(), bond.level() + 1); // there is a higher level
    bond.mutable_conds()->Resize(PARTNERS, 0);
    bond.mutable_actives()->Resize(PARTNERS, 0);
    for (int i = 0; step && i < std::min({PARTNERS, step->hero_size(), step->cond_value_size()}); i++) {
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

/// Compares what `updatedBond` sets.
bool isSame(const msg::HeroFetterRecord& one, const msg::HeroFetterRecord& other)
{
    return one.status() == other.status() && std::ranges::equal(one.conds(), other.conds()) &&
           std::ranges::equal(one.actives(), other.actives());
}

msg::HeroFetterRecord newBond(int64_t entry, int64_t hero)
{
    msg::HeroFetterRecord bond;
    bond.set_entry(entry);
    bond.set_hero(hero);
    bond.set_level(0);
    return bond;
}

/// Updates the bonds of all heroes after every request. `state.change` gives the same heroes as `state.get`, but also
/// backs all of them up and saves them. So it is only called for a bond that differs.
void updateBonds(Player& player)
{
    auto& heroes = player.state.get<msg::QueryMyselfHeroRes>().heroes();
    for (int i = 0; i < heroes.size(); i++)
        for (auto& row : tables().getFetterInfoByHeroEntry(heroes[i].entry())) {
            auto known = std::ranges::find(heroes[i].fetters(), row.entry(), &msg::HeroFetterRecord::entry);
            bool isNew = known == heroes[i].fetters().end();
            auto bond = updatedBond(player, isNew ? newBond(row.entry(), heroes[i].entry()) : *known);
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
