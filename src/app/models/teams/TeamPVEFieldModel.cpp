#include "app/models/teams/TeamPVEFieldModel.h"
#include "app/config/texts.h"
#include "table/stages.pb.h"
#include "vz/Text.h"
#include <algorithm>
#include <ranges>

namespace {

constexpr bool PLAYERS_SIDE = true, MONSTERS_SIDE = false;

/// The places of those who have fallen on one side, from 1, in the order of their death. The server lists both sides
/// together: places 1 to 6 are the player's, 7 to 12 the monsters'.
std::vector<int64_t> fallenIn(const msg::TeamLaneFight& fight, bool isOfPlayer)
{
    constexpr int64_t PLACES = 6;
    std::vector<int64_t> fallen;
    for (auto& number : vz::split(fight.dead_order(), ",")) {
        auto place = vz::toNumber(number);
        if (!place)
            continue; // an empty list
        bool isPlayersPlace = *place <= PLACES;
        if (isPlayersPlace == isOfPlayer)
            fallen.push_back(static_cast<int64_t>(*place) - (isOfPlayer ? 0 : PLACES));
    }
    return fallen;
}

struct Health
{
    int64_t hp = 0, most = 0;
};
Health sumOf(const msg::UnitHpList& units)
{
    Health sum;
    for (auto& unit : units.deltas()) {
        sum.hp += unit.hp();
        sum.most += unit.max_hp();
    }
    return sum;
}

}

std::string nameOf(const msg::TeamFightPlayer& player)
{
    enum : int64_t { TEXT_SHADOW = 9141, TEXT_SECOND_SHADOW };
    if (player.ghost_idx() <= 0)
        return player.name();
    return player.name() + "_" + text(player.ghost_idx() == 1 ? TEXT_SHADOW : TEXT_SECOND_SHADOW);
}

/// Puts the players into their lanes, and the stage's groups of monsters into their slots.
TeamPVEFieldModel::TeamPVEFieldModel(std::shared_ptr<const TeamFieldData> data) : data_(std::move(data))
{
    for (auto& info : data_->result.players()) {
        int64_t lane = info.player_idx();
        if (lane >= 0 && lane < LANES)
            players_[static_cast<size_t>(lane)] = Fighter{.info = info};
    }
    for (int64_t group : data_->stageInfo->group()) {
        bool isEmptySlot = group == 0; // counts as a group that has been beaten
        monsters_.push_back({group, isEmptySlot ? STATE_DEAD : STATE_IDEL});
    }
    for (auto& fight : data_->result.fight_result())
        maxTurn_ = std::max(maxTurn_, static_cast<int>(fight.turn()));
    forwardAs<msg::TeamOpenCardRes>(TEAM_PVE_CARD_OPEN, events);
    onRefusal<msg::TeamOpenCardRes>(&TeamPVEFieldModel::onTeamOpenCardRefused);
}

TeamPVEFieldModel::Fighter* TeamPVEFieldModel::player(int lane)
{
    bool isThere = lane >= 0 && lane < LANES && players_[static_cast<size_t>(lane)];
    return isThere ? &*players_[static_cast<size_t>(lane)] : nullptr;
}

TeamPVEFieldModel::Monster* TeamPVEFieldModel::monster(int64_t slot)
{
    return slot >= 0 && slot < std::ssize(monsters_) ? &monsters_[static_cast<size_t>(slot)] : nullptr;
}

/// The fight with this number, from 1, of a lane in the present turn.
const msg::TeamLaneFight* TeamPVEFieldModel::getFihgtInfo(int lane, int64_t number) const
{
    for (auto& fight : data_->result.fight_result())
        if (fight.turn() == curTurn_ && fight.player_idx() == lane && fight.idx() == number)
            return &fight;
    return nullptr;
}

/// Whether a player lost against the same monsters before this fight. The monsters keep their wounds, so after an
/// earlier fight they have more health left.
static bool wasLostBefore(const msg::TeamLaneFight& other, const msg::TeamLaneFight& fight)
{
    bool isAgainstSame = other.npc_idx() == fight.npc_idx();
    return isAgainstSame && !other.win() && sumOf(other.npc_delta()).hp > sumOf(fight.npc_delta()).hp;
}

const msg::TeamLaneFight* TeamPVEFieldModel::nextFight(int lane)
{
    auto own = player(lane);
    auto next = own && own->status == STATE_IDEL ? getFihgtInfo(lane, own->fight_idx) : nullptr;
    auto foe = next ? monster(next->npc_idx()) : nullptr;
    if (!foe || foe->status != STATE_IDEL)
        return nullptr;
    auto mustComeFirst = [&](const msg::TeamLaneFight& other) {
        if (!wasLostBefore(other, *next))
            return false;
        auto loser = player(static_cast<int>(other.player_idx()));
        return loser && loser->status != STATE_DEAD; // he isn't dead yet, so that fight is still to come
    };
    return std::ranges::any_of(data_->result.fight_result(), mustComeFirst) ? nullptr : next;
}

/// The players lose when all of them are dead. They win a turn when all monsters that have come so far are dead.
TeamPVEFieldModel::GameState TeamPVEFieldModel::getCurFightStatus() const
{
    if (std::ranges::all_of(players_, [](auto& each) { return !each || each->status == STATE_DEAD; }))
        return GAME_STATE_LOSE;
    auto monstersSoFar = monsters_ | std::views::take(curTurn_ * LANES); // each turn brings a group for each lane
    bool isTurnWon = std::ranges::all_of(monstersSoFar, [](auto& each) { return each.status == STATE_DEAD; });
    if (!isTurnWon)
        return GAME_STATE_FIGHTING;
    return curTurn_ < maxTurn_ ? GAME_STATE_WIN_TURN : GAME_STATE_WIN;
}

/// What the screen needs to show a fight between a player, on the left, and monsters, on the right.
TeamPVEFieldModel::FightShowInfo TeamPVEFieldModel::getShowFightInfo(const msg::TeamLaneFight& fight)
{
    constexpr float TICKS_PER_SECOND = 900; // of the animation, which is far shorter than the fight
    auto left = sumOf(fight.player_delta()), right = sumOf(fight.npc_delta());
    return {.lane = static_cast<int>(fight.player_idx()),
            .npc_line = static_cast<int>(fight.npc_idx() - (fight.turn() - 1) * LANES),
            .isLeft = fight.win(), // whether the one on the left has won
            .left_order = fallenIn(fight, PLAYERS_SIDE),
            .right_order = fallenIn(fight, MONSTERS_SIDE),
            .fightTime = static_cast<float>(fight.ticks()) / TICKS_PER_SECOND,
            .leftHP = left.hp,
            .leftHPMax = left.most,
            .rightHP = right.hp,
            .rightHPMax = right.most};
}

void TeamPVEFieldModel::markFighting(const msg::TeamLaneFight& fight)
{
    player(static_cast<int>(fight.player_idx()))->status = STATE_FIGHTING;
    monster(fight.npc_idx())->status = STATE_FIGHTING;
}

/// After a defeat the monsters wait for the next player, unless they fell too.
void TeamPVEFieldModel::dealAfterBattleEnd(int lane)
{
    auto own = player(lane);
    if (!own)
        return;
    if (auto fight = getFihgtInfo(lane, own->fight_idx)) {
        own->status = fight->win() ? STATE_IDEL : STATE_DEAD;
        if (auto foe = monster(fight->npc_idx()))
            foe->status = fight->win() || sumOf(fight->npc_delta()).hp <= 0 ? STATE_DEAD : STATE_IDEL;
    }
    own->fight_idx++;
}

void TeamPVEFieldModel::continueNextTurn()
{
    if (++curTurn_ > maxTurn_)
        return;
    for (auto& each : players_)
        if (each) {
            each->fight_idx = 1;
            if (each->status != STATE_DEAD)
                each->status = STATE_IDEL;
        }
}

void TeamPVEFieldModel::goToLastTurn()
{
    curTurn_ = maxTurn_;
}

// --- results

/// Adds one side of a further fight: who took part, who has fallen, and how much health is left in the end.
void TeamPVEFieldModel::Summary::add(const msg::TeamLaneFight& fight, bool isOfPlayer)
{
    auto& units = isOfPlayer ? fight.player_delta() : fight.npc_delta();
    auto health = sumOf(units);
    leftHp = std::min(leftHp.value_or(health.hp), health.hp); // fights come in any order; the last leaves the least
    maxHp = std::max(maxHp, health.most);
    for (auto& unit : units.deltas())
        fought.insert(unit.pos());
    for (int64_t place : fallenIn(fight, isOfPlayer))
        fallen.insert(place);
}

TeamPVEFieldModel::Summary TeamPVEFieldModel::summaryOf(int lane) const
{
    Summary sum;
    for (auto& fight : data_->result.fight_result())
        if (fight.player_idx() == lane)
            sum.add(fight, PLAYERS_SIDE);
    return sum;
}

TeamPVEFieldModel::Summary TeamPVEFieldModel::summaryOfMonster(int64_t slot) const
{
    Summary sum;
    for (auto& fight : data_->result.fight_result())
        if (fight.npc_idx() == slot)
            sum.add(fight, MONSTERS_SIDE);
    return sum;
}
