#pragma once
#include "app/views/rebirth/RebirthPanel.h"

namespace rebirth {

class DragonCrystalExchangePanel : public RebirthPanel
{
public:
    explicit DragonCrystalExchangePanel(Model model);

private:
    void show() override;
    void pick();

    int64_t crystal_ = 0;
};

}
