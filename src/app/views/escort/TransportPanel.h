#pragma once
#include "app/models/escort/TransportModel.h"
#include "app/views/common/LayerDialog.h"

namespace table {
class TransportGoodsInfo;
}

namespace escort {

/// The four kinds of goods, one of which is ready: the player can draw another, start the transport, or have it
/// delivered at once. A transport that is under way can also be finished at once.
class TransportPanel : public LayerDialog
{
public:
    explicit TransportPanel(std::shared_ptr<TransportModel> model);
    void build() override;

private:
    void refresh();
    void showChoices(int64_t costAtOnce);
    void addFact(float y, const std::string& words, vz::Color color);
    void showGoods(int64_t quality, bool isChosen);
    void showGains(vz::Node& card, const table::TransportGoodsInfo& goods, bool isChosen);
    vz::Button* addActionButton(float x, float width, int64_t words, int64_t cost, void (TransportModel::*ask)());

    std::shared_ptr<TransportModel> model_;
    vz::Node* content_ = nullptr;
};

}
