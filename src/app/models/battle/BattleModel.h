#pragma once
#include "app/manager/events/fight.h"
#include "app/models/ModelBase.h"
#include "app/models/battle/Fights.h"
#include "app/rules/tutorialcommands.h"
#include "message/battle.pb.h"
#include "message/ladder.pb.h"

/// What a fight needs to know about its stage, from whichever table has the row.
struct BattleStage
{
    int64_t entry = 0;
    int64_t catalog = 0, chapter = 0, index = 0; // for example catalog 1, chapter 1, stage 3
    bool advances = false;                       // the attackers walk on by one screen's width after each wave
    int64_t background = 100001, backgroundKind = 1, backgroundShift = 0, decoration = 0;
    std::string music;
    int64_t story = 0, chapterStory = 0;
    bool isStory = false;
    int64_t heroExperience = 0;

    /// Finds the row in the table for this type of fight; empty when it is missing.
    static std::optional<BattleStage> find(int64_t fightType, int64_t entry);
};

/// The fight for a match on the real-time ladder.
FightParamPtr liveFight(const msg::RealtimeMatchingNotify& notice);

/// One fight, from its input to the server's reply, wave by wave. The engine notifies the display of everything that
/// happens, but never depends on it: the result is the same without one.
class BattleModel : public ModelBase
{
public:
    BattleModel(FightParamPtr param, logic::BattleEnvironment& display);
    ~BattleModel();

    /// Requests the player's team from the server, if the fight needs it.
    void prepare();
    bool isReady() const { return isReady_; }

    const FightParam& param() const { return *param_; }
    int64_t fightType() const { return fightType_; }
    const FightTraits& traits() const { return kind_.traits; }
    const BattleStage& stage() const { return stage_; }
    /// Null when the fight couldn't begin: leave with `exitAtOnce`.
    logic::Battle* battle() const { return waves_.empty() ? nullptr : waves_.back().get(); }
    /// The attackers by place, including those who fell in an earlier wave.
    const std::array<logic::Unit*, logic::TEAM_MAX_UNIT_SIZE>& attackers() const { return attackers_; }

    const std::vector<msg::FightResult>& results() const { return results_; }
    int wave() const { return wave_; } // from 1
    int waves() const { return param_->fight_arg.defenders_size(); }
    /// How many screens the fight has moved on.
    int screenIndex() const { return stage_.advances ? wave_ - 1 : 0; }

    /// Builds the current wave. False when the engine refuses it; the log says why.
    bool startWave();
    void nextWave() { wave_++; }
    /// One tick; true when the wave is over.
    bool tick();
    void runToEnd();
    /// Ends the wave as lost, whatever its state.
    void loseWave();
    /// Makes the wave that has just ended count as won, even if it was lost: the tutorial has a fight that no player
    /// may lose. When all attackers have fallen, it is also the last wave.
    void winWave(int stars);
    bool isWon() const { return results_.back().result() == FIGHT_WIN; }
    bool isLast() const { return !isWon() || wave_ >= waves(); }

    bool isChapterCGPass = false; // the player has skipped the scene with which the stage opens
    std::string testStoryId;      // a story from the developer's editor, to be played next

    // --- the player's choices
    /// Whether the fight is only shown, with the commands that were recorded.
    bool isRecorded() const { return option().reporter_mode(); }
    /// Whether leaving now would give up the fight.
    bool isUndecided() const { return !isRecorded() && !serverResult_ && !exitTimer_.isRunning(); }
    /// The level from which players can let fights run automatically.
    static int64_t autoLevel();
    bool canManualFight() const { return option().mode() == logic::MODE_GLOBAL_MANUAL && !isRecorded(); }
    bool isAuto() const { return isAuto_; }
    /// The device remembers a saved choice for other fights.
    enum class Choice { ForNow, Saved };
    void setAuto(bool isAuto, Choice choice);
    void cast(logic::Unit& unit, logic::SpellInfo& spell);
    /// Changes the fight for the tutorial, and records that in its result. Does nothing in a replay, which repeats what
    /// was recorded.
    void applyTutorialCommand(TutorialCommand command, int64_t value = 0);

    // --- the end
    /// Call it after the last wave. Sends the results to the server and, after its reply, dispatches FIGHT_END.
    void finish();
    /// Shows the result of a replay, even before its end.
    void showStoredResult();
    /// Shows the result of a live fight, which its server decides.
    void finishWith(const msg::RealtimeFinishNotify& notice);
    void exit();
    /// Leaves without a result.
    void exitAtOnce();

private:
    const msg::Option& option() const;
    void storeResult();
    std::string autoKey() const;
    bool needsTeamFromServer() const;
    void onQueryFightTeamInfoRes(const msg::QueryFightTeamInfoRes& team);
    vz::Pass onRefused(const Reply& reply);
    void leave(const FightExit& exit);
    static void goToTown();

    void sendResult();
    void onResultReply(const Reply& reply);
    void showWithoutReply(const FightResults& results);
    void showResult(const google::protobuf::Message* reply, FightResults results);
    void describe(FightEnd& end) const;

    FightParamPtr param_;
    int64_t fightType_;
    const FightKind& kind_;
    BattleStage stage_;
    logic::Engine engine_;
    msg::FightArg fightArg_;                            // the input, with the team that the server has sent
    std::vector<std::unique_ptr<logic::Battle>> waves_; // earlier ones are still shown
    std::array<logic::Unit*, logic::TEAM_MAX_UNIT_SIZE> attackers_{};
    FightResults results_;                  // of the waves so far
    std::vector<msg::Op> tutorialCommands_; // of the current wave
    int wave_ = 1;
    bool isAuto_ = false;
    bool isReady_ = false;
    std::optional<FightEnd::Growth> growth_;

    int attempts_ = 0;
    vz::Timer resendTimer_;
    bool awaitsReply_ = false; // to the results
    vz::Timer exitTimer_;      // runs until the mode's screen has replaced the battle
    std::shared_ptr<google::protobuf::Message> serverResult_;
    FightResults shown_;
    std::vector<msg::ClientPrizeEntry> prizes_; // from the server's reply
};
