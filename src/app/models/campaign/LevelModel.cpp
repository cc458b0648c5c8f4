#include "app/models/campaign/LevelModel.h"
#include "app/manager/Scene.h"
#include "app/manager/events/fight.h"
#include "app/manager/screens.h"

LevelModel::LevelModel()
{
    listen(app.events, START_STAGE, &LevelModel::challenge);
    answer(&LevelModel::fight);
}

void LevelModel::challenge(int64_t stage)
{
    msg::StageChallengeReq request;
    request.set_stage_entry(stage);
    send(request);
}

void LevelModel::fight(const msg::StageChallengeRes& reply)
{
    auto param = std::make_shared<FightParam>();
    param->fight_arg = reply.fight_arg();
    param->stage_entry = reply.stage_entry();
    param->prizes.assign(reply.prizes().begin(), reply.prizes().end());
    app.scene->pushView(BATTLE_VIEW, param);
}
