#pragma once
#include "app/manager/ReturnTarget.h"
#include "app/manager/constants/fights.h"
#include "app/rules/displayInfo.h"
#include "message/common.pb.h"
#include "vz/Events.h"
#include <any>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

/// Everything that a game mode passes to the battle screen, and gets back after the fight. Most fights only need the
/// first two fields.
struct FightParam
{
    msg::FightArg fight_arg;
    int64_t stage_entry = 0;               // a row of `stage_info`, with background, music and story
    std::vector<msg::FightResult> results; // for replays
    Prizes prizes;                         // for a win
    Prizes drops;

    ReturnTarget back; // instead of that of the fight's type
    std::any param;    // for the mode's own use
    /// The request that reports the end of the fight, with the fields that only the mode knows. The results are added
    /// later.
    std::shared_ptr<const google::protobuf::Message> request;
    std::string title; // the title when it is shared; by default the defenders' name

    std::string resultExtraData;   // JSON: the mode's own part of the result panel, in replays, too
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

    bool isReplay = false; // the fight is only shown again
    bool isShare = false;  // opened from the chat, without a screen to return to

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

/// A fighter in the result panel.
struct FightUnit
{
    int64_t place = 0;
    int64_t refer = 0;      // hero or monster: its id in the statistics
    int64_t hero_entry = 0; // whose portrait is shown
    std::string name;
    int64_t quality = 1, level = 0, grade = 0, star = 0;
};

/// The `param` of a championship fight: the player's level and points before.
struct ChampionshipFightParam
{
    int64_t old_level = 1, old_score = 0;
};

/// The outcome of a fight, as the result panel shows it.
struct FightEnd
{
    FightParamPtr param;
    int64_t fightType = 0;
    std::vector<msg::FightResult> fightResults; // of each wave; the last one decides
    std::shared_ptr<google::protobuf::Message> serverResult;
    Prizes prizes;
    bool isReporter = false; // a recorded fight was shown again

    std::string names[2]; // of the teams: attacker, defender
    std::vector<FightUnit> teams[2];

    /// The experience that the player and the heroes gained. Empty when the heroes aren't the player's.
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

    /// The teams in a fight of several players, filled in by the mode's screen. See teamfight.h.
    struct Team;
    std::shared_ptr<Team> team;

    std::function<void()> leave; // closes the battle screen

    bool isWin() const { return fightResults.back().result() == FIGHT_WIN; }
    int64_t star() const { return fightResults.back().star(); }
};
inline constexpr vz::Event<FightEnd> FIGHT_END{"FIGHT_END"};

struct FightExit
{
    FightParamPtr param;
    int64_t fightType = 0;
    bool isCancel = false;                             // the player left before the end
    std::vector<msg::FightResult> fightResults;        // of each wave
    std::shared_ptr<google::protobuf::Message> result; // the server's reply to the end of the fight

    bool isWon() const { return !isCancel && !fightResults.empty() && fightResults.back().result() == FIGHT_WIN; }
};
/// Comes before the battle screen closes. A listener that stops this event opens the next screen itself, and the battle
/// screen stays until then.
inline constexpr vz::Event<FightExit> FIGHT_BEFORE_REMOVE{"FIGHT_BEFORE_REMOVE"};
inline constexpr vz::Event<FightExit> FIGHT_REMOVE{"FIGHT_REMOVE"};
/// The screen from which the fight began is open again.
inline constexpr vz::Event<FightExit> FIGHT_EXIT{"FIGHT_EXIT"};
inline constexpr vz::Event<FightExit> FIGHT_CANCEL{"FIGHT_CANCEL"};
/// A battle screen that was kept open can close. The town opens, unless the mode opens a screen of its own.
inline constexpr vz::Event<> FIGHT_EXIT_COMPLETE{"FIGHT_EXIT_COMPLETE"};

/// The player wants to fight a stage of the campaign.
inline constexpr vz::Event<int64_t> START_STAGE{"START_STAGE"};
