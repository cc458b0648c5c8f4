#pragma once
#include "app/manager/events/battlefield.h"
#include "app/models/ModelBase.h"
#include "message/login.pb.h"

/// Finds a battlefield for the player. Lives with its screen, which closes when one is found.
class LegendModel : public ModelBase
{
public:
    LegendModel()
    {
        forwardAs<msg::BattleEnterRes>(BATTLE_ENTER_RES, events);
        onMessage<msg::BattleMatchSuccessNotify>(
            [](auto& notice) { app.events.dispatch(BATTLE_MATCH_SUCCESS_NOTIFY, notice.battle_field()); });
        onMessage<msg::LoginRes>([this](auto&) {
            if (isMatching_) // the connection was lost during the search: the server may have forgotten it
                BattleMatchReq();
        });
    }

    vz::Events events;
    static constexpr vz::Event<msg::BattleEnterRes> BATTLE_ENTER_RES{"BATTLE_ENTER_RES"};

    void BattleEnterReq() { send(msg::BattleEnterReq()); }
    void BattleMatchReq()
    {
        isMatching_ = true;
        send(msg::BattleMatchReq());
    }
    void BattleMatchCancelReq()
    {
        isMatching_ = false;
        send(msg::BattleMatchCancelReq());
    }

private:
    bool isMatching_ = false; // the player has begun to search, and hasn't called it off
};
