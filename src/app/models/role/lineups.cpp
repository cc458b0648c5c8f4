#include "app/manager/constants/fights.h"
#include "app/models/RoleModel.h"
#include "app/models/role/RoleState.h"
#include "app/models/role/fields.h"
#include "app/models/role/rows.h"
#include "app/rules/friendships.h"
#include "app/rules/lineup.h"
#include "message/hero.pb.h"
#include "message/lineup.pb.h"
#include "table/bonds.pb.h"
#include "vz/Storage.h"
#include "vz/Text.h"

namespace {

constexpr size_t PLACES = 6;
}

RoleBase::Units RoleBase::mainLineup() const
{
    Units units(state_.role.units().begin(), state_.role.units().end());
    units.resize(PLACES);
    return units;
}

/// The key under which the device stores a line-up other than the main one. The odd endings, "true" without a team and
/// none for the first one, stay as they are: players' devices have line-ups under these keys.
std::string RoleBase::getLineKey(int64_t lineType, std::optional<int> team) const
{
    auto key = fmt::format("line_{}_{}_{}", getDistrict(), getRoleId(), lineType);
    if (!team)
        return key + "true";
    return *team == 1 ? key : fmt::format("{}_{}", key, *team);
}

RoleBase::Units RoleBase::getLineInfo(int64_t lineType, std::optional<int> team, bool fillFromMain) const
{
    // The server stores the main line-up, which explorers use, too. This device stores all others.
    if (lineType == FIGHT_TYPE_LEVEL || lineType == FIGHT_TYPE_EXPLORE)
        return mainLineup();
    Units units;
    for (auto& entry : vz::split(vz::Storage::get().getItem(getLineKey(lineType, team)), ","))
        units.push_back(static_cast<int64_t>(vz::toNumber(entry).value_or(0)));
    units.resize(PLACES);
    bool isEmpty = std::ranges::none_of(units, [](int64_t hero) { return hero > 0; });
    return isEmpty && fillFromMain ? mainLineup() : units;
}

/// Stores the main line-up, FIGHT_TYPE_LEVEL, or another one. Explorers have none of their own: the editor saves theirs
/// as the main one.
void RoleModel::setLineInfo(int64_t lineType, const Units& units, std::optional<int> team)
{
    if (lineType == FIGHT_TYPE_LEVEL) {
        auto& main = *state_.role.mutable_units();
        main.Clear();
        main.Add(units.begin(), units.end());
    } else if (units != getLineInfo(lineType, team, /*fillFromMain=*/true)) {
        // An unchanged one isn't stored, so that it goes on following the main one.
        vz::Storage::get().setItem(getLineKey(lineType, team), fmt::format("{}", fmt::join(units, ",")));
    }
    lineHeroes_.clear();
    for (int64_t hero : mainLineup())
        if (hero)
            lineHeroes_.insert(hero);
    if (state_.isInitSuccess)
        app.events.dispatch(LINE_CHANGE, {lineType, units});
}

bool RoleBase::isLineHero(int64_t hero) const
{
    return lineHeroes_.contains(hero);
}

/// The order in which the heroes cast their ultimates: the player's, or else the strongest first and free places last.
RoleBase::Units RoleModel::getSuperSequence() const
{
    if (!state_.superPriorities.empty())
        return state_.superPriorities;
    auto units = mainLineup();
    std::ranges::stable_sort(units, std::greater{}, [&](int64_t entry) {
        auto hero = getHeroByHeroEntry(entry);
        bool isTaken = entry != 0;
        bool isOwned = hero != nullptr; // a hero in the line-up always is, unless the server is at fault
        return std::tuple(isTaken, isOwned, isOwned ? hero->ability() : 0);
    });
    return units;
}

RoleModel::LineUpLimit RoleModel::getCanLineUpNum() const
{
    auto [now, sinceLevel, next, nextLevel] = lineupSizeAt(getRoleLevel());
    return {now, sinceLevel, next, nextLevel};
}

bool RoleModel::canHeroLineUp() const
{
    return canHeroLineUp(FIGHT_TYPE_LEVEL);
}

bool RoleModel::canHeroLineUp(int64_t lineType) const
{
    auto lineup = getLineInfo(lineType, /*team=*/{}, /*fillFromMain=*/true);
    auto placed = std::ranges::count_if(lineup, [](int64_t hero) { return hero > 0; });
    bool hasFreePlace = placed < getCanLineUpNum().now;
    bool hasFreeHero = placed < getHeroCount();
    return hasFreePlace && hasFreeHero;
}

HeroEntries RoleModel::getLineHeroFetterInfo() const
{
    HeroEntries partners;
    for (int64_t hero : lineHeroes_)
        for (auto& bond : app.configUtils->getFetterInfoByHeroEntry(hero))
            if (auto first = app.configUtils->getFetterUpgradeInfo(bond.entry(), 0))
                for (int64_t partner : first->hero())
                    if (partner && partner != hero)
                        partners.insert(partner);
    return partners;
}

/// A bond's change has all its values, in this order.
void RoleModel::fetterChanged(const Delta& delta)
{
    constexpr int PARTNERS = 3;
    enum Place { BOND, HERO, LEVEL, STATUS, CONDITIONS, ACTIVE = CONDITIONS + PARTNERS, COUNT = ACTIVE + PARTNERS };
    if (delta.data_size() < COUNT)
        return vz::logError("A bond's change has {} values", delta.data_size());
    if (auto hero = getHeroByHeroEntry(delta.data(HERO))) {
        for (auto& fetter : *hero->record.mutable_fetters()) {
            if (fetter.entry() != delta.data(BOND))
                continue;
            fetter.set_level(delta.data(LEVEL));
            fetter.set_status(delta.data(STATUS));
            fetter.clear_conds();
            fetter.clear_actives();
            for (int i = 0; i < PARTNERS; i++) {
                fetter.add_conds(delta.data(CONDITIONS + i));
                fetter.add_actives(delta.data(ACTIVE + i));
            }
        }
    }
    app.events.dispatch(HERO_VIEW_RED_POT_REFRESH);
}

bool RoleModel::getFetterStatusByConfig(const table::FriendshipInfo& friendship) const
{
    auto hero = getHeroByHeroEntry(friendship.hero_entry());
    if (!hero)
        return false;
    auto owns = [&](int64_t other) { return getHeroByHeroEntry(other) != nullptr; };
    auto wears = [&](int64_t entry) {
        return std::ranges::any_of(getArtifactByHeroEntry(hero->entry()),
                                   [=](auto artifact) { return artifact->record.entry() == entry; });
    };
    return isGoalReached(friendship, hero->record, owns, wears);
}

/// The friendship goals that a hero's screen shows, in their order. Of those for the quality of equipment it only shows
/// the highest that is reached, and the next.
std::vector<const table::FriendshipInfo*> RoleModel::getFetterConfigByEntry(int64_t hero) const
{
    std::vector<const table::FriendshipInfo*> shown;
    const table::FriendshipInfo *reached = nullptr, *next = nullptr;
    for (auto& row : app.configUtils->getFriendShipInfoByEntry(hero)) {
        int64_t quality = equipQualityGoal(row);
        if (!quality) {
            shown.push_back(&row);
        } else if (getFetterStatusByConfig(row)) {
            if (!reached || quality >= equipQualityGoal(*reached))
                reached = &row;
        } else if (!next || quality < equipQualityGoal(*next)) {
            next = &row;
        }
    }
    for (auto row : {reached, next})
        if (row)
            shown.push_back(row);
    std::ranges::stable_sort(shown, {}, [](auto row) { return row->order(); });
    return shown;
}

void RoleModel::ActiveFriendshipReq(int64_t hero, int64_t order)
{
    friendship_ = {hero, order}; // for the event that announces it: the reply doesn't say which one it is
    msg::ActiveFriendshipReq request;
    request.set_hero_entry(hero);
    request.set_order(order);
    send(request);
}

void RoleModel::FetterUpgradeReq(int64_t hero, int64_t bond)
{
    msg::FetterUpgradeReq request;
    request.set_hero_entry(hero);
    request.set_entry(bond);
    send(request);
}
