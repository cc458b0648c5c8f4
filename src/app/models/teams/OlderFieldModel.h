#pragma once
#include "app/models/teams/TeamPVEFieldModel.h"

/// What happened, as it was told before there were players with lanes of their own.
msg::TeamFightResult inOlderForm(msg::TeamFightResult result);

/// A team fight in the older form: the first three groups hold their lanes to the end, every single fight says who
/// fought it, and the players stand where they fought first.
class OlderFieldModel : public ModelBase
{
public:
    static constexpr int LANES = TeamPVEFieldModel::LANES;

    explicit OlderFieldModel(std::shared_ptr<const TeamFieldData> data);

    const TeamFieldData& data() const { return *data_; }
    /// None for a lane in which nobody fought in the first turn.
    const msg::TeamFightPlayer* attacker(int lane) const;
    std::vector<const msg::TeamLaneFight*> fightsOf(int64_t turn) const;
    /// The lane's monster, and the player wherever he stands. None when he isn't known.
    std::optional<TeamPVEFieldModel::FightShowInfo> getShowFightInfo(int64_t turn, int lane) const;
    /// Who fought for each side of a lane, by place.
    std::map<int64_t, int64_t> heroesOf(int lane) const;

    /// How it ended: of a player, and of a lane's monsters.
    TeamPVEFieldModel::Summary deadOfPlayer(int lane) const;
    TeamPVEFieldModel::Summary deadOfMonsters(int lane) const;

private:
    int laneOf(std::string_view guid) const; // -1: he wasn't there at first

    const std::shared_ptr<const TeamFieldData> data_;
    std::map<int, msg::TeamFightPlayer> attackers_;
};
