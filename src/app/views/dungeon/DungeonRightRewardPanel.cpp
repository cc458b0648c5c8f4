#include "app/views/dungeon/DungeonRightRewardPanel.h"
#include "table/towers.pb.h"

namespace dungeon {

namespace {

constexpr int64_t TEXT_OPEN = 990232;

}

void DungeonRightRewardPanel::show()
{
    constexpr vz::Vec2 BOX{STAGE.w / 2, 144};
    showKitchenBackground({.potX = BOX.x, .glowAt = {BOX.x, 128}});
    auto rays = stage->add<vz::Sprite>({.at = {BOX.x, 160}}, "ui/fx_rays");
    rays->size = {480, 480};
    rays->opacity = .7f;
    rays->run(vz::forever(vz::rotateBy(360, 16)));
    stage->add<vz::Sprite>({.at = BOX, .z = 2}, "ui/dungeon_box_shut");
    constexpr std::pair<vz::Vec2, float> SPARKS[] = {
        {{-149, 110}, .8f}, {{143, 90}, 1.1f}, {{91, 132}, .6f}, {{-109, 60}, .5f}};
    for (auto& [at, scale] : SPARKS)
        stage->add<vz::Sprite>({.at = BOX + at, .z = 4, .scale = scale}, "ui/fx_spark")
            ->run(vz::forever(seq(vz::wait(3 + 3 * scale), vz::fadeTo(.5f, scale), vz::fadeTo(1, scale))));
    showLineupHero(0, {162, 26}, 1.66f);
    showLineupHero(1, {618, 26}, 1.5f, /*looksBack=*/true);
    addButton(TEXT_OPEN, [this] { model.reqGetBoxRewards(); });
    showRewards(model.row().award_info());
}

}
