#pragma once
#include "app/views/rebirth/RebirthPanel.h"

namespace rebirth {

/// Resets a hero and returns what the upgrades have cost.
class RebornPanel : public RebirthPanel
{
public:
    explicit RebornPanel(Model model);
    void choose(HeroModel& hero) override;
    void reload() override;

private:
    void show() override;
    void pick();
    Prizes shownPrizes() const;
    void ask(const Prizes& shown);
    void celebrate(const HeroReborn& reborn);

    int64_t hero_ = 0;
    std::optional<Prizes> prizes_; // what the hero would bring; empty until the server has answered
    bool keepsQuality_ = false;
    std::shared_ptr<HeroModel> before_;
};

}
