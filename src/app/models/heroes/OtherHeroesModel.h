#pragma once
#include "app/models/ModelBase.h"

namespace msg {
class QueryLineupInfoRes;
}

/// Fetches the heroes of another player's line-up and opens the screen that shows them.
class OtherHeroesModel : public ModelBase
{
public:
    OtherHeroesModel();
    void requestPlayerDetailInfo(int64_t owner, int64_t district, int64_t hero, int64_t lineup = 0);

private:
    void onQueryLineupInfoRes(const msg::QueryLineupInfoRes& reply);

    int64_t hero_ = 0; // the hero to show first
};
