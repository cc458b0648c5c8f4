#pragma once
#include "app/manager/events/fight.h"
#include "app/models/ModelBase.h"
#include "app/models/battle/Fights.h"
#include "app/rules/lessons.h"
#include "message/battle.pb.h"
#include "message/ladder.pb.h"

/// What a fight takes from the row of its stage, whichever table that stands in.
struct BattleStage
{
    int64_t entry = 0;
    int64_t catalog = 0, chapter = 0, index = 0; // chapter 1 of catalog 1, stage 3
    bool advances = false;                       // the attackers walk on by one screen after each wave
    int64_t background = 100001, backgroundKind = 1, backgroundShift = 0, decoration = 0;
    std::string music;
    int64_t story = 0, chapterStory = 0;
    bool isStory = false;
    int64_t heroExperience = 0;

    /// The row that this kind of fight means. Nothing when it is missing.
    static std::optional<BattleStage> find(int64_t fightType, int64_t entry);
};

/// The fight that a match on the real-time ladder has led to.
FightParamPtr liveFight(const msg::RealtimeMatchingNotify& notice);

/// One fight from its input to the server's answer, wave by wave. The engine tells the display what happens;
/// without a display the same fight ends alike.
class BattleModel : public ModelBase
{
public:
    BattleModel(FightParamPtr param, logic::BattleEnvironment& display);
    ~BattleModel();

    /// Asks for the player's own team, where he fights himself.
    void prepare();
    bool isReady() const { return isReady_; }

    const FightParam& param() const { return *param_; }
    int64_t fightType() const { return fightType_; }
    const FightTraits& traits() const { return kind_.traits; }
    const BattleStage& stage() const { return stage_; }
    /// Without a battle there is nothing to show: leave with `exitAtOnce`.
    logic::Battle* battle() const { return waves_.empty() ? nullptr : waves_.back().get(); }
    /// The attackers of all waves by place; who has fallen stays in it.
    const std::array<logic::Unit*, logic::TEAM_MAX_UNIT_SIZE>& attackers() const { return attackers_; }

    /// The results of the waves that are over.
    const std::vector<msg::FightResult>& results() const { return results_; }
    int wave() const { return wave_; } // from 1
    int waves() const { return param_->fight_arg.defenders_size(); }
    /// How many screens the fight has moved on.
    int screenIndex() const { return stage_.advances ? wave_ - 1 : 0; }

    /// Builds the present wave. False when the engine refuses it; the log says why.
    bool startWave();
    void nextWave() { wave_++; }
    /// One tick; true when the wave is over.
    bool tick();
    /// The rest of the wave at once.
    void runToEnd();
    /// However it stands.
    void loseWave();
    /// The wave that has just ended counts as won, and the fight with it if nobody is left for another.
    void winWave(int stars);
    bool isWon() const { return results_.back().result() == FIGHT_WIN; }
    bool isLast() const { return !isWon() || wave_ >= waves(); }

    bool isChapterCGPass = false; // the player has skipped the scene with which the stage opens
    std::string testStoryId;      // a story that a developer has just made: the next one that plays

    // --- the player's choices
    bool isReport() const { return option().reporter_mode(); }
    /// Leaving now would be giving up.
    bool isUndecided() const { return !isReport() && !serverResult_ && !leaving_.isRunning(); }
    bool canManualFight() const { return option().mode() == logic::MODE_GLOBAL_MANUAL && !isReport(); }
    bool isAuto() const { return isAuto_; }
    /// Remembered on the device when `saves` is set.
    void setAuto(bool isAuto, bool saves);
    void cast(logic::Unit& unit, logic::SpellInfo& spell);
    /// Part of the fight from now on. One that is seen again brings its own.
    void teach(Lesson lesson, int64_t value = 0);

    // --- the end
    /// All waves are over: tells the server, and then everybody by FIGHT_END.
    void finish();
    /// The result of a report is known before it has been watched.
    void showStoredResult();
    /// The result of a live fight comes from its server.
    void finishWith(const msg::RealtimeFinishNotify& notice);
    void exit();
    /// Leaves without a result.
    void exitAtOnce();

private:
    const msg::Option& option() const;
    void keepResult();
    std::string autoKey() const;
    bool asksForTeam() const;
    void takeTeam(const msg::QueryFightTeamInfoRes& team);
    vz::Pass refuse(const Reply& reply);
    void leave(bool isCancel);
    static void goToTown();

    void sendResult();
    void takeReply(const Reply& reply);
    void showResult(const google::protobuf::Message* reply, FightResults results);
    void describe(FightEnd& end) const;

    FightParamPtr param_;
    int64_t fightType_;
    const FightKind& kind_;
    BattleStage stage_;
    logic::Engine engine_;
    msg::FightArg fought_;                              // as the waves were really fought
    std::vector<std::unique_ptr<logic::Battle>> waves_; // earlier ones are still on the screen
    std::array<logic::Unit*, logic::TEAM_MAX_UNIT_SIZE> attackers_{};
    FightResults results_;         // of the waves so far
    std::vector<msg::Op> lessons_; // of this one
    int wave_ = 1;
    bool isAuto_ = false;
    bool isReady_ = false;
    std::optional<FightEnd::Growth> growth_;

    int sent_ = 0;
    vz::Timer resend_;
    bool hasEnded_ = false;
    vz::Timer leaving_; // runs while the mode's screen is on its way
    std::shared_ptr<google::protobuf::Message> serverResult_;
    FightResults shown_;
    std::vector<msg::ClientPrizeEntry> prizes_; // as the server answered
};
