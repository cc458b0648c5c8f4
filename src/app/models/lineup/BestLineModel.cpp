#include "app/models/lineup/BestLineModel.h"
#include "app/models/RoleModel.h"
#include "table/spells.pb.h"
#include "vz/Clock.h"

BestLineModel::BestLineModel() : teamSpells_(getTeamSpells())
{
    forwardAs<msg::QueryRecommendLineupRes>(LINE_SHOW_BESTLINE);
}

int BestLineModel::curSpellIndex() const
{
    int64_t entry = app.roleModel->getTeamSpellIndex(); // no index, in spite of its name
    auto own = std::ranges::find(teamSpells_, entry, [](auto& known) { return known.spell->entry(); });
    return own == teamSpells_.end() ? 0 : static_cast<int>(own - teamSpells_.begin());
}

bool BestLineModel::getBestLineInfo(int64_t spell)
{
    // The game goes on taking taps until the reply comes, and quick ones needn't all be sent.
    constexpr int64_t MIN_INTERVAL = 400; // milliseconds between two requests
    int64_t now = vz::Clock::get().milliseconds();
    if (lastRequest_ && now - *lastRequest_ < MIN_INTERVAL)
        return false;
    lastRequest_ = now;
    ask(&msg::QueryRecommendLineupReq::set_team_spell, spell);
    return true;
}
