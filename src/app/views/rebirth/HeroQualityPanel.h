#pragma once
#include "app/views/rebirth/RebirthPanel.h"

namespace rebirth {

/// Raises a hero's quality.
class HeroQualityPanel : public RebirthPanel
{
public:
    explicit HeroQualityPanel(Model model);
    void choose(HeroModel& hero) override;
    void reload() override;

private:
    void show() override;
    void pick();
    void ask(const std::shared_ptr<HeroModel>& better);
    void showAttributeGains();
    void celebrate();

    int64_t hero_ = 0;
    bool knowsGains_ = false;
};

}
