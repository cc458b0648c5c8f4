#include "app/models/lineup/LineModel.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/heroes.h"
#include "app/manager/constants/texts.h"
#include "app/models/heroes/HeroModel.h"
#include "message/login.pb.h"
#include "vz/Clock.h"
#include "vz/ranges.h"
#include <span>

LineModel::LineModel(LineViewParam param)
    : param_(std::move(param)), lineType_(param_.lineType ? param_.lineType : int64_t{FIGHT_TYPE_LEVEL}),
      lineTypeId_(lineType_) // the same number, except for the types below
{
    if (lineType_ == FIGHT_TYPE_EXPLORE) { // explorers are the heroes of the main line-up that the server has saved
        lineType_ = FIGHT_TYPE_LEVEL;
        param_.lineInfo.clear();
    }
    if (lineType_ == FIGHT_TYPE_LEVEL)
        lineTypeId_ = LINEUP_TYPE_MAIN;
    else if (lineType_ == FIGHT_TYPE_MATCH) // the tournament has two line-ups, A and B
        lineTypeId_ = LINEUP_TYPE_MATCH_A;
}

void LineModel::build()
{
    for (auto& [entry, hero] : app.roleModel->getHeroList()) {
        LineHero shown{hero->entry(), hero->quality(), hero->star(), hero->level(), hero->ability()};
        onInitHero(shown); // a mode can set the hp that its earlier fights have left him
        leftHeroes_.push_back(shown);
    }
    checkLineUpInfo(param_.lineInfo); // places these heroes
    sortHeroes();
    teamSpells_ = getTeamSpells();
    onReply(&LineModel::onQueryLineupRes); // not `onMessage`: another editor may be loading another line-up
    onReply(&LineModel::onQueryLineupAbilityRes);
    onRefusal<msg::QueryLineupRes>(&LineModel::onQueryLineupRefused);
    onMessage(&LineModel::onTeamSpellUpgradeRes);
    getSeverLineInfo(lineTypeId_);
}

// --- heroes to choose from

const LineHero* LineModel::getLeftHeroInfoByEntry(int64_t hero) const
{
    auto found = std::ranges::find(leftHeroes_, hero, &LineHero::entry);
    return found == leftHeroes_.end() ? nullptr : &*found;
}

/// Placed heroes first, then the strongest.
bool LineModel::comesBefore(const LineHero& one, const LineHero& other) const
{
    auto worth = [this](const LineHero& hero) {
        return std::tuple(getHeroRightPos(hero.entry) > 0, hero.ability, hero.quality, hero.level, hero.star,
                          hero.entry);
    };
    return worth(one) > worth(other);
}

void LineModel::sortHeroes()
{
    std::ranges::stable_sort(leftHeroes_, [this](auto& one, auto& other) { return comesBefore(one, other); });
}

LineModel::Refusal LineModel::canUpHero(const LineHero& hero, int64_t leaving) const
{
    int staying = getLineupNum() - (getHeroRightPos(leaving) ? 1 : 0);
    if (staying >= getCanLineUpNum().now)
        return Full;
    if (getHeroRightPos(hero.entry))
        return IsPlaced;
    return hero.hp && *hero.hp <= 0 ? HasFallen : None;
}

// --- formation

/// The hero's place in the formation, from 1; 0 when he isn't in it.
int LineModel::getHeroRightPos(int64_t hero) const
{
    auto& units = getRightHeroes();
    auto found = hero ? std::ranges::find(units, hero) : units.end();
    return found == units.end() ? 0 : static_cast<int>(found - units.begin()) + 1;
}

const char* LineModel::getHeroIconLineStyle(int64_t hero) const
{
    return getHeroRightPos(hero) ? "ui/ribbon_tag_green" : nullptr;
}

int LineModel::getLineupNum() const
{
    return static_cast<int>(std::ranges::count_if(getRightHeroes(), [](int64_t hero) { return hero > 0; }));
}

/// All places, the best for a hero of this job first: defenders stand in front; who attacks, casts or controls, behind.
static std::span<const int> bestPlaces(int64_t job)
{
    static constexpr int FRONT_FIRST[] = {2, 1, 3, 5, 4, 6}, BACK_FIRST[] = {5, 4, 6, 2, 1, 3};
    static constexpr int IN_ORDER[] = {1, 2, 3, 4, 5, 6};
    if (job == DEFEND_HERO)
        return FRONT_FIRST;
    if (job >= ATTACK_HERO && job <= CONTROL_HERO)
        return BACK_FIRST;
    return IN_ORDER; // all others can stand anywhere
}

int LineModel::getFirstEmptyPos(int64_t hero) const
{
    if (int place = getHeroRightPos(hero))
        return place;
    auto row = app.configUtils->getHeroInfoByEntry(hero);
    auto job = row ? row->vocation_id() : int64_t{ATTACK_HERO};
    for (int place : bestPlaces(job))
        if (!heroAt(place))
            return place;
    return 0;
}

void LineModel::lineupHero(int place, int64_t hero, bool keepsOrder)
{
    int64_t before = std::exchange(team().units[static_cast<size_t>(place - 1)], hero);
    if (!keepsOrder)
        updateAoyiList(before, hero); // the order in which the heroes cast their ultimates
}

void LineModel::updateAoyiList(int64_t before, int64_t now)
{
    auto& supers = team().supers;
    if (now && vz::contains(supers, now))
        return;
    std::erase(supers, 0); // the zeros that fill up the order for messages
    if (now)
        supers.push_back(now);
    else if (auto found = std::ranges::find(supers, before); found != supers.end())
        supers.erase(found);
}

void LineModel::checkLineUpInfo(const Units& lineInfo)
{
    for (size_t i = 0; i < std::min<size_t>(lineInfo.size(), PLACES); i++) {
        auto hero = lineInfo[i] > 0 ? getLeftHeroInfoByEntry(lineInfo[i]) : nullptr;
        if (hero && canUpHero(*hero) == None)
            lineupHero(static_cast<int>(i) + 1, hero->entry);
    }
}

int64_t LineModel::getTotalAbility() const
{
    int64_t sum = 0;
    for (int64_t entry : getRightHeroes())
        if (auto hero = app.roleModel->getHeroByHeroEntry(entry))
            sum += hero->ability();
    return sum;
}

// --- loading and saving

void LineModel::getSeverLineInfo(int64_t lineup)
{
    ask(&msg::QueryLineupReq::set_entry, lineup);
}

void LineModel::onQueryLineupRes(const msg::QueryLineupRes& reply)
{
    auto& lineup = reply.lineup();
    teamSpellLevel_.assign(lineup.team_spells().begin(), lineup.team_spells().end());
    isLoaded_ = true;
    oldRightHeroes_ = getRightHeroes(); // whom the screen still shows
    saveTeamSpell(lineup.team_spell());
    // The screen with other players' line-ups begins with the spell of whichever line-up was loaded last.
    app.roleModel->setTeamSpellIndex(lineup.team_spell());
    if (lineup.super_prioritys_size()) { // the saved order of the ultimates
        Units supers(lineup.super_prioritys().begin(), lineup.super_prioritys().end());
        std::erase(supers, 0);
        setRightSupers(filledUpWithZeros(supers));
    }
    placeSaved({lineup.units().begin(), lineup.units().end()});
    sortHeroes();
    getServerAbility();
    app.events.dispatch(LINE_SERVER_INIT);
}

/// Puts the saved heroes on their places. There may be others by now, with whom the editor was opened or whom a quick
/// tap has placed. They stay, unless a saved hero gets their place.
void LineModel::placeSaved(const Units& saved)
{
    // `checkLineUpInfo` leaves out heroes who have a place, so the saved ones leave theirs first.
    for (int place = 1; place <= PLACES; place++)
        if (vz::contains(saved, heroAt(place)))
            lineupHero(place, 0, /*keepsOrder=*/true);
    checkLineUpInfo(saved);
}

/// Asks again when the connection has given up the request. Without the saved line-up, the player couldn't change
/// anything.
void LineModel::onQueryLineupRefused(const Reply& reply)
{
    if (reply.head.status() == TIPS_OFFLINE)
        getSeverLineInfo(lineTypeId_);
}

void LineModel::getServerAbility()
{
    constexpr int64_t MIN_INTERVAL = 200; // milliseconds
    int64_t now = vz::Clock::get().milliseconds();
    bool hasJustAsked = powerRequestedAt_ && now - *powerRequestedAt_ < MIN_INTERVAL;
    if (!getLineupNum() || hasJustAsked)
        return;
    powerRequestedAt_ = now;
    msg::QueryLineupAbilityReq request;
    request.mutable_units()->Add(getRightHeroes().begin(), getRightHeroes().end());
    send(request);
}

void LineModel::onQueryLineupAbilityRes(const msg::QueryLineupAbilityRes& reply,
                                        const msg::QueryLineupAbilityReq& request)
{
    if (!std::ranges::equal(request.units(), getRightHeroes()))
        return; // the player has changed the line-up since
    curAbility_ = reply.ability();
    app.events.dispatch(SHOW_ABILITY_TEMP);
}

/// Messages have an order of ultimates with a number for each place. In a smaller team the last ones are 0.
LineModel::Units LineModel::filledUpWithZeros(Units supers)
{
    supers.resize(std::max<size_t>(supers.size(), PLACES));
    return supers;
}

/// Sends the line-up to the server, and stores it on this device.
void LineModel::saveLineInfo()
{
    auto& role = *app.roleModel;
    auto& units = getRightHeroes();
    if (lineType_ == FIGHT_TYPE_LEVEL) {
        role.setLineUpReq(true);               // notes that the player has sent his main line-up
        role.setTeamSpellIndex(getCurSpell()); // as the server does, for this line-up alone
    }
    auto supers = filledUpWithZeros(getRightSupers());
    setRightSupers(supers);

    msg::SetLineupReq request;
    request.mutable_units()->Add(units.begin(), units.end());
    request.set_lineup(lineTypeId_);
    request.mutable_supers()->Add(supers.begin(), supers.end());
    request.set_spell(getCurSpell());
    send(request);
    role.setLineInfo(lineType_, units, param_.event ? std::optional(static_cast<int>(param_.event)) : std::nullopt);
    app.events.dispatch(LINE_UP_BACK_EVENT, units);
}

void LineModel::reAbilityValue() const
{
    // The sum, because the server's answer to the last change may still be on its way.
    app.events.dispatch(LINEUP_ABILITY_RES, {lineTypeId_, getTotalAbility()});
}

void LineModel::canHeroLineUp() const
{
    if (lineTypeId_ == LINEUP_TYPE_MATCH_A || lineTypeId_ == LINEUP_TYPE_MATCH_B) // the tournament's have no dot
        return;
    bool hasRoom = getLineupNum() < getCanLineUpNum().now;
    app.events.dispatch(LINEUP_LINRUP_NUM_RES, {lineTypeId_, hasRoom});
}
