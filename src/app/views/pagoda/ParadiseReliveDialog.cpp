#include "app/views/pagoda/ParadiseReliveDialog.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/models/pagoda/ParadiseModel.h"

namespace pagoda {

using vz::Size;
using vz::Vec2;

namespace {

enum Text : int64_t {
    TEXT_ALL_DOWN = 1537,
    TEXT_SOUP = 1538,
    TEXT_LET_BE = 1539,
    TEXT_FOR_GOLD = 1541,
    TEXT_FOR_DIAMONDS = 1542,
};

}

/// The dialog can outlive the screen and its model.
static std::function<void()> asks(void (ParadiseModel::*request)())
{
    return [request] {
        if (app.paradiseModel)
            (*app.paradiseModel.*request)();
    };
}

ParadiseReliveDialog::ParadiseReliveDialog() : BaseConfirmDialog({.titleTxt = text(WORD_PAGODA_REVIVE)}) {}

void ParadiseReliveDialog::build()
{
    BaseConfirmDialog::build();
    removeAllBtn();
    auto middle = infoWarpBg->center();
    kit::label(*infoWarpBg, {.at = middle + Vec2{0, 30}}, text(TEXT_ALL_DOWN), style::PAPER.sized(22));
    infoWarpBg->add<vz::ColorRect>({.at = middle, .anchor = {.5f, .5f}}, Size{300, 2}, style::INK_LABEL);
    kit::label(*infoWarpBg, {.at = middle - Vec2{0, 30}}, text(TEXT_SOUP), style::PAPER.sized(22));
    // Neither button closes the dialog: the tower's screen does, when the server has replied.
    kit::button(*this, {.at = {size.w / 2 - 120, 50}}, text(TEXT_LET_BE), kit::ButtonKind::Blue,
                asks(&ParadiseModel::giveUpReliveCall), 190);
    auto [money, amount] = app.paradiseModel->getReliveCost();
    auto revive = kit::button(*this, {.at = {size.w / 2 + 120, 50}},
                              text(money == ITEM_GOLD_ENTRY ? TEXT_FOR_GOLD : TEXT_FOR_DIAMONDS),
                              kit::ButtonKind::Yellow, asks(&ParadiseModel::costReliveCall), 200);
    kit::price(*this, {.at = revive->position + Vec2{0, 72}, .z = 3}, displayInfo(money).picture,
               std::to_string(amount), style::PAPER.sized(20), {money, amount});
}

}
