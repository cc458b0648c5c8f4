#pragma once
#include "app/models/ModelBase.h"

namespace msg {
class QueryHeroInfoRes;
class QueryLineupInfoRes;
}

/// Fetches heroes of another player and opens the screen that shows them.
class OtherHeroesModel : public ModelBase
{
public:
    OtherHeroesModel();
    /// All heroes of a line-up, beginning with `hero`.
    void requestPlayerDetailInfo(int64_t owner, int64_t district, int64_t hero, int64_t lineup = 0);
    /// A single hero, in the handbook.
    void requestHeroInfo(int64_t owner, int64_t district, int64_t hero);

private:
    void onQueryLineupInfoRes(const msg::QueryLineupInfoRes& reply);
    void onQueryHeroInfoRes(const msg::QueryHeroInfoRes& reply);

    int64_t hero_ = 0; // the hero to show first
};
