#include "app/views/wish/WishProgressBox.h"
#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "app/models/wish/WishModel.h"
#include "app/rules/wish.h"
#include "app/views/common/BoxRewardsDialog.h"
#include "app/views/wish/prizes.h"
#include "table/recruit.pb.h"

namespace wish {

void WishProgressBox::build()
{
    onClaim = [](int box) { WishModel::get().getProgressBoxRewardReq(box); };
    onPreview = [](int box) {
        if (auto boxes = WishModel::get().getWishCurrChestVo())
            vz::make<BoxRewardsDialog>(text(WORD_BOX_PRIZES), prizesOf(Setting(boxes->prize(box - 1))))->open();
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
    std::vector<Box> boxes;
    for (int i = 0; i < boxCount(*row); i++) {
        auto picture = static_cast<int>(2 * row->icon(i) - 1); // icons 1 to 3 stand for every second picture
        boxes.push_back({row->exp(i), model.getProgressBoxStatus(i + 1), picture});
    }
    show(model.getWishValue(), boxes, fmt::format("{} / {}", model.getWishValue(), level->exp()));
}

}
