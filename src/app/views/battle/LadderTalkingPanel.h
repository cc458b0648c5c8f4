#pragma once
#include "app/views/common/kit.h"

namespace battle {

/// An emote of one of the players.
struct LadderTalk
{
    int emoji = 1;
    bool isOwn = true; // from this player, on the left
};
inline constexpr vz::Event<LadderTalk> LADDER_TALKING_TIPS_EVENT{"LADDER_TALKING_TIPS_EVENT"};
inline constexpr vz::Event<> LADDER_TALKING_TIPS_CLOSE_EVENT{"LADDER_TALKING_TIPS_CLOSE_EVENT"};

/// A button that opens the emotes for the opponent.
class LadderTalkingPanel : public vz::Node
{
public:
    void build() override;

private:
    vz::Node* emojis_ = nullptr;
};

/// Shows an emote for a moment.
class LadderTips : public vz::Node
{
public:
    explicit LadderTips(LadderTalk talk);
    void build() override;

private:
    LadderTalk talk_;
};

}
