#pragma once
#include "app/manager/events/battlefield.h"
#include "app/models/ModelBase.h"

/// The way onto a battlefield. Lives with its screen.
class LegendModel : public ModelBase
{
public:
    LegendModel()
    {
        tell(BATTLE_ENTER_RES, events);
        hear<msg::BattleMatchSuccessNotify>(
            [](auto& notice) { app.events.dispatch(BATTLE_MATCH_SUCCESS_NOTIFY, notice.battle_field()); });
    }

    vz::Events events;
    static constexpr vz::Event<msg::BattleEnterRes> BATTLE_ENTER_RES{"BATTLE_ENTER_RES"};

    void BattleEnterReq() { send(msg::BattleEnterReq()); }
    void BattleMatchReq() { send(msg::BattleMatchReq()); }
    void BattleMatchCancelReq() { send(msg::BattleMatchCancelReq()); }
};
