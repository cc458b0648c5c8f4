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

/// The table knows plain, better and best boxes, the bar has five pictures from plain to precious: the boxes take the
/// first, the middle and the last.
static int pictureOf(int64_t icon)
{
    return static_cast<int>(2 * icon - 1);
}

void WishProgressBox::refresh()
{
    auto& model = WishModel::get();
    auto level = model.getWishTreeLevelVo();
    auto row = model.getWishCurrChestVo();
    if (!level || !row)
        return;
    std::vector<Box> boxes;
    for (int i = 0; i < boxCount(*row); i++)
        boxes.push_back({row->exp(i), model.getProgressBoxStatus(i + 1), pictureOf(row->icon(i))});
    show(model.getWishValue(), boxes, fmt::format("{} / {}", model.getWishValue(), level->exp()));
}

}
