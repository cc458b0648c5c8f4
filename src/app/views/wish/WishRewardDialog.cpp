#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/words.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/wish/prizes.h"
#include "table/recruit.pb.h"
#include "vz/GridView.h"
#include "vz/Screens.h"

namespace wish {

constexpr int64_t TEXT_LEVEL = 990057;
constexpr vz::Size ROW{520, 118};

/// A level of the tree with its prizes. The present level is highlighted.
static vz::Ptr<vz::Node> levelRow(const table::DipperPrizePoolInfo& pool)
{
    auto cell = vz::make<vz::Node>(ROW);
    auto level = WishModel::get().getWishTreeLevelVo();
    kit::row(*cell, {.at = cell->center()}, ROW,
             level && level->level() == pool.level() ? kit::Row::Gold : kit::Row::Plain);
    kit::label(*cell, {.at = {70, ROW.h / 2}}, text(TEXT_LEVEL, {pool.level()}), style::PAPER.sized(24));
    float x = 190;
    for (auto& prize : WishModel::parseJsonPrizes(pool.prizes())) {
        cell->add({.at = {x, ROW.h / 2 + 2}}, prizeCell(prize, 76));
        x += 118;
    }
    return cell;
}

/// The possible prizes at each level of the tree.
class WishRewardDialog : public BaseConfirmDialog
{
public:
    WishRewardDialog() : BaseConfirmDialog({.titleTxt = text(WORD_WISH_PRIZES), .size = {620, 520}}) {}
    void build() override;
};

static const vz::RegisterScreen<WishRewardDialog> registration{vz::Screen<>{"wish.WishRewardDialog"}};

void WishRewardDialog::build()
{
    using Pool = const table::DipperPrizePoolInfo*;
    BaseConfirmDialog::build();
    removeAllBtn();
    setInfoBgSize(); // the list also takes the place of the buttons
    auto& player = WishModel::get().player();
    std::vector<Pool> pools;
    // Two sets of prizes take turns by month. Until the server has told which one it is, both are shown.
    for (auto& row : app.configUtils->getDipperPrizePoolInfos())
        if (!player || row.month() == player->dipper_month())
            pools.push_back(&row);
    auto list = add<vz::GridView<Pool>>({.at = {(size.w - ROW.w) / 2, 40}, .anchor = {0, 0}, .z = 3},
                                        vz::GridOptions{.view = {ROW.w, size.h - 110}, .cell = ROW, .gap = {0, 6}},
                                        [](const Pool& pool, int) { return levelRow(*pool); });
    list->fill(pools);
}

}
