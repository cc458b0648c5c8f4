#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "app/views/result/NewBattleResultPanel.h"

/// Shows the player's new rank and points. A replay changes neither, and says that there are no prizes.
static void showResult(result::NewBattleResultPanel& panel)
{
    constexpr int64_t TEXT_RANK = 2618, TEXT_UNCHANGED = 2622;
    bool isReplay = !panel.has("rank");
    if (isReplay)
        return panel.listPrizes(Prizes());
    int64_t placesGained = panel.resultNumber("rank_up");
    panel.valueRow(
        {.icon = "ui/func_rank",
         .title = TEXT_RANK,
         .value = panel.resultNumber("rank"),
         .remark = result::inBrackets(placesGained ? fmt::format("{} ↑", placesGained) : text(TEXT_UNCHANGED)),
         .change = -placesGained}); // a better place has a lower number
    panel.valueRow({.icon = "ui/func_arena",
                    .title = WORD_POINTS_GAINED,
                    .value = panel.resultNumber("score"),
                    .remark = result::inBrackets(fmt::format("+{}", panel.resultNumber("score_add")))});
}

static const result::Page page{FIGHT_TYPE_ARENA, showResult};
