#pragma once
#include "app/manager/constants/fights.h"
#include "app/models/lineup/LineModel.h"
#include "message/tournament.pb.h"

/// Two teams of three heroes for the tournament; one of them is shown. A hero can only be in one of them, and both are
/// saved together.
class MeleeLineModel : public LineModel
{
public:
    enum TeamType { A, B };

    MeleeLineModel() : LineModel({.lineType = FIGHT_TYPE_MATCH}) {}
    void build() override;

    TeamType teamType() const { return shown_; }
    void setTeamType(TeamType team);
    const Units& unitsOf(TeamType team) const { return teams_[team].units; }
    int64_t abilityOf(TeamType team) const;
    bool isComplete(TeamType team) const;
    bool isHeroInAnotherTeam(int64_t hero) const;

    RoleModel::LineUpLimit getCanLineUpNum() const override;
    const Units& getRightHeroes() const override { return teams_[shown_].units; }
    const Units& getRightSupers() const override { return teams_[shown_].supers; }
    void setRightSupers(Units supers) override { teams_[shown_].supers = std::move(supers); }
    int64_t getCurSpell() const override { return teams_[shown_].spell; }
    void saveTeamSpell(int64_t spell) override { teams_[shown_].spell = spell; }
    const char* getHeroIconLineStyle(int64_t hero) const override;
    void getSeverLineInfo(int64_t lineup) override;
    void saveLineInfo() override;

protected:
    Team& team() override { return teams_[shown_]; }
    bool comesBefore(const LineHero& one, const LineHero& other) const override;

private:
    void onQueryMatchLineupRes(const msg::QueryMatchLineupRes& reply);
    void setTeam(TeamType team, const msg::LineupRecord& lineup);
    /// The hero's team; empty without one.
    std::optional<TeamType> teamOf(int64_t hero) const;

    Team teams_[2];
    TeamType shown_ = A;
};
