#pragma once
#include "app/models/arena/ArenaModel.h"
#include "app/views/common/kit.h"

namespace arena {

/// The arena's lower bar: challenges left, and a button for other opponents.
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
