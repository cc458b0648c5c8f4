#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "app/views/result/NewBattleResultPanel.h"
#include "table/contests.pb.h"
#include "table/player.pb.h"
#include "table/towers.pb.h"

static int64_t experienceOf(int64_t level)
{
    auto row = app.configUtils->getTransportLevelConfig(level + 1);
    return row ? row->exp() : 0;
}

static void showResult(result::NewBattleResultPanel& panel)
{
    constexpr int64_t TEXT_ESCORT = 2624;
    bool bringsExperience = panel.has("old_level");
    if (bringsExperience) {
        panel.caption(TEXT_ESCORT);
        panel.experienceBar(experienceOf);
    }
    panel.listPrizes(panel.end().prizes);
}

static const result::Page page{FIGHT_TYPE_TRANSPORT, showResult};
