#pragma once
#include "app/models/astrology/AstrologyModel.h"
#include "app/views/common/kit.h"

namespace astrology {

/// A master under a constellation, with the price and the possible prizes of a reading. Its lower edge is the screen's.
class AstrologyRender : public vz::Node
{
public:
    AstrologyRender(int64_t index, AstrologyModel& model, std::function<void()> click);
    void build() override;

    /// Shows the master as active (lit) or inactive (dark).
    void setRenderColor(bool isAwake);
    /// Shows or hides the ring of the current master.
    void getEffectVisible(bool isCurrent) { currentRing_->visible = isCurrent; }
    /// Only for the master that can be bought.
    void setBuyTimes(const std::string& times);
    std::function<void()> onBuy;

    static constexpr vz::Vec2 SIGN{76, 373}; // the constellation's centre

private:
    void showMaster(int quality);
    void showPrice();
    void createDiamondCost();
    void showPrizes();
    void updateDistaceShow();

    const int64_t index_;
    AstrologyModel& model_;
    std::function<void()> click_;
    Node* bg_ = nullptr; // parent of everything that is dark while inactive
    Node* light_ = nullptr;
    Node* currentRing_ = nullptr;
    vz::Sprite* sign_ = nullptr;
    vz::Label* costNumLabel_ = nullptr;
    vz::Label* buyTimesLabel_ = nullptr;
};

}
