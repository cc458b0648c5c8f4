#include "app/views/wish/WishProgressBox.h"
#include "app/manager/texts.h"
#include "app/models/recruit/WishModel.h"
#include "app/views/common/BoxRewardsDialog.h"
#include "app/views/wish/prizes.h"
#include "table/draws.pb.h"

namespace wish {

constexpr int64_t TEXT_CHEST = 1592;

WishProgressBox::WishProgressBox(float width) : Node(vz::Size{width, 72}) {}

void WishProgressBox::refresh()
{
    removeChildren();
    auto& model = WishModel::get();
    auto level = model.getWishTreeLevelVo();
    auto chests = model.getWishCurrChestVo();
    if (!level || !chests)
        return;
    auto bar = kit::bar(*this, {.at = {size.w / 2, 20}}, kit::Bar::Experience, {size.w, 22});
    int count = static_cast<int>(std::min<int64_t>(chests->prize_num(), chests->exp_size()));
    // Each chest has an equal part of the bar, whatever it asks for.
    int64_t growth = model.getWishValue(), from = 0;
    float done = 0;
    for (int i = 0; i < count; i++) {
        auto part = static_cast<float>(growth - from) / static_cast<float>(std::max<int64_t>(1, chests->exp(i) - from));
        done += std::clamp(part, 0.f, 1.f);
        from = chests->exp(i);
    }
    if (count)
        bar->setPercent(100 * done / static_cast<float>(count));
    kit::label(*bar, {.at = bar->center(), .z = 3}, fmt::format("{} / {}", growth, level->exp()),
               style::LABEL.sized(16));
    for (int i = 0; i < count; i++)
        showChest(*chests, i + 1, size.w * static_cast<float>(i + 1) / static_cast<float>(count));
}

void WishProgressBox::showChest(const table::DipperChestInfo& chests, int chest, float x)
{
    auto& model = WishModel::get();
    int at = chest - 1;
    bool isClaimed = model.getProgressBoxStatus(chest), isReached = model.getWishValue() >= chests.exp(at);
    auto box = add<vz::Button>(
        {.at = {x, 40}, .z = 4},
        vz::Button::Options{.picture = fmt::format("ui/item_chest_{}", 2 * chests.icon(at) - 1), .size = {56, 56}});
    kit::label(*box, {.at = {28, -4}, .z = 2}, std::to_string(chests.exp(at)), style::LABEL.sized(15));
    box->gray = isClaimed;
    if (isClaimed)
        box->add<vz::Sprite>({.at = {28, 28}, .z = 2}, "ui/row_check_done")->size = {36, 36};
    else if (isReached)
        kit::dot(*box);
    box->onClick = [chest, isClaimed, isReached, prizes = prizesOf(chests.prize(at))] {
        if (isReached && !isClaimed)
            WishModel::get().getProgressBoxRewardReq(chest);
        else
            vz::make<BoxRewardsDialog>(text(TEXT_CHEST), prizes)->open();
    };
}

}
