#include "app/views/recruit/ScoreBarNode.h"

namespace recruit {

void ScoreBarNode::show(int64_t points, const std::vector<Chest>& chests, const std::string& words)
{
    removeChildren();
    auto bar = kit::bar(*this, {.at = {size.w / 2, 20}}, kit::Bar::Experience, {size.w, 22});
    auto count = static_cast<float>(chests.size());
    float free = size.w / std::max(1.f, count) - 28; // before the first chest
    kit::label(*bar, {.at = {free / 2, 11}, .z = 3}, words, style::LABEL.sized(16))->shrinkTo(free - 12, 10);
    int64_t from = 0;
    float done = 0;
    int number = 0;
    for (auto& chest : chests) {
        auto step = static_cast<float>(std::max<int64_t>(1, chest.points - from));
        done += std::clamp(static_cast<float>(points - from) / step, 0.f, 1.f);
        from = chest.points;
        number++;
        showChest(chest, number, size.w * static_cast<float>(number) / count, points >= chest.points);
    }
    bar->setPercent(chests.empty() ? 0 : 100 * done / count);
}

void ScoreBarNode::showChest(const Chest& chest, int number, float x, bool isReached)
{
    auto box = add<vz::Button>({.at = {x, 40}, .z = 4}, vz::Button::Options{
                                                            .picture = fmt::format("ui/item_chest_{}", chest.picture),
                                                            .size = {56, 56},
                                                        });
    kit::label(*box, {.at = {28, -4}, .z = 2}, std::to_string(chest.points), style::LABEL.sized(15));
    bool canClaim = isReached && !chest.isClaimed;
    box->gray = chest.isClaimed;
    if (chest.isClaimed)
        box->add<vz::Sprite>({.at = {28, 28}, .z = 2}, "ui/row_check_done")->size = {36, 36};
    else if (canClaim)
        kit::dot(*box);
    box->onClick = [this, number, canClaim] {
        if (auto& call = canClaim ? onClaim : onLook)
            call(number);
    };
}

}
