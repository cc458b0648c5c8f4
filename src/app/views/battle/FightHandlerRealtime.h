#pragma once
#include "app/rules/livefight.h"
#include "app/views/battle/FightHandlerBase.h"
#include "app/views/common/MaskLayer.h"
#include "message/ladder.pb.h"
#include "vz/Label.h"
#include "vz/TcpConnection.h"

namespace battle {

/// A live fight against another player. The player's commands go to the fight server, and take effect when they come
/// back together with those of the opponent. The engine never runs ahead of the server. Replays of such fights have no
/// server.
class FightHandlerRealtime : public FightHandlerBase, private vz::Owner
{
public:
    explicit FightHandlerRealtime(BattleView& view);
    ~FightHandlerRealtime() override { hideWaiting(); }

    bool canSpellPause() const override { return false; }
    bool isInitOk() override;
    bool checkProgress() override;
    void onBeginFight() override;
    Pace beforeFightTick() override;
    void beforeFightEnd() override;
    void onUseSpell(logic::Unit& unit, logic::SpellInfo& spell) override;
    void onChangeAuto(bool isAuto, BattleModel::Choice choice) override;
    void onSurrender() override;

private:
    /// Tells when a request has to be repeated because no answer came.
    class RetryTimer
    {
    public:
        explicit RetryTimer(double interval) : interval_(interval) {}
        /// Whether it is time to repeat the request. The first call starts the timer, and so does the one after `true`.
        bool isDue();

    private:
        double interval_;
        double since_ = -1; // -1: isn't running
    };

    bool isLive() const { return link_ != nullptr; }
    void step();
    void receive(std::string_view packet);
    void takeOperations(vz::ByteReader& packet, size_t size);
    bool hasTurn(size_t turn) const { return turn < turnEnds_.size() && turnEnds_[turn]; }
    void waitForTurn(size_t turn);
    bool enterTurn();
    size_t turnOf(int tick) const { return static_cast<size_t>(tick / turnTicks_); }

    void signIn();
    int ownTeam() const;
    void sendPrepared();
    /// `subject` is the caster, or the team that changes its mode. `value` is the spell's slot, or the mode.
    void sendOperation(int flag, int subject = 0, int value = 0);
    void sendMode(bool isAuto);
    void ping();
    void showPing();

    void reportEnd();
    void awaitResult();
    void takeResult(const msg::RealtimeFinishNotify& result);
    void showResult();
    void fail();

    void showWaiting();
    void hideWaiting();

    std::unique_ptr<vz::TcpConnection> link_;
    enum class Phase { SigningIn, Entering, Preparing, Running, Finishing, Over } phase_ = Phase::SigningIn;
    bool isConnected_ = false;
    bool isReady_ = false; // the server knows that this client is ready
    double start_ = -1;    // time of the first tick; -1: the server hasn't started the fight

    // Received from the server, which groups ticks into turns.
    int turnTicks_ = 0;
    std::vector<int> turnEnds_;    // the tick after each turn; 0: not received
    std::map<int, logic::Op> ops_; // by tick
    int serverTick_ = 0;
    size_t turn_ = 0;
    std::optional<size_t> awaited_;

    RetryTimer signInRetry_{3}, prepareRetry_{3}, turnRetry_{3}, finishRetry_{3}, resultRetry_{8};
    std::string finishPacket_;
    bool isFinishConfirmed_ = false;
    int resultQueries_ = 0;
    std::optional<msg::RealtimeFinishNotify> result_;

    vz::Label* ping_ = nullptr;
    double pingSent_ = -1;
    double firstWaitBegan_ = -1;
    vz::Ref<MaskLayer> mask_;
    vz::Label* waiting_ = nullptr; // text on `mask_`
    double maskShown_ = 0;
};

}
