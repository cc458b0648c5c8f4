#include "app/views/dungeon/DungeonRightRewardPanel.h"
#include "table/towers.pb.h"

namespace dungeon {

namespace {

constexpr int64_t TEXT_OPEN = 990232;

}

void DungeonRightRewardPanel::show()
{
    auto rays = stage->add<vz::Sprite>({.at = stage->center(), .scale = .42f}, "ui/fx_rays");
    rays->opacity = .5f;
    rays->run(vz::forever(vz::rotateBy(360, 16)));
    stage->add<vz::Sprite>({.at = stage->center(), .z = 1}, "ui/star_box_ready")->size = {170, 170};
    showRewards(model.row().award_info());
    addButton(TEXT_OPEN, [this] { model.reqGetBoxRewards(); });
}

}
