#pragma once
#include "app/manager/events/lineup.h"
#include "app/models/ModelBase.h"
#include "app/models/lineup/TeamSpells.h"
#include <optional>

/// Loads line-ups that others use with a team spell; LINE_SHOW_BESTLINE follows.
class BestLineModel : public ModelBase
{
public:
    BestLineModel();

    const std::vector<TeamSpell>& getTeamSpellList() const { return teamSpells_; }
    /// The index in the list of the spell that the player uses himself.
    int curSpellIndex() const;
    /// Asks the server for line-ups with this spell. False when it is too soon after the last request.
    bool getBestLineInfo(int64_t spell);

private:
    std::vector<TeamSpell> teamSpells_;
    std::optional<int64_t> lastRequest_;
};
