#include "app/config/texts.h"
#include "app/views/result/NewBattleResultPanel.h"

static void tell(result::NewBattleResultPanel& panel)
{
    constexpr int64_t TEXT_RANK = 2618, TEXT_POINTS = 2619, TEXT_UNCHANGED = 2622;
    if (!panel.has("rank"))
        return panel.rewards({}, true);
    int64_t up = panel.shown("rank_up");
    panel.caption(TEXT_RANK, 420);
    panel.valueRow(372, panel.shown("rank"), up ? fmt::format("{} ↑", up) : text(TEXT_UNCHANGED), -up);
    panel.caption(TEXT_POINTS, 316);
    panel.valueRow(268, panel.shown("score"), fmt::format("+{}", panel.shown("score_add")));
}

static const result::Page page{FIGHT_TYPE_ARENA, tell};
