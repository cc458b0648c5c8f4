#pragma once
#include "app/views/common/kit.h"

namespace battle {

/// A face that one of the players makes.
struct LadderTalk
{
    int index = 1;
    int side = 1; // 1 the player himself, at the left
};
inline constexpr vz::Event<LadderTalk> LADDER_TALKING_TIPS_EVENT{"LADDER_TALKING_TIPS_EVENT"};
inline constexpr vz::Event<> LADDER_TALKING_TIPS_CLOSE_EVENT{"LADDER_TALKING_TIPS_CLOSE_EVENT"};

/// Faces for the other player, behind a button.
class LadderTalkingPanel : public vz::Node
{
public:
    void build() override;

private:
    vz::Node* faces_ = nullptr;
};

/// The face that was made, for a moment.
class LadderTips : public vz::Node
{
public:
    explicit LadderTips(LadderTalk talk);
    void build() override;

private:
    LadderTalk talk_;
};

}
