#pragma once
#include "app/views/spirit/SpiritPanel.h"

namespace spirit {

/// The spare spirits, to choose one for the hero.
class SpiritSelectPanel : public SpiritPanel
{
public:
    explicit SpiritSelectPanel(SpiritModel& model);
    void updateUI() override;

private:
    vz::Ptr<vz::Node> cellOf(const SpiritModel::Sprite& spirit);

    int64_t chosen_ = 0;
    vz::GridView<SpiritModel::Sprite>* list_ = nullptr;
};

}
