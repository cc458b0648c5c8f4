/*
 * Offers the buffs of the current climb for stars, both as a row of cards and as a dialog around
 * that row. The cards listen to the model and are rebuilt whenever it reports a change, so a
 * purchase is just a request and its result comes back through that event. The dialog adds a
 * button to go on and can tell whether a buff was bought.
 */
#include "app/views/pagoda/BuySpellPanel.h"
#include "app/manager/constants/words.h"
#include "app/manager/toast.h"
#include "app/views/dungeon/BuffTipsDialog.h"
#include "table/heroes.pb.h"
#include "table/towers.pb.h"

namespace pagoda {

using vz::Size;

namespace {

enum Text : int64_t { TEXT_STARS = 1624, TEXT_GO_ON = 1626, TEXT_TOO_FEW_STARS = 1634 };

constexpr vz::Color GOLD{0xffe98a};

}

void BuffCards::build()
{
    listen(model_.events, ParadiseModel::PARADISE_CHANGED, &BuffCards::refresh);
    refresh();
}

static constexpr Size CARD{190, 232};

void BuffCards::refresh()
{
    removeChildren();
    auto& offer = model_.climb().offer();
    kit::label(*this, {.at = {size.w / 2, size.h - 14}}, text(TEXT_STARS, {model_.climb().star_rest()}),
               style::LABEL.sized(20).colored(GOLD));
    // The middle of the row lies in the middle of the node. Cards are 206 apart, so three of them
    // in a width of 640 stand at 114, 320 and 526.
    float x = size.w / 2 - (CARD.w + 16) * static_cast<float>(offer.size() - 1) / 2;
    for (int i = 0; i < offer.size(); i++)
        if (auto buff = app.configUtils->row<table::PagodaBuffInfo>(offer[i].entry())) {
            // The index is the position in the offer, not the number of cards drawn, because
            // showBuff() reads the offer with it and derives the requested place from it.
            showBuff(i, *buff, x);
            x += CARD.w + 16;
        }
}

void BuffCards::showBuff(int index, const table::PagodaBuffInfo& buff, float x)
{
    bool isBought = model_.climb().offer(index).is_buy();
    int64_t price = buff.star(), percent = buff.level();
    auto card = add<Node>({.at = {x, CARD.h / 2}, .anchor = {.5f, .5f}}, CARD);
    kit::row(*card, {.at = card->center()}, CARD, isBought ? kit::Row::Done : kit::Row::Plain);
    // The frame number given below is 2 plus half the price, rounded down: 1 star gives 2, 3 stars
    // give 3 and 6 give 5.
    auto picture = card->add<Node>({.at = {CARD.w / 2, 170}, .anchor = {.5f, .5f}}, Size{84, 84});
    // Dearer buffs have a finer frame.
    kit::framedIcon(*picture, dungeon::BuffTipsDialog::pictureOf(buff.catalog()), 2 + price / 2);
    kit::label(*card, {.at = {CARD.w / 2, 106}}, dungeon::BuffTipsDialog::nameOf(buff.catalog()),
               style::PAPER.sized(21));
    kit::label(*card, {.at = {CARD.w / 2, 79}}, fmt::format("+{}%", percent),
               style::PAPER.sized(20).colored(style::GAIN));
    if (isBought) {
        card->add<vz::Sprite>({.at = {CARD.w / 2, 36}}, "ui/row_check_done");
        return;
    }
    auto buy = kit::button(
        *card, {.at = {CARD.w / 2, 36}}, "", kit::ButtonKind::Small,
        [this, place = index + 1, price] {
            // The stars are read again at the tap. The request counts places from 1, so index 0 is
            // bought as place 1.
            if (model_.climb().star_rest() < price)
                return toast(TEXT_TOO_FEW_STARS);
            model_.requestBuyBuffInfo(place);
        },
        150);
    bool canPay = model_.climb().star_rest() >= price;
    // Gray but not disabled, so a tap still gets the message about too few stars.
    buy->gray = !canPay;
    kit::price(*buy->face(), {.at = buy->center()}, "ui/star_small_on", std::to_string(price),
               style::BLUE_BUTTON.sized(20), canPay);
}

BuySpellPanel::BuySpellPanel(ParadiseModel& model)
    : LayerDialog(text(WORD_PAGODA_CHOOSE_BUFF), {700, 440}), model_(model)
{
    ignoreMaskClick = true;
}

void BuySpellPanel::build()
{
    LayerDialog::build();
    bg->add<BuffCards>({.at = {350, 236}, .anchor = {.5f, .5f}}, Size{640, 270}, model_);
    kit::button(*bg, {.at = {350, 54}}, text(TEXT_GO_ON), kit::ButtonKind::Yellow, [this] { close(); });
}

bool BuySpellPanel::isBuyBuff() const
{
    // One bought buff is enough, and an empty offer gives false.
    return std::ranges::any_of(model_.climb().offer(), &msg::PagodaFloorBuff::is_buy);
}

}
