#include "app/views/wish/WishProgressBox.h"
#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "app/models/recruit/WishModel.h"
#include "app/views/common/BoxRewardsDialog.h"
#include "app/views/wish/prizes.h"
#include "table/recruit.pb.h"

namespace wish {

void WishProgressBox::build()
{
    onClaim = [](int chest) { WishModel::get().getProgressBoxRewardReq(chest); };
    onPreview = [](int chest) {
        if (auto chests = WishModel::get().getWishCurrChestVo())
            vz::make<BoxRewardsDialog>(text(WORD_CHEST_PRIZES), prizesOf(Setting(chests->prize(chest - 1))))->open();
    };
    refresh();
}

void WishProgressBox::refresh()
{
    auto& model = WishModel::get();
    auto level = model.getWishTreeLevelVo();
    auto row = model.getWishCurrChestVo();
    if (!level || !row)
        return;
    std::vector<Box> chests;
    for (int i = 0; i < std::min<int64_t>(row->prize_num(), row->exp_size()); i++)
        chests.push_back({row->exp(i), model.getProgressBoxStatus(i + 1), static_cast<int>(2 * row->icon(i) - 1)});
    show(model.getWishValue(), chests, fmt::format("{} / {}", model.getWishValue(), level->exp()));
}

}
