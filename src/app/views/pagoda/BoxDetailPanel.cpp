/*
 * Shows the offers of the pagoda's boxes side by side, with the award, the price and a button to
 * buy. The model owns the offers: a purchase is sent to it as a request, and its events make the
 * panel throw away the cards and draw them again. A card therefore never has to be changed after
 * it is drawn.
 */
#include "app/views/pagoda/BoxDetailPanel.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/views/common/Item.h"
#include "app/views/common/purchases.h"
#include "table/heroes.pb.h"
#include "table/towers.pb.h"

namespace pagoda {

using vz::Size;

BoxDetailPanel::BoxDetailPanel(ParadiseModel& model) : LayerDialog(text(WORD_PAGODA_TOP_BOX), {880, 430}), model_(model)
{}

void BoxDetailPanel::build()
{
    LayerDialog::build();
    // The cards get a node of their own, so refresh() can clear them without removing the dialog's
    // frame.
    content_ = bg->add<Node>({.anchor = {0, 0}}, bg->size);
    listen(model_.events, ParadiseModel::UPDATE_AFTER_BUY_SUPER_BOX_EVENT, &BoxDetailPanel::refresh);
    listen(model_.events, ParadiseModel::PARADISE_CHANGED, &BoxDetailPanel::refresh);
    refresh();
}

void BoxDetailPanel::refresh()
{
    content_->removeChildren();
    auto& boxes = model_.getMainData().boxes();
    // Centres the row on x 440. The cards are 204 apart, so each one beyond the first moves the
    // start left by 102: three boxes stand at 236, 440 and 644.
    float x = 440 - 102 * static_cast<float>(boxes.size() - 1);
    for (auto& box : boxes) {
        showBox(box, x);
        x += 204;
    }
}

void BoxDetailPanel::showBox(const msg::PagodaSuperBox& box, float x)
{
    constexpr Size CARD{192, 316};
    auto card = content_->add<Node>({.at = {x, 206}, .anchor = {.5f, .5f}}, CARD);
    kit::row(*card, {.at = card->center()}, CARD, box.is_buy() ? kit::Row::Done : kit::Row::Plain);
    auto item = card->add({.at = {CARD.w / 2, 230}, .anchor = {.5f, .5f}}, itemOf(box.award(), 96));
    kit::label(*card, {.at = {CARD.w / 2, 158}}, nameAndLevel(box.award().refer(), box.award().category()),
               style::PAPER.sized(19))
        ->shrinkTo(CARD.w - 20);
    if (box.full_price() > box.price()) {
        auto fullPrice = kit::label(*card, {.at = {CARD.w / 2, 122}}, std::to_string(box.full_price()),
                                    style::PAPER.sized(18).colored(style::INK_LABEL));
        // Struck through.
        card->add<vz::ColorRect>({.at = fullPrice->position, .anchor = {.5f, .5f}, .z = 1},
                                 Size{fullPrice->size.w + 8, 2}, style::COST);
    }
    // A bought box ends here, with a mark on its item and neither price nor button.
    if (box.is_buy()) {
        item->showDone();
        return;
    }
    kit::price(*card, {.at = {CARD.w / 2, 94}}, "ui/res_diamond", std::to_string(box.price()), style::PAPER.sized(22),
               {ITEM_DIAMOND_ENTRY, box.price()});
    // The id and the price are copied, because the box itself is part of model data that can
    // change while the button is on screen.
    kit::button(
        *card, {.at = {CARD.w / 2, 42}}, text(WORD_BUY), kit::ButtonKind::SmallYellow,
        [this, id = box.id(), price = box.price()] {
            if (diamondEnoughJudge(price))
                model_.buySuperBox(id);
        },
        150);
}

}
