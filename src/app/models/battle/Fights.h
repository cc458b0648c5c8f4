#pragma once
#include "app/manager/constants/fights.h"
#include "app/manager/events/fight.h"

// Each mode describes its kind of fight, beside its model:
//
//     static const Fights<msg::TowerFightCompleteReq, msg::TowerFightCompleteRes> fights{
//         FIGHT_TYPE_TOWER, {.back = INFINITE_VIEW, .canSkip = true}};
//
//     openFight({.fight_arg = reply.fight_arg(), .stage_entry = TOWER_ENTRY});
//
// The player fights, the results go to the server in that request, and the screen shows its reply. A fight that the
// server has computed itself needs no messages. It is shown by the ids of its reports:
//
//     static const Fights<> fights{FIGHT_TYPE_RH, {.back = ROB_HOLY_EQUIP_VIEW}};
//
//     app.role().reportFight({reply.fight_result().reporter_id()}, RH_ENTRY, {.drops = prizes});

struct FightTraits
{
    ReturnTarget back = {};
    int64_t lineup = LINEUP_TYPE_MAIN; // which line-up fights, unless the server says it
    int64_t notice = 0;                // with which a win can be shared in the chat; 0: it can't
    bool canSkip = false;
    bool canSpeedUp = true;
    bool showsPower = true;
    bool isBoss = false;             // a single boss: shows its health bar and the total damage
    bool isEndless = false;          // neither won nor lost: the damage counts
    bool usesStageGround = false;    // takes place in front of any stage's picture
    bool pausesForUltimates = false; // an ultimate of either side holds everybody else back

    /// The background, for a mode that has no stage of its own.
    int64_t ground = 0, groundKind = 1;
    const char* music = nullptr;
    bool walksIn = true;           // else the heroes stand there from the beginning
    bool showsEmptyPrizes = false; // says so when a win brings none
    /// Text of the question before the player leaves early, or skips the rest; 0: no question.
    int64_t mayLeaveText = 2720, maySkipText = 0;
};

using FightResults = std::vector<msg::FightResult>;

/// One kind of fight, as the battle screen asks for it.
class FightKind
{
public:
    /// The kind of fight for a type; one with default traits if no mode has described it.
    static const FightKind& of(int64_t fightType);
    /// The kind of fight for a line-up, which is one of `LineupType`. Explorers have no line-up of their own: their
    /// editor passes the type of their fights.
    static const FightKind& ofLineup(int64_t lineupOrFightType);

    FightKind(std::initializer_list<int> types, FightTraits traits);
    FightKind(const FightKind&) = delete;
    virtual ~FightKind() = default;

    const FightTraits traits;

    /// The request that brings the results to the server; null for fights that it has computed itself.
    virtual std::unique_ptr<google::protobuf::Message> request(const FightParam&, const FightResults&) const
    {
        return nullptr;
    }
    struct Answer
    {
        FightResults results;
        std::vector<msg::ClientPrizeEntry> prizes;
        std::string extraData; // JSON for the result panel
    };
    /// Reads the server's reply to it; nothing when the message is another one.
    virtual std::optional<Answer> read(const google::protobuf::Message&, const FightParam&) const { return {}; }
};

/// The request gets the results of all waves, or of the last one, depending on its fields. `pickExtraData` can pick
/// more of the reply for the result panel, as JSON; it becomes the fight's `resultExtraData`.
template<class Request = void, class Reply = void>
class Fights : public FightKind
{
public:
    using PickExtraData = std::string (*)(const Reply&, const FightParam&);

    Fights(int type, FightTraits traits, PickExtraData pickExtraData = nullptr)
        : Fights({type}, std::move(traits), pickExtraData)
    {}
    Fights(std::initializer_list<int> types, FightTraits traits, PickExtraData pickExtraData = nullptr)
        : FightKind(types, std::move(traits)), pickExtraData_(pickExtraData)
    {}

    /// Fills in those fields that this request has: the results of all waves or only the last one, the stage, and
    /// whether the fight was won.
    std::unique_ptr<google::protobuf::Message> request(const FightParam& param,
                                                       const FightResults& results) const override
    {
        auto request = std::make_unique<Request>();
        if (auto begun = dynamic_cast<const Request*>(param.request.get())) // has fields that only the mode knows
            *request = *begun;
        if constexpr (requires { request->mutable_results(); })
            request->mutable_results()->Add(results.begin(), results.end());
        else if constexpr (requires { request->mutable_result()->Add(); })
            request->mutable_result()->Add(results.begin(), results.end());
        else
            *request->mutable_result() = results.back();
        if constexpr (requires { request->set_stage_entry(0); })
            request->set_stage_entry(param.stage_entry);
        if constexpr (requires { request->set_fight_result(true); })
            request->set_fight_result(results.back().result() == FIGHT_WIN);
        return request;
    }

    std::optional<Answer> read(const google::protobuf::Message& message, const FightParam& param) const override
    {
        auto reply = dynamic_cast<const Reply*>(&message);
        if (!reply)
            return {};
        Answer answer;
        if constexpr (requires { reply->results(); })
            answer.results.assign(reply->results().begin(), reply->results().end());
        else if (reply->has_result())
            answer.results.push_back(reply->result());
        if constexpr (requires { reply->prizes(); })
            answer.prizes.assign(reply->prizes().begin(), reply->prizes().end());
        if (pickExtraData_)
            answer.extraData = pickExtraData_(*reply, param);
        return answer;
    }

private:
    PickExtraData pickExtraData_;
};

template<>
class Fights<void, void> : public FightKind
{
public:
    Fights(int type, FightTraits traits) : FightKind({type}, std::move(traits)) {}
    Fights(std::initializer_list<int> types, FightTraits traits) : FightKind(types, std::move(traits)) {}
};

void openFight(FightParam fight);

/// Whether the battle screen is open, or about to open: the player mustn't be led away.
bool isFighting();

/// Whether leaving the battle screen now would give up the fight.
bool isFightUndecided();

/// True, after a message to the player, while a fight is undecided that nothing else may replace.
bool tellsPlayerToFinishFight();
