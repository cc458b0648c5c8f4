#pragma once
#include "app/models/heroes/HeroModel.h"
#include "app/views/common/Item.h"
#include "app/views/common/kit.h"

namespace heroes {

/// One way in which a hero grows: a card with what there is to know, and below it what it takes.
class GrowthPanel : public vz::Node
{
public:
    static constexpr vz::Size SIZE{558, 470}, CARD{558, 256};

    explicit GrowthPanel(HeroModel& hero) : Node(SIZE), hero_(hero) {}
    void build() override;

protected:
    /// Everything anew, after the hero or what the player owns has changed.
    virtual void show() = 0;

    /// "生命 12840 +320" in one of the card's six places.
    void showValue(int place, const std::string& name, const std::string& value, const std::string& gain = "");
    void showTitle(const std::string& words);
    /// What a step costs, each with what the player owns; a tap leads to more of it. True when there is enough.
    bool showCosts(const std::vector<std::pair<int64_t, int64_t>>& costs, float y = 190);
    vz::Button* showAction(const std::string& title, bool isPossible, std::function<void()> act, float x = SIZE.w / 2,
                           kit::ButtonKind kind = kit::ButtonKind::Yellow);

    HeroModel& hero_;
    vz::NinePatch* card = nullptr;

private:
    void refresh();
};

}
