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

void BuffCards::refresh()
{
    removeChildren();
    constexpr Size CARD{190, 232};
    auto& offer = model_.climb().offer();
    int64_t stars = model_.climb().star_rest();
    kit::label(*this, {.at = {size.w / 2, size.h - 14}}, text(TEXT_STARS, {stars}),
               style::LABEL.sized(20).colored(GOLD));
    float x = size.w / 2 - (CARD.w + 16) * static_cast<float>(offer.size() - 1) / 2;
    for (int i = 0; i < offer.size(); i++) {
        auto row = app.configUtils->row<table::PagodaBuffInfo>(offer[i].entry());
        if (!row)
            continue;
        auto card = add<Node>({.at = {x, CARD.h / 2}, .anchor = {.5f, .5f}}, CARD);
        kit::row(*card, {.at = card->center()}, CARD, offer[i].is_buy() ? kit::Row::Done : kit::Row::Plain);
        auto picture = card->add<Node>({.at = {CARD.w / 2, 170}, .anchor = {.5f, .5f}}, Size{84, 84});
        // Dearer buffs have a finer frame.
        kit::framedIcon(*picture, dungeon::BuffTipsDialog::pictureOf(row->catalog()), 2 + row->star() / 2);
        kit::label(*card, {.at = {CARD.w / 2, 106}}, dungeon::BuffTipsDialog::nameOf(row->catalog()),
                   style::PAPER.sized(21));
        kit::label(*card, {.at = {CARD.w / 2, 79}}, fmt::format("+{}%", row->level()),
                   style::PAPER.sized(20).colored(style::GAIN));
        if (offer[i].is_buy()) {
            card->add<vz::Sprite>({.at = {CARD.w / 2, 36}}, "ui/row_check_done");
        } else {
            auto buy = kit::button(
                *card, {.at = {CARD.w / 2, 36}}, "", kit::ButtonKind::Small,
                [this, place = i + 1, price = row->star()] {
                    if (model_.climb().star_rest() < price)
                        return toast(TEXT_TOO_FEW_STARS);
                    model_.requestBuyBuffInfo(place);
                },
                150);
            buy->gray = stars < row->star();
            kit::price(*buy->face(), {.at = buy->center()}, "ui/star_small_on", std::to_string(row->star()),
                       style::BLUE_BUTTON.sized(20), stars >= row->star());
        }
        x += CARD.w + 16;
    }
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
    return std::ranges::any_of(model_.climb().offer(), &msg::PagodaFloorBuff::is_buy);
}

}
