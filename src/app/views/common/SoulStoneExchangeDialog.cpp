#include "app/views/common/SoulStoneExchangeDialog.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/models/RoleModel.h"
#include "app/rules/amounts.h"
#include "app/views/common/Item.h"

namespace {

enum Text : int64_t { TEXT_EXCHANGES = 2594 };

/// The universal stone that is exchanged for a hero's stones. SSR and UR heroes have functions and stones of their own.
int64_t universalStone(int64_t function)
{
    if (function == FUNCTION_SSR_STONE)
        return SSR_SOUL_STONE_ENTRY;
    if (function == FUNCTION_UR_STONE)
        return UR_SOUL_STONE_ENTRY;
    return OMNIPOTENT_SOUL_STONE_ENTRY;
}

}

bool SoulStoneExchangeDialog::isPossible(int64_t function)
{
    return app.roleModel->getItemNum(universalStone(function)) > 0;
}

SoulStoneExchangeDialog::SoulStoneExchangeDialog(int64_t stone, int64_t cost, int64_t function)
    : BaseConfirmDialog({}), stone_(stone), cost_(cost), universal_(universalStone(function))
{}

void SoulStoneExchangeDialog::build()
{
    BaseConfirmDialog::build();
    showOkOnly();
    auto& paper = *infoWarpBg;
    float middle = paper.size.w / 2, y = paper.size.h - 78;
    auto addStones = [&](float x, int64_t item) { // returns the label for their number
        paper.add<Item>({.at = {x, y}}, Item::Data{.entry = item}, 88.f);
        return kit::label(paper, {.at = {x, y - 62}}, "", style::PAPER.sized(19));
    };
    remaining_ = addStones(middle - 140, universal_);
    owned_ = addStones(middle + 140, stone_);
    paper.add<vz::Sprite>({.at = {middle, y + 8}, .scale = .8f}, "ui/arrow");
    amount_ = kit::label(paper, {.at = {middle, y - 36}}, "", style::PAPER.sized(20).colored(style::COST));
    picker_ =
        paper.add<QuantityPicker>({.at = {middle, 46}}, std::min(app.roleModel->getItemNum(universal_), MAX_AT_ONCE));
    picker_->onChange = [this](int64_t quantity) { show(quantity); };
    okBtn->setEnabled(picker_->most() > 0);
    show(picker_->quantity());
}

/// Shows how many stones of both kinds the player would have after exchanging so many.
void SoulStoneExchangeDialog::show(int64_t quantity)
{
    remaining_->setText(std::to_string(app.roleModel->getItemNum(universal_) - quantity));
    amount_->setText(fmt::format("{} {}", text(TEXT_EXCHANGES), quantity));
    auto owned = std::to_string(app.roleModel->getItemNum(stone_) + quantity);
    owned_->setText(cost_ ? fmt::format("{}/{}", owned, cost_) : owned); // "12/30": the hero needs 30
    owned_->setColor(style::GAIN);
}

void SoulStoneExchangeDialog::onOk()
{
    app.roleModel->soulStoneConvertReq(universal_, stone_, picker_->quantity());
}
