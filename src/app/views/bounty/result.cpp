/*
 * Fills the battle result panel for bounty fights: a row of points first, then the prizes, which
 * are looked up in the config by the result's quality number. The static page at the end ties
 * showResult() to the fight type.
 */
#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "app/manager/constants/prizes.h"
#include "app/manager/constants/words.h"
#include "app/views/result/NewBattleResultPanel.h"
#include "table/items.pb.h"
#include "table/towers.pb.h"

static void showResult(result::NewBattleResultPanel& panel)
{
    panel.valueRow({"ui/func_bounty", WORD_POINTS_GAINED, panel.resultNumber("now_point"),
                    result::inBrackets(fmt::format("+{}", panel.resultNumber("add_point")))});
    auto target = app.configUtils->getBountyConfigByEntry(panel.resultNumber("quality"));
    // A quality without a config entry leaves the panel with its points row and no prize list.
    if (!target)
        return;
    // The server's reply doesn't list the prizes, but a bounty's drop is always given whole.
    std::vector<msg::ClientPrizeEntry> prizes;
    for (auto drop : app.configUtils->getRewardsByDropId(target->drop())) {
        auto& prize = prizes.emplace_back();
        prize.set_category(TYPE_ITEM);
        prize.set_refer(drop->item_id());
        prize.set_amount(drop->amount());
    }
    panel.listPrizes(prizes);
}

static const result::Page page{FIGHT_TYPE_BOUNTY, showResult};
