#pragma once
#include "app/manager/screens/heroes.h"
#include "app/views/common/BaseView.h"
#include "app/views/heroes/AbilityBadge.h"
#include "app/views/heroes/HeroAttrDetailPanel.h"

namespace heroes {

/// Shows another player's heroes, read-only.
class PlayerPanel : public BaseView
{
public:
    explicit PlayerPanel(HeroesToSee param) : param_(std::move(param)) {}
    void build() override;

private:
    void turn(int by);
    void showHero();

    HeroesToSee param_;
    size_t index_ = 0;
    Node* window_ = nullptr;
    AbilityBadge* badge_ = nullptr;
    HeroAttrDetailPanel* detail_ = nullptr;
    vz::Ref<Node> facts_;
};

}
