#pragma once
#include "app/views/battlefield/map.h"

namespace battlefield {

/// The player's active buffs.
class LegendOfEmpireBuffPanel : public vz::Node
{
public:
    explicit LegendOfEmpireBuffPanel(Model& model);

private:
    void showBuff(const msg::BattlefieldGetBuffOp& op);
    void arrange();

    std::map<int64_t, vz::Node*> rows_;
};

}
