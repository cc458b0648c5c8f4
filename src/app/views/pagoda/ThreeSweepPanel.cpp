#include "app/views/pagoda/ThreeSweepPanel.h"
#include "app/manager/constants/words.h"
#include "app/views/pagoda/BuySpellPanel.h"
#include "app/views/pagoda/prizes.h"
#include "table/heroes.pb.h"

namespace pagoda {

using vz::Size;

namespace {

enum Text : int64_t {
    TEXT_SKIP_TO = 1627,
    TEXT_START = 1628,
    TEXT_BOXES_FOUND = 1629,
    TEXT_TO_BUFFS = 1630,
    TEXT_OFFERS_LEFT = 1631,
    TEXT_NEXT = 1632,
    TEXT_BY_ITSELF = 1633,
    TEXT_NOTHING = 1635,
};

constexpr vz::Color PALE{0xb9c8ff}, GOLD{0xffe98a};

}

ThreeSweepPanel::ThreeSweepPanel(ParadiseModel& model) : LayerDialog(text(WORD_FAST_CLIMB), {740, 500}), model_(model)
{}

void ThreeSweepPanel::build()
{
    LayerDialog::build();
    content_ = bg->add<Node>({.anchor = {0, 0}}, bg->size);
    listen(model_.events, ParadiseModel::GET_SWEEP_VIEW_INFO_EVENT, &ThreeSweepPanel::onClimbChanged);
    refresh();
}

void ThreeSweepPanel::onClimbChanged(const Prizes& prizes)
{
    prizes_ = prizes;
    if (!model_.isSweeping())
        return close();
    // The panel first shows the prizes of the skipped fights, until the player opens the boxes with a button. Without
    // such prizes the boxes are opened at once.
    bool areBoxesShut = model_.status() == paradise::BOXES && model_.climb().openings() == 0;
    if (areBoxesShut && prizes.empty())
        model_.requestMultBoxOpenInfo(model_.climb().boxes());
    refresh();
}

void ThreeSweepPanel::refresh()
{
    content_->removeChildren();
    switch (model_.status()) {
    case paradise::BOXES:
        return showBoxes();
    case paradise::BUFFS:
        return showBuffs();
    default:
        return showStart();
    }
}

void ThreeSweepPanel::showPrizes()
{
    kit::field(*content_, {.at = {370, 236}}, {660, 130}, .8f);
    if (prizes_.empty() && model_.climb().openings() > 0)
        kit::label(*content_, {.at = {370, 236}}, text(TEXT_NOTHING), style::LABEL.colored(PALE));
    showRow(*content_, {370, 236}, prizes_, 88, 620);
}

/// Offers to skip the fights up to a floor, and says which.
void ThreeSweepPanel::showStart()
{
    int64_t lastSkipped = model_.climb().can_clean_floor();
    kit::label(*content_, {.at = {370, 290}}, text(TEXT_SKIP_TO, {lastSkipped}), style::LABEL.sized(22).wrapped(620));
    kit::button(*content_, {.at = {370, 70}}, text(TEXT_START), kit::ButtonKind::Yellow,
                [this] { model_.requestCleanInfo(); }); // skips them
}

/// The price of opening so many boxes. It rises each time that all have been opened.
static int64_t priceOfNext(int64_t times, const msg::PagodaClimb& climb)
{
    int64_t price = 0;
    for (int64_t n = 0; n < times; n++)
        price += paradise::priceOfOpening(climb.openings() + n, climb.boxes());
    return price;
}

/// The boxes of the skipped floors, with a button that opens all. Opened boxes can be opened again and again.
void ThreeSweepPanel::showBoxes()
{
    auto& climb = model_.climb();
    int64_t boxes = climb.boxes();
    int64_t shut = boxes - climb.openings(); // below 0 when boxes have been opened again
    int64_t times = shut > 0 ? shut : boxes;
    content_->add<vz::Sprite>({.at = {370, 366}}, "ui/item_box_4")->size = {100, 100};
    kit::label(*content_, {.at = {370, 322}, .z = 1}, text(TEXT_BOXES_FOUND, {boxes}),
               style::LABEL.sized(20).colored(GOLD));
    showPrizes();
    addOpenButton(*content_, {240, 70}, priceOfNext(times, climb),
                  [this, times] { model_.requestMultBoxOpenInfo(times); });
    kit::button(
        *content_, {.at = {500, 70}}, text(TEXT_TO_BUFFS), kit::ButtonKind::Yellow,
        [this] { model_.requestBuffInfo(); }, 230);
}

void ThreeSweepPanel::showBuffs()
{
    kit::label(*content_, {.at = {370, 428}}, text(TEXT_OFFERS_LEFT, {model_.climb().offers()}),
               style::LABEL.sized(19).colored(PALE));
    content_->add<BuffCards>({.at = {370, 268}, .anchor = {.5f, .5f}}, Size{660, 270}, model_);
    kit::button(
        *content_, {.at = {240, 70}}, text(TEXT_BY_ITSELF), kit::ButtonKind::Blue,
        [this] { model_.requestAutoBuyBuffInfo(); }, 230);
    kit::button(
        *content_, {.at = {500, 70}}, text(TEXT_NEXT), kit::ButtonKind::Yellow,
        [this] { model_.requestNextBuffInfo(); }, 230);
}

}
