#pragma once
#include "app/manager/WayBack.h"
#include "app/manager/constants/fights.h"
#include "app/rules/things.h"
#include "message/common.pb.h"
#include "vz/Events.h"
#include <any>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

/// What a mode gives the battle screen, and gets back when the fight is over. Most fights need the first two alone.
struct FightParam
{
    msg::FightArg fight_arg;
    int64_t stage_entry = 0;               // its row has the background, the music and the story
    std::vector<msg::FightResult> results; // of a fight that is only shown again
    Prizes prizes;                         // that a win brings
    Prizes drops;

    WayBack back;   // another than that of its kind
    std::any param; // the mode's own
    /// The request that ends the fight, with what only the mode knows; the results are added.
    std::shared_ptr<const google::protobuf::Message> request;
    std::string title; // under which it is shared; else the defenders' name

    std::string resultExtraData;   // JSON: what the result panel shows of this mode, also when the fight is shown again
    std::optional<int64_t> points; // of an exploration's boss
    struct Rank
    {
        int64_t before = 0, now = 0; // 0: none
    };
    struct Ranks
    {
        Rank points, damage;
    };
    std::optional<Ranks> ranks; // in the exploration's rankings

    bool isReplay = false; // seen once more
    bool isShare = false;  // from the chat; nothing leads back

    struct RealTime
    {
        int64_t id = 0;
        std::string addr;
        std::string passwd;
    };
    std::shared_ptr<RealTime> real_time;
    bool isLive() const { return real_time && !real_time->addr.empty(); }
};
using FightParamPtr = std::shared_ptr<FightParam>;

/// One fighter as the result names him.
struct FightUnit
{
    int64_t place = 0;
    int64_t refer = 0;      // hero or monster, as in the statistics
    int64_t hero_entry = 0; // whose head he has
    std::string name;
    int64_t quality = 1, level = 0, grade = 0, star = 0;
};

/// A championship fight takes it along as its own `param`: where the player stood before.
struct ChampionshipFightParam
{
    int64_t old_level = 1, old_score = 0;
};

/// The outcome of a fight, as the result panel shows it.
struct FightEnd
{
    FightParamPtr param;
    int64_t fightType = 0;
    std::vector<msg::FightResult> fightResults; // the last one decides
    std::shared_ptr<google::protobuf::Message> serverResult;
    Prizes prizes;
    bool isReporter = false;

    std::string names[2]; // of the teams: attacker, defender
    std::vector<FightUnit> teams[2];

    /// What the fight taught the player and his heroes. Absent when somebody else's heroes fought.
    struct Growth
    {
        int64_t level = 0, exp = 0; // before
        struct Hero
        {
            int64_t refer = 0, level = 0, exp = 0; // before
            int64_t expAdd = 0;
        };
        std::vector<Hero> heroes;
    };
    std::optional<Growth> growth;

    /// The teams in a fight of several players, which the screen of their mode adds. See teamfight.h.
    struct Team;
    std::shared_ptr<Team> team;

    std::function<void()> leave; // ends the battle screen

    bool isWin() const { return fightResults.back().result() == FIGHT_WIN; }
    int64_t star() const { return fightResults.back().star(); }
};
inline constexpr vz::Event<FightEnd> FIGHT_END{"FIGHT_END"};

struct FightExit
{
    FightParamPtr param;
    int64_t fightType = 0;
    bool isCancel = false;                             // left without a result
    std::vector<msg::FightResult> fightResults;        // of each wave
    std::shared_ptr<google::protobuf::Message> result; // the server's reply to the end of the fight

    bool isWon() const { return !isCancel && !fightResults.empty() && fightResults.back().result() == FIGHT_WIN; }
};
/// Before the battle screen goes. Whoever stops it brings the next screen himself, and the battle screen stays until
/// then.
inline constexpr vz::Event<FightExit> FIGHT_BEFORE_REMOVE{"FIGHT_BEFORE_REMOVE"};
inline constexpr vz::Event<FightExit> FIGHT_REMOVE{"FIGHT_REMOVE"};
/// The player is back where the fight began.
inline constexpr vz::Event<FightExit> FIGHT_EXIT{"FIGHT_EXIT"};
inline constexpr vz::Event<FightExit> FIGHT_CANCEL{"FIGHT_CANCEL"};
/// The battle screen that was kept can go. The town comes, unless the mode's own screen follows.
inline constexpr vz::Event<> FIGHT_EXIT_COMPLETE{"FIGHT_EXIT_COMPLETE"};

/// The player wants to fight a stage of the campaign.
inline constexpr vz::Event<int64_t> START_STAGE{"START_STAGE"};
