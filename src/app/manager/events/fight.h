#pragma once
#include "app/manager/constants/fights.h"
#include "message/common.pb.h"
#include "vz/Events.h"
#include <any>
#include <memory>
#include <string>
#include <vector>

/// What a mode gives the battle screen, and gets back when the fight is over. Most fights need the first two alone.
struct FightParam
{
    msg::FightArg fight_arg;
    int64_t stage_entry = 0;                   // its row has the background, the music and the story
    std::vector<msg::FightResult> results;     // of a fight that is only shown again
    std::vector<msg::ClientPrizeEntry> prizes; // that a win brings
    std::vector<msg::ClientPrizeEntry> drops;

    std::string model_name; // who opened a sparring or try-out fight: the way back leads there
    std::any param;         // the mode's own
    std::any data;          // what its screen is opened with again

    bool isReplay = false; // seen once more
    bool isShare = false;  // from the chat; nothing leads back

    struct RealTime
    {
        int64_t id = 0;
        std::string addr;
        std::string passwd;
    };
    std::shared_ptr<RealTime> real_time;
};
using FightParamPtr = std::shared_ptr<FightParam>;

struct FightExit
{
    FightParamPtr param;
    int64_t fightType = 0;
    bool isCancel = false;                             // left without a result
    std::vector<msg::FightResult> fightResults;        // of each wave
    std::shared_ptr<google::protobuf::Message> result; // the server's reply to the end of the fight

    bool isWon() const { return !isCancel && !fightResults.empty() && fightResults.back().result() == FIGHT_WIN; }
};
/// Before the battle screen goes. Who stops it brings the next screen himself, and the battle screen stays until then.
inline constexpr vz::Event<FightExit> FIGHT_BEFORE_REMOVE{"FIGHT_BEFORE_REMOVE"};
inline constexpr vz::Event<FightExit> FIGHT_REMOVE{"FIGHT_REMOVE"};
/// The player is back where the fight began.
inline constexpr vz::Event<FightExit> FIGHT_EXIT{"FIGHT_EXIT"};
inline constexpr vz::Event<FightExit> FIGHT_CANCEL{"FIGHT_CANCEL"};
/// The mode's own screen has what it needs: the battle screen that was kept can go.
inline constexpr vz::Event<> FIGHT_EXIT_COMPLETE{"FIGHT_EXIT_COMPLETE"};

/// The player wants to fight a stage of the campaign.
inline constexpr vz::Event<int64_t> START_STAGE{"START_STAGE"};
