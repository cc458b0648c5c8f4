#include "app/views/dungeon/DungeonRightRewardPanel.h"
#include "table/towers.pb.h"

namespace dungeon {

namespace {

constexpr int64_t TEXT_OPEN = 990232;

}

void DungeonRightRewardPanel::show()
{
    constexpr vz::Vec2 CHEST{STAGE.w / 2, 144};
    showKitchen(CHEST.x, {CHEST.x, 128});
    auto rays = stage->add<vz::Sprite>({.at = {CHEST.x, 160}}, "ui/fx_rays");
    rays->size = {480, 480};
    rays->opacity = .7f;
    rays->run(vz::forever(vz::rotateBy(360, 16)));
    stage->add<vz::Sprite>({.at = CHEST, .z = 2}, "ui/dungeon_chest_shut");
    showCompanion(0, {162, 26}, 1.66f);
    showCompanion(1, {634, 26}, 1.66f, true);
    addButton(TEXT_OPEN, [this] { model.reqGetBoxRewards(); });
    showRewards(model.row().award_info());
}

}
