#pragma once
#include "app/views/rebirth/RebirthPanel.h"

namespace rebirth {

/// Takes dragon crystals apart.
class DragonCrystalExchangePanel : public RebirthPanel
{
public:
    explicit DragonCrystalExchangePanel(Model model);

private:
    void show() override;
    void pick();
    void ask(const Refund& refund);

    int64_t crystal_ = 0;
};

}
