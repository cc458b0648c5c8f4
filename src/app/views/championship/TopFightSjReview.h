/*
 * Dialog that keeps its own copy of a season's review and shares the model, which it asks for
 * level icons and names.
 */
#pragma once
#include "app/models/championship/TopFightModel.h"
#include "app/views/common/LayerDialog.h"

namespace championship {

/// The result of the last season.
class TopFightSjReview : public LayerDialog
{
public:
    TopFightSjReview(std::shared_ptr<TopFightModel> model, msg::ChampionshipReview review);
    void build() override;

private:
    std::shared_ptr<TopFightModel> model_;
    msg::ChampionshipReview review_;
};

}
