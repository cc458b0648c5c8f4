#pragma once
#include "app/models/PayingModel.h"
#include "app/rules/displayInfo.h"
#include "message/trials.pb.h"

inline constexpr vz::Event<> TRIAL_INFO_CHANGE{"TRIAL_INFO_CHANGE"};
inline constexpr vz::Event<Prizes> TRIALS_ONE_KEY_RES{"TRIALS_ONE_KEY_RES"};

/// Four kinds of trials a day, each with six difficulties. Kinds count from 1.
class TrialModel : public PayingModel
{
public:
    TrialModel();

    void query() override { send(msg::TrialsQueryReq()); }
    void requestChallenge(int64_t kind, int64_t difficulty, int64_t stageEntry);
    void TrialsOnekeyReq(int64_t kind, int64_t difficulty);

    const msg::TrialRecord& getTrialInfoByClass(int64_t kind) const;
    /// The highest difficulty that the player may choose.
    int64_t highest(int64_t kind) const;
    bool isWon(int64_t kind, int64_t difficulty) const;
    /// The highest difficulty that the player has won, or a new one for which he is strong enough.
    int64_t difficultyToOffer(int64_t kind) const;
    /// The VIP level from which on trials can be finished without a fight.
    static int64_t minVipToPlayAll();

private:
    void storeRecord(const msg::TrialRecord& record);
    void onTrialsQueryRes(const msg::TrialsQueryRes& reply);
    void onTrialsOnekeyRes(const msg::TrialsOnekeyRes& reply);
    void onTrialsFightEnterRes(const msg::TrialsFightEnterRes& reply, const msg::TrialsFightEnterReq& request);

    std::map<int64_t, msg::TrialRecord> records_;
    int64_t stage_ = 0; // of the last requested fight
};
