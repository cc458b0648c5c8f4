#pragma once
#include "app/models/astrology/AstrologyModel.h"
#include "app/views/common/kit.h"

namespace astrology {

/// One watcher under his constellation: what a look costs, and what may fall. Its foot is that of the screen.
class AstrologyRender : public vz::Node
{
public:
    AstrologyRender(int64_t index, AstrologyModel& model, std::function<void()> click);
    void build() override;

    /// Golden and lit, or dark.
    void setRenderColor(bool isAwake);
    void getEffectVisible(bool isCurrent) { effectArm_->visible = isCurrent; }
    /// Only the one for sale has them.
    void setBuyTimes(const std::string& times);
    std::function<void()> onBuy;

    static constexpr vz::Vec2 SIGN{76, 373}; // the constellation's middle

private:
    void createDiamondCost();
    void showPrizes();
    void updateDistaceShow();

    const int64_t index_;
    AstrologyModel& model_;
    std::function<void()> click_;
    Node* bg_ = nullptr; // all that darkens
    Node* light_ = nullptr;
    Node* effectArm_ = nullptr;
    vz::Sprite* sign_ = nullptr;
    vz::Label* costNumLabel_ = nullptr;
    vz::Label* buyTimesLabel_ = nullptr;
};

}
