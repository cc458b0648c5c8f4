#pragma once
#include "app/models/arena/ArenaModel.h"
#include "app/views/common/kit.h"

namespace arena {

/// The foot of the arena: challenges that are left, and other opponents.
class ChallengeInfosPanel : public vz::Node
{
public:
    explicit ChallengeInfosPanel(ArenaModel& model);
    void build() override;
    void updateUI(const msg::ArenaPlayerStats& stats);

    std::function<void()> onHelp;

private:
    ArenaModel& model_;
    vz::Label* left_ = nullptr;
    vz::Ref<vz::Node> price_;
};

}
