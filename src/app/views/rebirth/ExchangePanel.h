#pragma once
#include "app/views/rebirth/RebirthPanel.h"

namespace rebirth {

/// Exchanges unneeded soul stones for a currency of the store: some of one kind, or all of several kinds.
class ExchangePanel : public RebirthPanel
{
public:
    explicit ExchangePanel(Model model);

    vz::Button* shopBtn = nullptr;

private:
    void show() override;
    vz::Ptr<Node> makeStone(const RenascenceModel::SoulStone& stone);
    void showSum();

    bool takesSeveral_ = false;
    std::set<int64_t> chosen_;
    vz::Node* sum_ = nullptr;
};

}
