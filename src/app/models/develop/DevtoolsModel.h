#pragma once
#include "app/manager/events/fight.h"
#include "app/models/ModelBase.h"
#include "message/battle.pb.h"
#include "message/dev.pb.h"
#include "message/ladder.pb.h"
#include "message/store.pb.h"
#include "message/team.pb.h"

/// Developers' commands to the server, whose replies are texts, and test fights.
class DevtoolsModel : public ModelBase
{
public:
    DevtoolsModel();

    vz::Events events;
    static constexpr vz::Event<std::string> RECEIVE_RESULT{"RECEIVE_RESULT"};
    static constexpr vz::Event<> OPEN_LEVEL_VIEW{"OPEN_LEVEL_VIEW"};
    static constexpr vz::Event<msg::FightArg> FIGHT_REPORTER_VIEW{"FIGHT_REPORTER_VIEW"};
    /// The state of the real-time test: a text for its field, and whether its button is enabled.
    struct Waiting
    {
        int64_t text = 0;
        bool isOver = false;
    };
    static constexpr vz::Event<Waiting> REALTIME_WAITING{"REALTIME_WAITING"};

    using ModelBase::send;
    /// In spite of its name, this closes the tools, to make room for a screen that is about to open.
    void openLevelView() { events.dispatch(OPEN_LEVEL_VIEW); }
    void showReport(const std::string& id);
    /// Shows a fight from the engine's JSON: attacker, defender and option. False when it can't be read.
    bool reporterCheck(const std::string& json);

    // A fight against another client that asks with the same number. Both compute it on their own.
    void realtimecreate(int64_t id);
    void realtimefight() { realtimecreate(1); }
    void realtimestart();
    /// A real live fight, as on the ladder.
    void realtimeMatching() { send(msg::RealtimeMatchingReq()); }

    /// Shows the player's latest team fight on an older screen.
    enum class OlderScreen { Field, Blows };
    void showTeamFight(OlderScreen screen);

private:
    void onTeamLogRes(const msg::TeamLogRes& log);
    void onTeamFightRecordRes(const msg::TeamFightRecordRes& reply);
    void onRtfCreateRes(const msg::RtfCreateRes& reply);
    void onRtfMatchNotify(const msg::RtfMatchNotify& notice);
    void onRealtimeMatchingNotify(const msg::RealtimeMatchingNotify& notice);
    void open(const msg::FightArg& fight);

    std::optional<msg::FightArg> matchedFight_;
    OlderScreen olderScreen_ = OlderScreen::Field;
    int64_t teamStage_ = 0;
};
