#pragma once
#include "app/models/teams/TeamPVEFieldModel.h"

/// Converts a result to the format of the older screens: each fight has its player's record and heroes, and monsters
/// only have a lane.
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
    /// The last fight against a lane's monsters. Its player may have another lane: whoever has won in his own goes to
    /// help the others. Empty when he is unknown.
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
