#include "app/views/pagoda/FloorBoxDetailPanel.h"
#include "app/manager/constants/words.h"
#include "app/views/pagoda/prizes.h"
#include "table/heroes.pb.h"

namespace pagoda {

namespace {

enum Text : int64_t { TEXT_GO_ON = 1626, TEXT_EMPTY = 1635 };

constexpr vz::Color PALE{0xb9c8ff};
constexpr int64_t ONE_TIME = 1;

}

FloorBoxDetailPanel::FloorBoxDetailPanel(ParadiseModel& model, const Prizes& prizes)
    : LayerDialog(text(WORD_PAGODA_BOX), {560, 400}), model_(model), prizes_(prizes)
{
    ignoreMaskClick = true;
}

void FloorBoxDetailPanel::build()
{
    LayerDialog::build();
    content_ = bg->add<Node>({.anchor = {0, 0}}, bg->size);
    refresh();
}

void FloorBoxDetailPanel::updataData(const Prizes& prizes)
{
    prizes_ = prizes;
    refresh();
}

/// What the last opening has brought, and a button that pays for the next one.
void FloorBoxDetailPanel::refresh()
{
    content_->removeChildren();
    content_->add<vz::Sprite>({.at = {280, 282}}, "ui/glow_soft_gold")->size = {340, 170};
    content_->add<vz::Sprite>({.at = {280, 282}, .z = 1}, "ui/item_box_4")->size = {120, 120};
    if (prizes_.empty())
        kit::label(*content_, {.at = {280, 166}}, text(TEXT_EMPTY), style::LABEL.colored(PALE));
    showRow(*content_, {280, 166}, prizes_, 84, 480);
    int64_t price = paradise::priceOfOpening(model_.climb().openings());
    addOpenButton(*content_, {170, 60}, price, [this] { model_.requestBoxOpenInfo(ONE_TIME); }); // pays and opens
    kit::button(
        *content_, {.at = {390, 60}}, text(TEXT_GO_ON), kit::ButtonKind::Yellow, [this] { close(); }, 200);
}

}
