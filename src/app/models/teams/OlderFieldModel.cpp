/*
 * Copies each player's data into his single fights and then answers questions about the battle by
 * turn and lane. The model expects a result that `toOlderFormat` has converted, since it finds
 * players by the id in each fight and reads `npc_idx` as a lane. Its constructor ties players to
 * lanes by the first turn, and later lookups of a player's lane rest on that map. The fights
 * themselves stay in the shared data, into which the returned pointers lead.
 */
#include "app/models/teams/OlderFieldModel.h"
#include "table/stages.pb.h"

msg::TeamFightResult toOlderFormat(msg::TeamFightResult result)
{
    for (auto& fight : *result.mutable_fight_result()) {
        int64_t group = fight.npc_idx(); // of monsters; each turn brings one more for each lane
        // Replaces the group's number with its lane: with three lanes, groups 1, 4 and 7 all
        // become 1.
        fight.set_npc_idx(group % OlderFieldModel::LANES);
        auto player = std::ranges::find(result.players(), fight.player_idx(), &msg::TeamFightPlayer::player_idx);
        // A fight whose player isn't listed keeps its own fields; only its lane has been changed.
        if (player == result.players().end())
            continue;
        fight.set_player_guid(player->player_guid());
        fight.set_name(player->name());
        fight.set_level(player->level());
        fight.set_ability(player->ability());
        fight.set_avatar(player->avatar());
        fight.set_model(player->model());
        // Places count from 1 and the lineup from 0, so place 1 takes `lineups(0)`. Units at
        // places outside the lineup keep their old `refer`.
        for (auto& unit : *fight.mutable_player_delta()->mutable_deltas())
            if (unit.pos() >= 1 && unit.pos() <= player->lineups_size())
                unit.set_refer(player->lineups(static_cast<int>(unit.pos()) - 1)); // the hero at this place
    }
    // Only now can the list go, as the loop above looks up every fight's player in it.
    result.clear_players();
    return result;
}

OlderFieldModel::OlderFieldModel(std::shared_ptr<const TeamFieldData> data) : data_(std::move(data))
{
    for (auto fight : fightsOf(1)) { // in the first turn everybody fights
        // If two fights of the first turn share a lane, the later one overwrites the player's
        // data.
        auto& player = attackers_[static_cast<int>(fight->npc_idx())];
        player.set_player_guid(fight->player_guid());
        player.set_name(fight->name());
        player.set_level(fight->level());
        player.set_ability(fight->ability());
        player.set_avatar(fight->avatar());
        player.set_model(fight->model());
    }
}

const msg::TeamFightPlayer* OlderFieldModel::attacker(int lane) const
{
    auto found = attackers_.find(lane);
    return found == attackers_.end() ? nullptr : &found->second;
}

int OlderFieldModel::laneOf(std::string_view guid) const
{
    auto found = std::ranges::find_if(attackers_, [&](auto& entry) { return entry.second.player_guid() == guid; });
    return found == attackers_.end() ? -1 : found->first;
}

std::vector<const msg::TeamLaneFight*> OlderFieldModel::fightsOf(int64_t turn) const
{
    std::vector<const msg::TeamLaneFight*> fights;
    for (auto& fight : data_->result.fight_result())
        if (fight.turn() == turn)
            fights.push_back(&fight);
    return fights;
}

std::optional<TeamPVEFieldModel::FightShowInfo> OlderFieldModel::getShowFightInfo(int64_t turn, int monsterLane) const
{
    std::optional<TeamPVEFieldModel::FightShowInfo> info;
    // Doesn't stop at a match, so that a later fight in the same turn replaces an earlier one.
    for (auto fight : fightsOf(turn)) {
        int playerLane = laneOf(fight->player_guid());
        bool isPlayerKnown = playerLane >= 0;
        if (fight->npc_idx() != monsterLane || !isPlayerKnown)
            continue;
        info = TeamPVEFieldModel::getShowFightInfo(*fight);
        // The two lanes can differ: a player from lane 0 who helps in lane 2 gives `lane` 0 and
        // `npc_line` 2.
        info->lane = playerLane;
        info->npc_line = monsterLane;
    }
    return info;
}

std::map<int64_t, int64_t> OlderFieldModel::heroesOf(int lane) const
{
    std::map<int64_t, int64_t> heroes;
    for (auto fight : fightsOf(1))
        if (fight->npc_idx() == lane)
            for (auto& unit : fight->player_delta().deltas())
                heroes[unit.pos()] = unit.refer();
    return heroes;
}

TeamPVEFieldModel::Summary OlderFieldModel::playerSummary(int lane) const
{
    TeamPVEFieldModel::Summary sum;
    for (auto& fight : data_->result.fight_result())
        if (laneOf(fight.player_guid()) == lane)
            sum.add(fight, /*isOfPlayer=*/true);
    return sum;
}

TeamPVEFieldModel::Summary OlderFieldModel::monsterSummary(int lane) const
{
    TeamPVEFieldModel::Summary sum;
    for (auto& fight : data_->result.fight_result())
        if (fight.npc_idx() == lane)
            sum.add(fight, /*isOfPlayer=*/false);
    return sum;
}
