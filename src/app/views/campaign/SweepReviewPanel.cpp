#include "app/views/campaign/SweepReviewPanel.h"
#include "app/config/texts.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/models/RoleBase.h"
#include "app/models/campaign/LevelModel.h"
#include "app/views/common/QuantityPicker.h"
#include "app/views/common/purchases.h"

namespace campaign {

namespace {

constexpr int64_t AT_ONCE = 10;

constexpr int64_t TEXT_HOW_OFTEN = 990206;

}

SweepReviewPanel::SweepReviewPanel(const Stage& stage, const LevelViewParam& open)
    : LayerDialog(text(WORD_SWEEP), {520, 330}), stage_(stage), open_(open)
{}

int64_t SweepReviewPanel::maxSweeps(const Stage& stage)
{
    int64_t most = stage.isDaily() ? 1 : AT_ONCE;
    if (auto rest = app.levelModel->restTimes(stage)) // empty: no limit
        most = std::min(most, *rest);
    if (stage.energy > 0)
        most = std::min(most, app.role().getItemNum(ITEM_ENERGY_ENTRY) / stage.energy);
    return most;
}

void SweepReviewPanel::sweep(const Stage& stage, int64_t times, const LevelViewParam& open)
{
    bool hasEnergy = maxSweeps(stage) > 0; // challenges are left, else the button that leads here would be off
    if (!hasEnergy)
        return openSourceOf(ITEM_ENERGY_ENTRY);
    if (open.isWantedFrom(stage.entry))
        app.levelModel->requestSweepReward(stage, times, open.item_entry, open.needCount);
    else
        app.levelModel->requestSweepReward(stage, times);
}

void SweepReviewPanel::build()
{
    LayerDialog::build();
    float middle = bg->size.w / 2;
    auto card = kit::card(*bg, {.at = {middle, 178}}, {bg->size.w - 64, 168});
    kit::label(*card, {.at = {card->size.w / 2, 140}}, stage_.title(), style::PAPER.sized(22))->shrinkTo(400, 14);
    auto times = kit::label(*card, {.at = {card->size.w / 2, 108}}, "", style::PAPER.sized(19));
    auto picker = vz::make<QuantityPicker>(maxSweeps(stage_));
    card->add({.at = {card->size.w / 2, 68}, .anchor = {.5f, .5f}}, picker);
    auto cost = card->add<vz::Node>({.at = {card->size.w / 2, 22}});
    picker->onChange = [this, times, cost](int64_t quantity) {
        times->setText(fmt::format("{}　{}", text(TEXT_HOW_OFTEN), quantity));
        cost->removeChildren();
        if (stage_.energy > 0)
            kit::price(*cost, {}, "ui/res_energy", std::to_string(stage_.energy * quantity), style::PAPER.sized(19),
                       {ITEM_ENERGY_ENTRY, stage_.energy * quantity});
    };
    picker->choose(picker->most());
    kit::button(*bg, {.at = {middle, 54}}, text(WORD_SWEEP), kit::ButtonKind::Yellow, [this, picker] {
        sweep(stage_, picker->quantity(), open_);
        close();
    });
}

}
