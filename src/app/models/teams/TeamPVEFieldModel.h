#pragma once
#include "app/manager/screens/teams.h"
#include "app/models/ModelBase.h"
#include <array>
#include <optional>

/// The name shown on the field. A player's "ghosts", copies of himself on free seats, are called his first and second
/// shadow.
std::string nameOf(const msg::TeamFightPlayer& player);

/// Plays back a team fight that the server has computed, fight by fight. Lanes count from 0 at the top; turn t is
/// fought against the monster slots 3 (t - 1) to 3 (t - 1) + 2.
class TeamPVEFieldModel : public ModelBase
{
public:
    static constexpr int LANES = 3;
    enum Status { STATE_IDEL, STATE_FIGHTING, STATE_DEAD };
    enum GameState { GAME_STATE_PREPARE, GAME_STATE_FIGHTING, GAME_STATE_WIN_TURN, GAME_STATE_LOSE, GAME_STATE_WIN };

    explicit TeamPVEFieldModel(std::shared_ptr<const TeamFieldData> data);

    vz::Events events;
    /// The prizes behind the cards.
    static constexpr vz::Event<msg::TeamOpenCardRes> TEAM_PVE_CARD_OPEN{"TEAM_PVE_CARD_OPEN"};
    static constexpr vz::Event<> TEAM_PVE_NO_CARD{"TEAM_PVE_NO_CARD"};
    void openCard(int64_t card) { ask(&msg::TeamOpenCardReq::set_index, card); }

    struct Fighter
    {
        msg::TeamFightPlayer info;
        Status status = STATE_IDEL;
        int64_t fight_idx = 1; // number of the next fight in this turn
    };
    struct Monster
    {
        int64_t groupId = 0; // 0: empty slot
        Status status = STATE_DEAD;
    };
    Fighter* player(int lane);
    Monster* monster(int64_t slot);
    /// The lane's monster in the current turn, or in the first before the fight begins.
    Monster* monsterInLane(int lane) { return monster((std::max(1, curTurn_) - 1) * LANES + lane); }

    const TeamFieldData& data() const { return *data_; }
    int curTurn() const { return curTurn_; }
    const msg::TeamLaneFight* getFihgtInfo(int lane, int64_t number) const;
    /// The next fight of a lane, or null if it can't begin yet. Fights against the same monsters are shown in the order
    /// in which they lost health, however long each takes.
    const msg::TeamLaneFight* nextFight(int lane);
    GameState getCurFightStatus() const;

    struct FightShowInfo
    {
        int lane = 0;                                 // the player's lane
        int npc_line = 0;                             // the monster's lane, from 0
        bool isLeft = false;                          // the player, who stands on the left, has won
        std::vector<int64_t> left_order, right_order; // places of the fallen, in the order of death
        float fightTime = 0;                          // seconds; decides how the fight is animated
        int64_t leftHP = 0, leftHPMax = 0, rightHP = 0, rightHPMax = 0;
    };
    static FightShowInfo getShowFightInfo(const msg::TeamLaneFight& fight);
    void markFighting(const msg::TeamLaneFight& fight);
    void dealAfterBattleEnd(int lane);
    void continueNextTurn();
    void goToLastTurn();

    /// The state of a player or a group of monsters after its fights.
    struct Summary
    {
        std::optional<int64_t> leftHp; // empty: had no fight
        int64_t maxHp = 0;
        std::set<int64_t> fallen, fought; // places
        bool isOut(int64_t place) const { return fallen.contains(place) || !fought.contains(place); }
        void add(const msg::TeamLaneFight& fight, bool isOfPlayer);
    };
    /// The summary of a player after the last turn, and of a monster slot after its own turn.
    Summary summaryOf(int lane) const;
    Summary summaryOfMonster(int64_t slot) const;

private:
    void onTeamOpenCardRefused() { events.dispatch(TEAM_PVE_NO_CARD); }

    const std::shared_ptr<const TeamFieldData> data_;
    std::array<std::optional<Fighter>, LANES> players_;
    std::vector<Monster> monsters_;
    int curTurn_ = 0, maxTurn_ = 0;
};
