#pragma once
#include "app/models/halvane/HalvaneModel.h"
#include "app/views/rankings/RankingDialog.h"

namespace halvane {

/// This week's ranking by points, and its prizes.
class HalvaneRankView : public rankings::RankingDialog
{
public:
    explicit HalvaneRankView(std::shared_ptr<HalvaneModel> model);
    void build() override;

private:
    std::shared_ptr<HalvaneModel> model_;
};

}
