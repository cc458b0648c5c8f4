#pragma once
#include "app/manager/events/fight.h"
#include "message/crossteam.pb.h"

/// The additional result of a fight of several players.
struct FightEnd::Team
{
    struct Member
    {
        msg::GeneralTeamMemberInfo info;
        std::vector<msg::ClientPrizeEntry> awards;
        bool isDouble = false;
    };
    std::vector<Member> members;                    // of a team stage, from top to bottom
    std::optional<msg::GeneralTeamMemberInfo> best; // of five against five
    struct Gain
    {
        int64_t base = 0, add = 0, odds = 0; // the odds in percent
    };
    std::optional<std::pair<Gain, Gain>> gains; // coins and points
    bool isDouble = false;                      // the points
    std::function<void()> report;
    std::function<void()> replay;
};
