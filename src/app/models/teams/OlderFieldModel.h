#pragma once
#include "app/models/teams/TeamPVEFieldModel.h"

/// Converts a result to the older format, in which players have no lanes of their own.
msg::TeamFightResult toOlderFormat(msg::TeamFightResult result);

/// A team fight in the older format. The first three groups of monsters keep their lanes to the end, each single fight
/// names its player, and players belong to the lane of their first fight.
class OlderFieldModel : public ModelBase
{
public:
    static constexpr int LANES = TeamPVEFieldModel::LANES;

    explicit OlderFieldModel(std::shared_ptr<const TeamFieldData> data);

    const TeamFieldData& data() const { return *data_; }
    /// Null for a lane in which nobody fought in the first turn.
    const msg::TeamFightPlayer* attacker(int lane) const;
    std::vector<const msg::TeamLaneFight*> fightsOf(int64_t turn) const;
    /// The fight against a lane's monster, with the player's own lane. Empty when the player is unknown.
    std::optional<TeamPVEFieldModel::FightShowInfo> getShowFightInfo(int64_t turn, int monsterLane) const;
    /// The player's heroes who fought in a lane, by place.
    std::map<int64_t, int64_t> heroesOf(int lane) const;

    /// The state at the end: of a player, and of a lane's monsters.
    TeamPVEFieldModel::Summary playerSummary(int lane) const;
    TeamPVEFieldModel::Summary monsterSummary(int lane) const;

private:
    int laneOf(std::string_view guid) const; // -1: not in the first turn

    const std::shared_ptr<const TeamFieldData> data_;
    std::map<int, msg::TeamFightPlayer> attackers_;
};
