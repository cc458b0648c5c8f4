/*
 * Edits one mining team while knowing the other, so that a hero's place in the other team can be
 * seen and sorted by. One request loads both teams; the reply is split into the edited team, which
 * goes on to `LineModel`, and the other, which stays in `other_`. Occupying a point is handed to
 * `MineModel`.
 */
#include "app/models/mine/MineLineModel.h"
#include "app/manager/constants/fights.h"
#include "app/models/mine/MineModel.h"
#include "vz/ranges.h"

MineLineModel::MineLineModel(const MineLine& line) : LineModel({.lineType = line.lineType}), line_(line) {}

void MineLineModel::build()
{
    onReply(&MineLineModel::onQueryLineupMoreRes);
    onRefusal<msg::QueryLineupMoreRes>(&MineLineModel::onQueryLineupRefused);
    LineModel::build();
}

/// Loads both teams.
void MineLineModel::getSeverLineInfo(int64_t)
{
    // Ignores the parameter, because the reply handler needs both teams whichever is being edited.
    ask<msg::QueryLineupMoreReq>([](auto& request) {
        request.add_entrys(LINEUP_MINING_A);
        request.add_entrys(LINEUP_MINING_B);
    });
}

void MineLineModel::onQueryLineupMoreRes(const msg::QueryLineupMoreRes& reply)
{
    // Wraps the own team as a reply for a single lineup, so that the base class's handler can take
    // it. If the reply lacks that team, the handler gets an empty lineup.
    msg::QueryLineupRes own;
    for (auto& lineup : reply.lineups())
        if (lineup.entry() == line_.lineType)
            *own.mutable_lineup() = lineup;
        else
            other_.assign(lineup.units().begin(), lineup.units().end());
    onQueryLineupRes(own);
}

bool MineLineModel::isHeroInAnotherTeam(int64_t hero) const
{
    // Id 0 stands for no hero and must not count as taken, even if the other team has empty
    // places.
    return hero && vz::contains(other_, hero);
}

/// Heroes of the other team come last.
bool MineLineModel::comesBefore(const LineHero& one, const LineHero& other) const
{
    bool isTaken = isHeroInAnotherTeam(one.entry), isOtherTaken = isHeroInAnotherTeam(other.entry);
    // Decides only when exactly one of the two is taken. Otherwise the base class's order holds.
    if (isTaken != isOtherTaken)
        return isOtherTaken;
    return LineModel::comesBefore(one, other);
}

void MineLineModel::requestLineup()
{
    if (app.mineModel) // null once the player has left the mines
        app.mineModel->requestOccupyMinePoint(line_.mineId, line_.lineType);
}
