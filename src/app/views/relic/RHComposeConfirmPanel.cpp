/*
 * Asks for a number with a picker and passes it to `compose_` on OK. The item above the picker
 * shows the number chosen so far.
 */
#include "app/views/relic/RHComposeConfirmPanel.h"
#include "app/manager/constants/words.h"
#include "app/views/common/Item.h"
#include "app/views/common/QuantityPicker.h"

namespace relic {

namespace {

constexpr int64_t TEXT_HOW_MANY = 9504432;

}

RHComposeConfirmPanel::RHComposeConfirmPanel(int64_t relic, int64_t most, std::function<void(int64_t)> compose)
    : BaseConfirmDialog({.titleTxt = text(WORD_RELIC_COMPOSE)}), relic_(relic), most_(most),
      compose_(std::move(compose))
{}

void RHComposeConfirmPanel::build()
{
    BaseConfirmDialog::build();
    showOkOnly();
    auto& paper = *infoWarpBg;
    float middle = paper.size.w / 2;
    auto icon = paper.add<Item>({.at = {middle, paper.size.h - 64}}, Item::Data{relic_, 1, TYPE_ARTIFACT}, 84.f);
    kit::label(paper, {.at = {middle, paper.size.h - 128}}, text(TEXT_HOW_MANY), style::PAPER.sized(18));
    picker_ = paper.add<QuantityPicker>({.at = {middle, 44}, .anchor = {.5f, .5f}}, most_, paper.size.w - 60);
    picker_->onChange = [icon](int64_t amount) { icon->setNum(amount); };
    // Must follow the setting of `onChange`: the item was made with the number 1 and learns of
    // this first choice through that callback.
    picker_->choose(most_);
}

void RHComposeConfirmPanel::onOk()
{
    // The number is read from the picker only now, so no copy of it has to be kept up to date.
    compose_(picker_->quantity());
}

}
