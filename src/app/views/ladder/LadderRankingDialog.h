#pragma once
#include "app/manager/constants/rankings.h"
#include "app/models/ladder/LadderModel.h"
#include "app/views/common/LayerDialog.h"

namespace ladder {

/// Rankings of this season and the last, and the prizes at the end of the season.
class LadderRankingDialog : public LayerDialog
{
public:
    explicit LadderRankingDialog(LadderModel& model);
    void build() override;

private:
    void choose(LadderRanking tab);
    void show(const LadderList& list);
    void showPrizes();
    void addHead(const std::vector<std::pair<float, int64_t>>& titles);
    vz::Ptr<vz::Node> makeRow(const msg::RealtimeLadderPlayer& player);

    LadderModel& model_;
    LadderRanking tab_ = RANKING_LADDER_SEASON;
    vz::Ref<vz::Node> page_;
};

}
