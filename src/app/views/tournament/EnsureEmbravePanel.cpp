/*
 * Lets the player buy several cheers in one go. Each change of the picker runs showPrice(), which
 * works out gain, price and red packets from the model's current morale. The button checks the
 * diamonds, sends the request and closes without waiting for the answer.
 */
#include "app/views/tournament/EnsureEmbravePanel.h"
#include "app/config/texts.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/manager/toast.h"
#include "app/views/common/purchases.h"
#include "table/heroes.pb.h"

namespace tournament {

namespace {

enum Text : int64_t { TEXT_CHEER_GAIN = 9506090, TEXT_MORALE_IS_FULL };

}

// isFinal_ has to read the member model_, since the parameter has been moved from by then.
EnsureEmbravePanel::EnsureEmbravePanel(Model model)
    : LayerDialog(text(WORD_MATCH_CHEER), {560, 380}), model_(std::move(model)), isFinal_(model_->isFinal())
{}

void EnsureEmbravePanel::build()
{
    LayerDialog::build();
    auto rule = cheeringOf(isFinal_);
    auto card = kit::card(*bg, {.at = {280, 222}}, {500, 196});
    gain_ = kit::label(*card, {.at = {250, 138}}, "", style::PAPER.sized(18).wrapped(470).aligned(vz::Align::Center));
    // Integer division drops a cheer that would only partly fit: with 50 morale missing and 20 per
    // cheer, the limit is 2.
    picker_ = card->add<QuantityPicker>({.at = {250, 50}, .anchor = {.5f, .5f}},
                                        (rule.maxMorale - model_->morale()) / rule.moralePerCheer);
    picker_->onChange = [this](int64_t) { showPrice(); };
    kit::button(*bg, {.at = {280, 62}}, text(WORD_MATCH_CHEER), kit::ButtonKind::Yellow, [this] {
        int64_t times = picker_->quantity();
        if (times < 1)
            return toast(TEXT_MORALE_IS_FULL);
        // Priced anew, so that the check goes by the morale at the moment of the tap.
        if (!diamondEnoughJudge(cheeringOf(isFinal_).price(model_->morale(), times)))
            return;
        model_->requestEmbrave(times);
        close();
    });
    showPrice();
}

void EnsureEmbravePanel::showPrice()
{
    auto rule = cheeringOf(isFinal_);
    int64_t times = picker_->quantity(), gain = times * rule.moralePerCheer;
    int64_t price = rule.price(model_->morale(), times);
    int64_t redPackets = times * rule.redPackets; // which cheers throw to other players
    gain_->setText(text(TEXT_CHEER_GAIN, {gain, moraleBonus(model_->morale() + gain), redPackets}));
    // Empty on the first call; later the old price has to go, or both would overlap.
    if (price_)
        price_->remove();
    price_ = kit::price(*bg, {.at = {280, 112}, .z = 2}, "ui/res_diamond", std::to_string(price),
                        style::LABEL.sized(20), kit::Cost{ITEM_DIAMOND_ENTRY, price}); // red while he has too little
}

}
